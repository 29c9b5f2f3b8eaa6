#include "core/speech.hpp"

#include "core/captions.hpp"
#include "core/conductor.hpp"
#include "core/prefs.hpp"
#include "core/spoken.hpp"
#include "platform/characters.hpp"
#include "platform/platform.hpp"

namespace {
constexpr int longestReplaced = 256;        // characters

std::string spaced(const std::string& text) {           // some engines stumble over a closing bracket right behind a word
    std::string out;
    for (size_t at = 0; at < text.size(); ++at) {
        if (text[at] == ']' || text.compare(at, 3, "］") == 0) out += ' ';
        out += text[at];
    }
    return out;
}

void aside(const Text& words) { conductor().say({.text = words.str(), .kind = Saying::told, .isCopied = false}); }

void copy(const Text& tip, const std::string& text) {
    aside(tip);
    CopyToClipboard(text);
}
}

bool Speech::speak(Channel channel, bool interrupt, std::string text, bool isCopied) {
    if (channel == Channel::common) Captions::instance().heard = text;
    if (!prefs().GestureEnable) return false;
    text = WithoutColours(std::move(text));
    bool traditional = prefs().IsUseTraditional;
    if (traditional) text = ToTraditionalChinese(text);
    if (isCopied) OriginalText = text;
    if (prefs().TextReplacement && length(text) <= longestReplaced) text = localization.apply(text, traditional);
    if (isCopied) CurTTsSoundContent = text;
    if (!text.empty()) platform().speak(int(channel), interrupt, spaced(text));
    return !text.empty();
}

void PlayTextSound(const Text& text, Channel channel) { Say(text, Saying::told, channel); }
void PlayQueueTextSound(const Text& text, Channel channel) { Say(text, Saying::hint, channel); }

void StopTextSoundPlay() { conductor().hush(); }

void ApplyVoice(Channel channel) {
    int c = int(channel);
    auto& p = prefs();
    platform().voice(c, {p.TtsEngine(c), p.TtsVolume(c), p.TtsPitch(c), p.TtsSpeed(c), Text::english});
}

void Msg(const Text& text, bool isPlayTts) {
    if (text.zh.empty()) return;
    const std::string& words = text.str().empty() ? text.zh : text.str();
    if (isPlayTts) return void(Msg(words, Word()));
    platform().show(words);
    Captions::instance().show(words);
}

Until Refuse(const Text& why) {
    Msg(why);
    return never();
}
Until RefuseIf(const Text& why) { return why.empty() ? until([] { return true; }) : Refuse(why); }

void OpenAddress(const std::string& address) {
    if (!platform().browse(address)) Msg({"无法打开网页", "Can't open the page"});
}

bool CopyToClipboard(const std::string& text) {
    bool done = platform().copy(text);
    if (done) Speech::instance().copied = text;
    else aside({"无法复制", "Can't copy"});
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
            "Copied. Paste it into the chat to share it"});
}
