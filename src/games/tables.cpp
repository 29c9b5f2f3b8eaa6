#include "games/tables.hpp"

#include "common/people.hpp"
#include "common/pickers.hpp"
#include "core/chance.hpp"
#include "home/farm.hpp"
#include "player.hpp"
#include "practice/fellows.hpp"
#include "practice/practice.hpp"

Routine AtTable(GameTable table, u32 host) {
    bool isGuest = !home<Farm>().IsMyField();
    enum { inviting, practising, helping };
    while (true) {
        Talk talk{{"要不要邀请周围玩家来玩一局呢。", "Do you want to invite the players around to play a round?"},
            {{{"邀请周围玩家", "Invite nearby players"}}, {{"人机练习", "Human-machine practice"}}}};
        for (auto& help : table.help) talk.options.push_back({help.asks});
        if (host) talk.options.push_back({{"和棋翁玩一局", "Play the old chess player"}});
        int chosen = co_await CreateDialog(talk);
        if (chosen == helping + int(table.help.size())) co_return table.invite(host);
        if (chosen >= helping) {
            co_await CreateDialog({table.help[size_t(chosen - helping)].words, {{{"返回", "Return"}}}});
            continue;
        }
        if (isGuest) co_await Refuse(chosen == inviting ? table.notInvite : table.notPlay);
        if (chosen == practising) co_return table.practise();
        table.invite((co_await CreateSelectMapPlayer()).roleId);
        co_return Msg({"已向对方发送邀请", "Invitation sent to the opponent"});
    }
}

void AskToPlay(u32 player, const std::string& name, const Text& invites, std::function<void(bool accepts)> answer) {
    AskedBy(player, {Text(name) + invites, 0, {"接受", "Accept"}, {"拒绝", "Refuse"}}, std::move(answer));
}

std::optional<Text> Opponent(u32 player) {
    if (player == oldPlayer) return Text{"棋翁", "Old Chess Player"};
    auto* fellow = FindFellow(player);
    if (!fellow) return {};
    return fellow->name;
}

namespace {
Routine consider(u32 id, u32 player, std::function<void(Role&, u32 player)> begin, std::function<void(Role&)> refuse) {
    co_await wait(player == oldPlayer ? 1 : 3 + Any(15));
    if (auto* role = PlayedRole(id)) Opponent(player) ? begin(*role, player) : refuse(*role);
}
}
void ConsiderGame(Role& role, u32 player, std::function<void(Role&, u32 player)> begin, std::function<void(Role&)> refuse) {
    practice().run(consider(role.id, player, std::move(begin), std::move(refuse)));
}
