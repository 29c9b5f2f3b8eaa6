#pragma once
#include "core/routine.hpp"
#include "core/rules.hpp"
#include "core/text.hpp"
#include "platform/live.hpp"

enum class Channel { common, chat };

// What is to be heard, in the order in which it comes.
enum class Saying {
    told,                                  // a talk, a question, a story, an answer
    brought,                               // what has come of it: gains, levels, refusals
    where,                                 // what the focus is on, where the role has come to
    hint,                                  // what one can do here
    chat,                                  // lines of others
    news                                   // what else goes on; and whoever wants an answer of the player
};

// What was said last, for those who want to copy, translate or write it, and what the player wants said instead.
struct Speech : Live<Speech> {
    explicit Speech(Localization localization) : localization(std::move(localization)) {}

    Localization localization;
    std::string CurTTsSoundContent;        // as it was spoken
    std::string OriginalText;              // as it was written
    std::string copied;
    std::string LinkStr;                   // a thing of the game copied for the chat, and of which kind it is
    int LinkType = 0;

    bool speak(Channel channel, bool interrupt, std::string text, bool isCopied);      // for the conductor alone; false: there is nothing to hear
};

void PlayTextSound(const Text& text, Channel channel = Channel::common);             // told
void PlayQueueTextSound(const Text& text, Channel channel = Channel::chat);          // a hint
void StopTextSoundPlay();                                                            // both channels

void ApplyVoice(Channel channel);          // after its engine, volume, pitch or speed has changed

// Something happened: shown above every screen and said after what is being said. An empty text is no message.
void Msg(const Text& text, bool isPlayTts = true);

// Says why not, and ends whoever awaits it: if (rows.empty()) co_await Refuse({"没有人", "Nobody is there"});
Until Refuse(const Text& why);
Until RefuseIf(const Text& why);           // goes on where that is empty: co_await RefuseIf(TooLittle(Currency::coins, price));

void OpenAddress(const std::string& address);       // in the browser

bool CopyToClipboard(const std::string& text);      // the player hears if it can't be done
void CopyToClipboard();                    // what was said last
void CopyAllClipboard();                   // the same, below what was copied before
void CopyOriginalTextToClipboard();        // its source text
void CopyLinkDataToClipboard(const std::string& link, int type, bool speakTips = true);
