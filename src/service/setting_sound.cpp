#include "core/audio.hpp"
#include "service/setting.hpp"

#include <cmath>

namespace {
struct Volume {
    Pref<float> GamePrefs::* kept;
    Text name, inside;
};
const Volume volumes[] = {
    {&GamePrefs::MusicVolume, {"音乐音量", "Music Volume"}, {"您正在设置音乐音量，当前{0}，左滑减小，右滑增大", "Music volume {0}. Left makes it softer, right louder"}},
    {&GamePrefs::SoundVolume, {"音效音量", "Sound Volume"}, {"您正在设置音效音量，当前{0}，左减小，右增大", "Sound volume {0}. Left makes it softer, right louder"}},
    {&GamePrefs::VoiceVolume, {"语音音量", "Voice Volume"}, {"您正在设置语音音量，当前{0}，左减小，右增大", "Voice volume {0}. Left makes it softer, right louder"}},
    {&GamePrefs::VoiceMsgVolume, {"语音消息音量", "Voice Message Volume"}, {"您正在设置语音消息音量，当前{0}，左减小，右增大", "Voice message volume {0}. Left makes it softer, right louder"}},
};
}

void SettingLayer::soundTab() {
    auto& p = prefs();
    auto& t = tab({"声音设置", "Sound Settings"}, {"对游戏音乐，音效，语音的设定", "Music, sounds and voices"});
    for (auto& [volume, name, inside] : volumes) {
        auto& kept = p.*volume;
        t.Slider(name, inside, [&kept] { return TenthsOf(kept); }, [&kept](int tenths) { SetVolume(kept, tenths); });
    }
    rows(t, {{{"静音", "Mute"}, {}, p.MuteAllSound, [](bool) { ApplyVolumes(); }}});
    oneOf(t.Plain({"音频输出选择", "Audio Output"}), p.AudioMode, {
        {1, {"立体声", "Stereo"}},
        {3, {"5.1声道", "5.1 Surround"}},
        {4, {"DTS环绕声", "DTS Surround"}},
        {2, {"单声道", "Mono"}},
    }, ApplyAudioMode);
    rows(t, {
        {{"自定义背景音乐", "Custom Music"}, {"读取自定义背景音乐目录中的声音文件作为背景音乐", "Your own files from the folder Music"}, p.CustomBgm},
    });
    t.Button({"TTS朗读设置", "TTS Settings"}, [] { open("TtsSetting"); }).Detail({"设置tts音库、音高、语速、音调等", "How the voice speaks"});
}
