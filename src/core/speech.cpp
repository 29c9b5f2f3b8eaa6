#include "core/speech.hpp"

#include "core/prefs.hpp"
#include "core/spoken.hpp"
#include "platform/platform.hpp"

namespace {
enum class Copied { yes, no };

void speak(Channel channel, bool interrupt, const std::string& text, Copied copied = Copied::yes) {
    if (text.empty() || !prefs().GestureEnable) return;
    if (copied == Copied::yes) Speech::instance().OriginalText = Speech::instance().CurTTsSoundContent = text;
    platform().speak(int(channel), interrupt, text);
}

void copy(const Text& tip, std::string text) {
    speak(Channel::common, true, tip.str(), Copied::no);
    platform().copy(text);
    Speech::instance().copied = std::move(text);
}
}

void PlayTextSound(const Text& text, Channel channel) { speak(channel, true, text.str()); }
void PlayQueueTextSound(const Text& text, Channel channel) { speak(channel, false, text.str()); }

void StopTextSoundPlay() {
    platform().hush(int(Channel::common));
    platform().hush(int(Channel::chat));
}

void Msg(const Text& text, bool isPlayTts) {
    if (text.zh.empty()) return;
    const std::string& words = text.str().empty() ? text.zh : text.str();
    platform().show(words);
    if (isPlayTts) speak(Channel::chat, false, GetRichTextString(ReplaceSymbol(words)));
}

void CopyToClipboard() { copy({"复制", "Copied"}, Speech::instance().CurTTsSoundContent); }
void CopyAllClipboard() {
    auto& speech = Speech::instance();
    copy({"追加复制", "Added Copied"}, (speech.copied.empty() ? "" : speech.copied + "\n") + speech.CurTTsSoundContent);
}
void CopyOriginalTextToClipboard() { copy({"复制源", "Source text copied"}, Speech::instance().OriginalText); }
