#include "core/speech.hpp"

#include "core/prefs.hpp"
#include "game/feature.hpp"
#include "platform/log.hpp"
#include "ui/dialogs.hpp"

#include <algorithm>
#include <fstream>

namespace {
const Text channelNames[] = {{"通用频道", "Common Channel"}, {"聊天频道", "Chat Channel"}};

struct Quality {                            // what a slider from 0 to 10 changes
    Text name, inside;
    Pref<int> (GamePrefs::*kept)(int channel);
    int least, step;
};
const Quality qualities[] = {
    {{"音量", "Volume"}, {"您正在设置TTS音量，当前{0}，左滑减小，右滑增大", "Volume {0}. Left makes it softer, right louder"}, &GamePrefs::TtsVolume, 0, 10},
    {{"音高", "Pitch"}, {"您正在设置TTS音高，当前{0}，左减小，右增大", "Pitch {0}. Left makes it lower, right higher"}, &GamePrefs::TtsPitch, -10, 2},
    {{"语速", "Speed"}, {"您正在设置TTS语速，当前{0}，左减小，右增大", "Speed {0}. Left makes it slower, right faster"}, &GamePrefs::TtsSpeed, 0, 10},
};

// How each of the two channels speaks. What is changed is heard on the channel it belongs to.
class TtsSettingLayer : public GameBase {
public:
    TtsSettingLayer() {
        auto& which = elements.Plain([this] {
            return curChannel == Channel::common
                       ? Text{"点击切换TTS频道，当前为通用频道，大多数tts语音都通过通用频道播放，与聊天频道的设置独立",
                             "The voice for nearly everything is set here. Press up for the voice of the chat, which has its own."}
                       : Text{"点击切换TTS频道，当前为聊天频道，聊天消息和部分提示消息通过聊天频道播放，与通用频道的设置独立",
                             "The voice for the chat is set here. Press up for the voice for everything else, which has its own."};
        });
        for (Channel channel : {Channel::common, Channel::chat})
            which.Toggle(channelNames[int(channel)], [this, channel] { return curChannel == channel; }, [this, channel](bool) { curChannel = channel; });
        auto& libraries = elements.Plain([this] {
            bool isThere = std::ranges::count(platform().engines(), engine()) > 0;          // else another one speaks
            return isThere ? Text{"音库选择，当前{0}", "Voice: {0}"}(engine()) : Text{"音库选择，当前未选择", "Voice: none selected"};
        });
        for (auto& name : platform().engines())
            libraries.Toggle(name, [=, this] { return name == engine(); }, [=, this](bool) { choose(name); }).answersLater = true;
        for (auto& quality : qualities) slider(quality);
        elements.Button({"文本替换", "Text Replacement"}, [] { open("TextReplacement"); });
    }

private:
    Channel curChannel = Channel::common;

    void say(const Text& text) {
        if (curChannel == Channel::chat) StopTextSoundPlay();       // else the general voice would go on beside it
        PlayTextSound(text, curChannel);
    }

    std::string engine() const {
        std::string kept = prefs().TtsEngine(int(curChannel));
        return kept.empty() ? platform().engines()[0] : kept;
    }
    void choose(const std::string& name) {
        prefs().TtsEngine(int(curChannel)) = name;
        ApplyVoice(curChannel);
        say({"已选择", "Selected"});
    }
    void slider(const Quality& quality) {
        auto kept = [this, &quality] { return (prefs().*quality.kept)(int(curChannel)); };
        auto value = [kept, &quality] { return std::clamp((kept() - quality.least) / quality.step, 0, 10); };
        auto& slider = elements.Slider(quality.name, quality.inside, value, [](int) {});
        slider.slide = [this, kept, value, &quality](int by) {
            int now = std::clamp(value() + by, 0, 10);
            kept() = quality.least + now * quality.step;
            ApplyVoice(curChannel);
            say(std::to_string(now) + (now == 0 ? Text{"已最小", " Minimum"} : now == 10 ? Text{"已最大", " Maximum"} : Text()));
            return Text();                  // it is said
        };
    }
};

// What can be done with the player's file of rules, through the clipboard: it is hard to edit by ear.
struct Change {
    Text name, question;
    std::string (*content)(const std::filesystem::path& file);      // what it holds afterwards
    Text done;
};
std::string contentOf(const std::filesystem::path& file) {
    std::ifstream in(file, std::ios::binary);
    in.exceptions(std::ios::badbit | std::ios::failbit);
    return {std::istreambuf_iterator<char>(in), {}};
}
const Change changes[] = {
    {{"清空配置文件内容", "Clear the File"},
        {"你确定要清空localization.txt文件内容吗？", "Clear localization.txt?"},
        [](auto&) { return Localization::usual(); },
        {"清空成功", "Cleared"}},
    {{"将剪切板内容写入到配置文件", "Replace the File by the Clipboard"},
        {"你确定要将剪切板内容写入localization.txt文件吗？", "Replace what is in localization.txt by the clipboard?"},
        [](auto&) { return platform().clipboard(); },
        {"写入成功，重启游戏后生效", "Written. It counts from the next start on"}},
    {{"将剪切板内容追加写入到配置文件", "Add the Clipboard to the File"},
        {"你确定要将剪切板内容追加写入localization.txt文件吗", "Add the clipboard to localization.txt?"},
        [](auto& file) { return contentOf(file) + "\n" + platform().clipboard(); },
        {"追加写入成功，重启游戏后生效", "Added. It counts from the next start on"}},
};

void withFile(auto step) {
    auto& file = Speech::instance().localization.file;
    std::error_code missing;
    if (!std::filesystem::exists(file, missing)) return Msg({"localization.txt文件不存在", "There is no localization.txt yet"});
    try {
        step(file);
    } catch (const std::exception& error) {
        LogError(error.what());
        Msg({"读取localization.txt文件失败", "localization.txt can't be read"});
    }
}

Routine ask(const Change& change) {
    co_await CreateMakeSure(change.question);
    withFile([&](auto& file) {
        writeWhole(file, change.content(file));
        Msg(change.done);
    });
}

class TextReplacementLayer : public GameBase {
public:
    TextReplacementLayer() {
        auto& about = elements.Plain({"文本替换说明", "How to Write It"});
        about.Plain({"读得不准或不喜欢的文本，可以换成别的说法。规则写在localization.txt文件里，每行一条，重启游戏后生效",
            "Texts that are read badly, or that you don't like, can be said differently. The rules stand in the file localization.txt, one a line, and take effect after restarting the game"});
        about.Plain({"a等于号b，表示整句话是a时读作b。花括号里的名称代表任意文字，两边都可以写",
            "a, equals sign, b: where the whole text is a, b is said. A name in braces stands for any words, on both sides"});
        about.Plain({"a大于号b，表示话里有a时，只把a读作b。分号开头的行是说明，不起作用",
            "a, greater than sign, b: wherever a text has a in it, b is said in its place. Lines that begin with a semicolon are notes"});
        elements.Button({"复制配置文件内容到剪切板", "Copy the File to the Clipboard"}, [] {
            withFile([](auto& file) {
                if (CopyToClipboard(contentOf(file))) Msg({"复制成功", "Copied"});
            });
        });
        for (auto& change : changes) elements.Button(change.name, [this, &change] { run(ask(change)); });
    }
};
}

void speechSettings(Feature& f) {
    f.screen<TtsSettingLayer>("TtsSetting");
    f.screen<TextReplacementLayer>("TextReplacement");
}
