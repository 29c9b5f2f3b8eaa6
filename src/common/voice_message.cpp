#include "common/voice_message.hpp"

#include "core/prefs.hpp"
#include "core/speech.hpp"
#include "player.hpp"
#include "ui/fingers.hpp"
#include "ui/screens.hpp"
#include "world/team.hpp"

namespace {
enum Channel { toTheWorld = 3, toTheTeam, toTheGuild };

Text refusal(Channel channel) {
    if (channel == toTheTeam && home<Team>().TeamMemberList.empty()) return {"你不在队伍中", "You are not part of the team."};
    if (channel == toTheGuild && home().GangName.empty()) return {"你没有帮派", "You don’t belong to any gang."};
    return {};
}

bool canRecord(Channel channel) { return refusal(channel).empty() && screens().doors.contains("StartRecordVoice"); }

void StartRecordVoice(Channel channel) {
    Text why = refusal(channel);
    why.empty() ? void(open("StartRecordVoice", channel)) : Msg(why);
}
}

void addVoiceMessages(std::map<std::string, std::function<void()>>& keys, std::map<int, std::function<void()>>& touches) {
    for (auto [key, channel] : {std::pair{"F2", toTheTeam}, {"Ctrl+F2", toTheGuild}, {"Alt+F2", toTheWorld}})
        keys[key] = [channel = channel] { StartRecordVoice(channel); };

    // A finger that rests may still slide, and walk: then it says nothing. So what stands in the way is only said when it is lifted.
    for (bool browses : {false, true}) {
        auto hold = [browses](bool records) {
            return [=] {
                bool walks = !browses && Fingers::instance().pulled();
                if (!walks && prefs().IsTouchTts == browses && canRecord(toTheTeam) == records) StartRecordVoice(toTheTeam);
            };
        };
        int rests = TouchInput::code(1, browses ? TouchInput::HoldTwoStart : TouchInput::HoldStart), isLifted = rests + 1;
        touches[rests] = hold(true);
        touches[isLifted] = hold(false);
    }
}
