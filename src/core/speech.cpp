#include "core/speech.hpp"

#include "core/captions.hpp"
#include "core/prefs.hpp"
#include "core/spoken.hpp"
#include "platform/platform.hpp"

namespace {
enum class Copied { yes, no };

void speak(Channel channel, bool interrupt, const std::string& text, Copied copied = Copied::yes) {
    if (text.empty()) return;
    if (channel == Channel::common) Captions::instance().heard = text;
    if (!prefs().GestureEnable) return;
    if (copied == Copied::yes) Speech::instance().OriginalText = Speech::instance().CurTTsSoundContent = text;
    platform().speak(int(channel), interrupt, text);
}

void say(Channel channel, bool interrupt, const std::string& text) {
    if (channel == Channel::chat) Captions::instance().show(text);
    speak(channel, interrupt, text);
}

void copy(const Text& tip, std::string text) {
    speak(Channel::common, true, tip.str(), Copied::no);
    if (!platform().copy(text)) return speak(Channel::common, true, Text{"无法复制", "Can't copy"}.str(), Copied::no);
    Speech::instance().copied = std::move(text);
}
}

void PlayTextSound(const Text& text, Channel channel) { say(channel, true, text.str()); }
void PlayQueueTextSound(const Text& text, Channel channel) { say(channel, false, text.str()); }

void StopTextSoundPlay() {
    platform().hush(int(Channel::common));
    platform().hush(int(Channel::chat));
}

void Msg(const Text& text, bool isPlayTts) {
    if (text.zh.empty()) return;
    const std::string& words = text.str().empty() ? text.zh : text.str();
    platform().show(words);
    Captions::instance().show(words);
    if (isPlayTts) speak(Channel::chat, false, GetRichTextString(ReplaceSymbol(words)));
}

void OpenAddress(const std::string& address) {
    if (!platform().browse(address)) Msg({"无法打开网页", "Can't open the page"});
}

void CopyToClipboard() { copy({"复制", "Copied"}, Speech::instance().CurTTsSoundContent); }
void CopyAllClipboard() {
    auto& speech = Speech::instance();
    copy({"追加复制", "Added Copied"}, (speech.copied.empty() ? "" : speech.copied + "\n") + speech.CurTTsSoundContent);
}
void CopyOriginalTextToClipboard() { copy({"复制源", "Source text copied"}, Speech::instance().OriginalText); }
