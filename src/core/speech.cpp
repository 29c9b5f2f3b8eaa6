#include "core/speech.hpp"

#include "core/captions.hpp"
#include "core/clock.hpp"
#include "core/prefs.hpp"
#include "core/spoken.hpp"
#include "platform/characters.hpp"
#include "platform/platform.hpp"

#include <algorithm>
#include <cmath>

namespace {
constexpr int longestReplaced = 256;        // characters
enum class Copied { yes, no };

std::string spaced(const std::string& text) {           // some engines stumble over a closing bracket right behind a word
    std::string out;
    for (size_t at = 0; at < text.size(); ++at) {
        if (text[at] == ']' || text.compare(at, 3, "］") == 0) out += ' ';
        out += text[at];
    }
    return out;
}

void count(Channel channel, bool interrupt, const std::string& text) {
    auto& until = Captions::instance().spokenUntil;
    double pace = std::pow(3, (prefs().TtsSpeed(int(channel)) - 50) / 50.);
    double begins = interrupt ? gameTime() : std::max({gameTime(), until[0], until[1]});           // nobody follows two voices
    until[size_t(channel)] = begins + ReadingTime(text) / pace;
}

void speak(Channel channel, bool interrupt, std::string text, Copied copied = Copied::yes) {
    if (text.empty()) return;
    if (channel == Channel::common) Captions::instance().heard = text;
    if (!prefs().GestureEnable) return;
    text = WithoutColours(std::move(text));
    auto& speech = Speech::instance();
    bool traditional = prefs().IsUseTraditional;
    if (traditional) text = ToTraditionalChinese(text);
    if (copied == Copied::yes) speech.OriginalText = text;
    if (prefs().TextReplacement && length(text) <= longestReplaced) text = speech.localization.apply(text, traditional);
    if (copied == Copied::yes) speech.CurTTsSoundContent = text;
    if (!text.empty()) {
        speech.said.push_back({channel, interrupt, spaced(text)});
        count(channel, interrupt, text);
    } else if (interrupt) speech.said.push_back({channel, interrupt, {}});        // a rule has left nothing of it
}

void say(Channel channel, bool interrupt, const std::string& text) {
    if (channel == Channel::chat) Captions::instance().show(text);
    speak(channel, interrupt, text);
}

void copy(const Text& tip, const std::string& text) {
    speak(Channel::common, true, tip.str(), Copied::no);
    CopyToClipboard(text);
}
}

void Speech::tick() {
    for (auto& [channel, interrupt, text] : std::exchange(said, {}))
        text.empty() ? platform().hush(int(channel)) : platform().speak(int(channel), interrupt, text);
}

void PlayTextSound(const Text& text, Channel channel) { say(channel, true, text.str()); }
void PlayQueueTextSound(const Text& text, Channel channel) { say(channel, false, text.str()); }

void StopTextSoundPlay() {
    Speech::instance().said.clear();
    platform().hush(int(Channel::common));
    platform().hush(int(Channel::chat));
    Captions::instance().spokenUntil = {};
}

void ApplyVoice(Channel channel) {
    int c = int(channel);
    auto& p = prefs();
    platform().voice(c, {p.TtsEngine(c), p.TtsVolume(c), p.TtsPitch(c), p.TtsSpeed(c), Text::english});
}

void Msg(const Text& text, bool isPlayTts) {
    if (text.zh.empty()) return;
    const std::string& words = text.str().empty() ? text.zh : text.str();
    platform().show(words);
    Captions::instance().show(words);
    if (isPlayTts) speak(Channel::chat, false, GetRichTextString(ReplaceSymbol(words)));
}

Until Refuse(const Text& why) {
    Msg(why);
    return {[] { return Ready::never; }};
}
Until RefuseIf(const Text& why) { return why.empty() ? until([] { return true; }) : Refuse(why); }

void OpenAddress(const std::string& address) {
    if (!platform().browse(address)) Msg({"无法打开网页", "Can't open the page"});
}

bool CopyToClipboard(const std::string& text) {
    bool done = platform().copy(text);
    if (done) Speech::instance().copied = text;
    else speak(Channel::common, true, Text{"无法复制", "Can't copy"}.str(), Copied::no);
    return done;
}
void CopyToClipboard() { copy({"复制", "Copied"}, Speech::instance().CurTTsSoundContent); }
void CopyAllClipboard() {
    auto& speech = Speech::instance();
    copy({"追加复制", "Added to the copy"}, (speech.copied.empty() ? "" : speech.copied + "\n") + speech.CurTTsSoundContent);
}
void CopyOriginalTextToClipboard() {
    copy({prefs().IsUseTraditional ? "複製源" : "复制源", "Source text copied"}, Speech::instance().OriginalText);
}

void CopyLinkDataToClipboard(const std::string& link, int type, bool speakTips) {
    auto& speech = Speech::instance();
    speech.LinkStr = link;
    speech.LinkType = type;
    if (CopyToClipboard(link) && speakTips)
        Msg({"链接信息已复制到剪切板，可在聊天输入框中粘贴发送",
            "The link information has been copied to the clipboard. You can paste it into the chat input box and send it"});
}
