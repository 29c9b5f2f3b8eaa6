#include "platform/platform.hpp"
#include "service/setting.hpp"
#include "ui/picture.hpp"

void SettingLayer::graphicsTab() {
    auto& p = prefs();
    auto& t = tab({"图像设置", "Graphics Settings"}, {"对游戏内渲染图像的设定", "For friends who look at the screen"});
    t.Toggle({"显示图像", "Show Graphics"}, [&p] { return p.GraphicsEnable.get(); }, [](bool) { SetGraphicsEnable(); });
    rows(t, {{{"远镜头", "Far Camera"}, {}, p.IsFarCamera}});
    oneOf(t.Plain({"画面质量选择", "Quality"}), p.Quality, {
        {1, {"高画质", "High Quality"}},
        {2, {"中画质", "Medium Quality"}},
        {3, {"低画质", "Low Quality"}},
    });
    oneOf(t.Plain({"分辨率选择", "Resolution"}), p.Resolution, {
        {1, "1280*720"},
        {2, "1120*630"},
        {3, "960*540"},
    }, ApplyResolution);
}
