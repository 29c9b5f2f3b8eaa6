#include "common/voice_message.hpp"

#include "core/prefs.hpp"
#include "core/speech.hpp"
#include "ui/screens.hpp"
#include "ui/touch.hpp"

void addVoiceMessages(std::map<std::string, std::function<void()>>& keys, std::map<int, std::function<void()>>& touches,
                      std::function<ChatChannel()> to) {
    auto start = [](ChatChannel channel) { open("StartRecordVoice", channel); };
    keys["F2"] = [=] { start(to()); };
    keys["Ctrl+F2"] = [=] { start(ChatChannel::gang); };
    keys["Alt+F2"] = [=] { start(ChatChannel::world); };

    // A finger that rests may still slide, and walk. So what stands in the way is only said when it is lifted.
    for (bool browses : {false, true}) {
        auto isMeant = [=] { return prefs().IsTouchTts == browses; };
        int rests = TouchInput::code(1, browses ? TouchInput::HoldTwoStart : TouchInput::HoldStart), isLifted = rests + 1, isGone = rests + 2;
        touches[rests] = [=] {
            if (isMeant() && ChatRefusal(to()).empty()) start(to());
        };
        touches[isLifted] = [=] {
            if (!isMeant()) return;
            if (auto why = ChatRefusal(to()); !why.empty()) Msg(why);
            else open("StopRecordVoice", true);
        };
        touches[isGone] = [=] {
            if (isMeant()) open("StopRecordVoice", false);
        };
    }
}
