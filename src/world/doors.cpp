// The doors from the world to all other screens.
#include "common/travel.hpp"
#include "common/voice_message.hpp"
#include "companions/pets.hpp"
#include "core/audio.hpp"
#include "core/speech.hpp"
#include "data/server_text.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "growth/souls.hpp"
#include "player.hpp"
#include "ui/input_sure.hpp"
#include "ui/touch.hpp"
#include "world/my_world.hpp"
#include "world/orientation.hpp"
#include "world/talks.hpp"
#include "world/team.hpp"

namespace {
void OnHomeBtn(bool force) {
    if (isLed()) return;
    if (!force && home().CurMapId == MapId::aHome) EnterTown(altar);
    else SetOutForHome(home().RoleId, force);
}

Routine OnSoulBtn() {
    if (home().IsFly() && !home<Souls>().UpLv) {        // it may have one by now
        home<Souls>().isTipSoul = false;
        auto answer = net().ask<GetFlyUpInfo>();
        co_await until([&] { return !answer.awaited(); });
        if (!home<Souls>().isTipSoul) co_await answer;  // refused for another reason, it ends here
    }
    if (home<Souls>().UpLv) open("Soul");
    else Msg({"70级后前往主城武曲星君处可开启命魂", "From level 70 on, the Star Lord in the Main City opens life souls."});
}

void OnKidBtn() { home<Pets>().fightingKid ? void(open("Kid", home<Pets>().fightingKid->uuid)) : Msg(Phrase::noChildFollows); }

void OnRankBtn() {
    if (home().IsCrossServer) Msg(notAcrossServers);
    else open("Rank");
}

// What a button says, and the screen it opens, or else what it does; below a level it only says why not.
struct Door {
    Text name;
    const char* screen;
    int level = 0;
    Text refusal = {};
    std::function<void()> act = {};
};
Door doing(const Text& name, std::function<void()> act) { return {name, "", 0, {}, std::move(act)}; }
auto starting(Routine (*routine)()) {
    return [routine] { game().routines.start(routine()); };
}

// In each group in the order in which one comes to need them.
const Door functionDoors[] = {
    {{"设置", "Settings"}, "Setting"},
    {{"任务", "Quests"}, "Renwu"},
    {{"日程", "Schedule"}, "Schedule"},
    {{"福利", "Bonuses"}, "Fuli"},
    {{"传送", "Teleport"}, "Fly"},
    {{"地图", "Map"}, "MipMap"},
    {{"商店", "Shop"}, "ShopKq1"},
    doing({"家园", "Home"}, [] { OnHomeBtn(false); }),
    doing({"排行榜", "Leaderboards"}, OnRankBtn),
};
const Door characterDoors[] = {
    {{"角色", "Role"}, "Role"},
    {{"背包", "Bag"}, "Bag"},
    {{"技能", "Skill"}, "Skill"},
    {{"装备", "Equipment"}, "Equipment"},
    {{"战灵", "War spirit"}, "WarSpiritLayer", 55, {"角色达到55级后开启战灵", "War spirits come at level 55."}},
    doing({"命魂", "Life soul"}, starting(OnSoulBtn)),
    {{"灵脉", "Spirit meridian"}, "LingMai", 80, {"角色达到80级后开启灵脉", "Spirit meridians can be opened from level 80 on."}},
};
const Door supportDoors[] = {
    {{"宠物", "Pet"}, "Pet"},
    {{"坐骑", "Mount"}, "HorseRiding"},
    {{"伙伴", "Partner"}, "Partner"},
    doing({"孩子", "Child"}, OnKidBtn),
};
const Door socialDoors[] = {
    {{"聊天", "Chat"}, "ChatKq"},
    {{"好友", "Friends"}, "FriendKq"},
    {{"邮件", "Mail"}, "Mail"},
    {{"队伍", "Team"}, "Team"},
    {{"帮派", "Gang"}, "OnFaction"},
};

void enter(const Door& door) {
    if (home().RoleLv < door.level) Msg(door.refusal);
    else if (door.act) door.act();
    else open(door.screen);
}
void add(ScreenElement& group, std::span<const Door> doors) {
    for (auto& door : doors) group.Button(door.name, [&door] { enter(door); });
}
}

bool SetOutForHome(u32 owner, bool force) {
    int map = home().CurMapId;
    if (isLed()) return false;
    if (!force && map > MapId::lastAroundTheTown && map != MapId::guildLand && map != MapId::aHome) return Msg(Phrase::notOnThisMap), false;
    if (map == MapId::guildLand) open("LeaveBlessedLand");
    if (World::exists()) world().role.takeOver();
    GoFriendHome(owner);
    return true;
}

void MyWorldLayer::doors() {
    functions = &elements.Plain({"功能列表", "Functions"});
    add(*functions, functionDoors);
    beacon(*functions);
    functions->Button({"随机行走", "Random walk"}, [] { open("RandomWalk"); });
    add(elements.Plain({"角色列表", "Role List"}), characterDoors);
    add(elements.Plain({"助战", "Support"}), supportDoors);
    add(elements.Plain({"社交", "Social"}), socialDoors);
}

void MyWorldLayer::shortcuts() {
    keys["F"] = starting(TalkNearby);
    keys["G"] = [this] {
        part = &focus;
        atHand();
        focus.JumpToLayer(*list);
    };
    keys["Alt+S"] = [] {
        PlayAudio("Sound/System/click");
        open("ShopKq1");
    };
    keys["Alt+C"] = [] { open("Recharge"); };
    addVoiceMessages(keys, touches);
    touches[TouchInput::code(2, TouchInput::ClickTwo)] = keys["G"];
    touches[TouchInput::code(1, TouchInput::ClickThree)] = keys["F"];
    touches[TouchInput::code(1, TouchInput::HoldThreeStart)] = [] {
        CopyPosition();
        PlayForwardName();
    };
}

void worldDoors(Feature& f) {
    f.door("OnHomeBtn", [](auto& force) { OnHomeBtn(force == "1"); });
}
