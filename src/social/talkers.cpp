// The other side of the chat in the practice world. Its players answer whoever speaks to them, and now and then one says something
// by himself.
#include "common/people.hpp"
#include "core/date.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "guild/clan.hpp"
#include "player.hpp"
#include "practice/fellows.hpp"
#include "practice/sayings.hpp"
#include "social/chat.hpp"
#include "social/messages.hpp"
#include "social/red_packets.hpp"
#include "world/parties.hpp"

#include <algorithm>

namespace {
std::string now() { return serverTime(RightNow()); }

// Everybody hears what is said to all; the team and the gang hear their own.
void tellAll(const WorldMessages::Line& line) {
    for (auto& visit : practice().visits)
        if (visit.role) visit.tell<WorldMessages>({{line}});
}
WorldMessages::Line said(const Role& role, const std::string& words, u8 type) { return {words, i32(role.id), role.name, now(), type}; }
WorldMessages::Line said(const Fellow& who, const Text& words, u8 type = 0) { return {words.str(), i32(who.id), who.name.str(), now(), type}; }

// Answers

// What the words are about, wherever they stand in them.
struct Cue { std::vector<std::string> words; Text answer; };
const Cue cues[] = {
    {{"谢", "thank"}, {"不用谢，顺手的事。", "Don't mention it."}},
    {{"再见", "晚安", "拜拜", "bye", "good night"}, {"路上小心，回头见。", "Mind your steps. See you."}},
    {{"升级", "练级", "level", "experience"}, {"先做主线任务，再找演武教头过招，升得最快。", "Follow the main quest, then train with the drill master. Nothing is quicker."}},
    {{"钱", "仙币", "coin", "money"}, {"打赢了就有仙币。多的东西也能卖给药商。", "Victories bring coins. What you have too much of can be sold."}},
    {{"在哪", "哪里", "怎么走", "where"}, {"打开导航列表，选一个人，脚会自己带你去。", "Open the list of people and choose one. Your feet will find the way."}},
};
bool has(const std::string& words, const std::string& cue) { return lower(words).find(cue) != words.npos; }
bool greets(const std::string& words) {
    return std::ranges::any_of(std::array{"你好", "您好", "嗨", "hello", "hi", "hey"}, [&](auto& cue) { return lower(words).starts_with(cue); });
}
Text answer(Role& role, const Fellow& who, const std::string& words) {
    if (greets(words)) return AnswerOf(role, who, "hello");
    for (auto& [all, answer] : cues)
        if (std::ranges::any_of(all, [&](auto& cue) { return has(words, cue); })) return answer;
    return AnswerOf(role, who, "answer");
}

// Words for one player. Who isn't there finds them later.
struct Missed {
    struct Line { u32 player; std::string words, time, name; int face, type; };
    std::vector<Line> lines = {};
};

Routine answerAlone(u32 role, const Fellow& who, Text words) {
    co_await wait(2 + 0.1 * length(words.str()));       // he has to write it
    auto away = practice().roles.find(role);
    if (auto* there = PlayedRole(role)) Whisper(*there, who, words);
    else if (away != practice().roles.end()) away->second.get<Missed>().lines.push_back({who.id, words.str(), now(), who.name.str(), who.kind, ChatInfo::text});
}
Routine answerAll(const Fellow& who, Text words, u8 type) {
    co_await wait(3 + 0.1 * length(words.str()));
    tellAll(said(who, words, type));
}

// Who is there, every five minutes another one first.
const Fellow* listener(const Role& role, bool isGang = false) {
    auto all = fellows();
    size_t first = size_t(RightNow().time_since_epoch() / std::chrono::minutes(5)) * 7 + role.id;
    for (size_t i = 0; i < all.size(); ++i) {
        auto& who = all[(first + i) % all.size()];
        if (who.IsOn() && Talks(who) && (!isGang || role.get<Clan>().MayTalk(who.id))) return &who;
    }
    return nullptr;
}
void hearWorld(const std::string& words, u8 type, Role& role, u8 channel) {
    tellAll(said(role, words, u8(type + channel)));
    if (type == ChatInfo::text) SayToPackets(role, words);
    auto* who = listener(role);
    if (who && type == ChatInfo::text) practice().run(answerAll(*who, answer(role, *who, words), channel));
}

void tellGang(const Role& role, const Fellow& who, const Text& words) {
    role.tell<GangMessage>({i32(who.id), words.str(), now(), i16(who.kind), who.name.str(), ChatInfo::text});
}
Routine answerGang(u32 role, const Fellow& who, Text words) {
    co_await wait(3 + 0.1 * length(words.str()));
    if (auto* there = PlayedRole(role)) tellGang(*there, who, words);
}
void hearGang(const SendGangMessage::Request& sent, Role& role) {
    role.tell<GangMessage>({i32(role.id), sent.comment, now(), i16(role.kind), role.name, sent.type});
    auto* who = listener(role, true);
    if (who && sent.type == ChatInfo::text) practice().run(answerGang(role.id, *who, answer(role, *who, sent.comment)));
}

// The team hears it, and one of its fellows answers.
void tellTeam(const Party& party, const TeamMessage::Reply& line) {
    for (u32 id : party.members)
        if (auto* there = PlayedRole(id)) there->tell<TeamMessage>(line);
}
Routine answerTeam(std::string team, const Fellow& who, Text words) {
    co_await wait(2 + 0.1 * length(words.str()));
    if (auto* party = Parties::instance().find(team)) tellTeam(*party, {i32(who.id), words.str(), now(), who.kind, who.name.str(), ChatInfo::text});
}
void hearTeam(const SendTeamMessage::Request& sent, Role& role) {
    auto* party = Parties::instance().of(role.id);
    if (!party) throw Refusal{{"你不在队伍中", "You are not in a team"}};
    tellTeam(*party, {i32(role.id), sent.comment, now(), role.kind, role.name, sent.type});
    auto& mates = role.get<Company>().mates;
    auto* who = mates.empty() ? nullptr : FindFellow(mates[size_t(ServerDay()) % mates.size()]);
    if (who && sent.type == ChatInfo::text) practice().run(answerTeam(party->id, *who, answer(role, *who, sent.comment)));
}

SendPersonalMessage::Reply hearAlone(const SendPersonalMessage::Request& sent, Role& role) {
    u32 to = u32(sent.player);
    if (auto* who = FindFellow(to)) {
        if (sent.type == ChatInfo::recalled) return {now()};
        ComeCloser(role, to, Closer::talk);
        if (who->IsOn()) practice().run(answerAlone(role.id, *who, answer(role, *who, sent.type == ChatInfo::text ? sent.comment : "")));
    } else if (auto* there = PlayedRole(to)) there->tell<PersonalMessage>({i32(role.id), sent.comment, now(), i16(role.kind), role.name, sent.type});
    else if (auto away = practice().roles.find(to); away != practice().roles.end())
        away->second.get<Missed>().lines.push_back({role.id, sent.comment, now(), role.name, role.kind, sent.type});
    else throw Refusal{{"没有这个玩家", "There is no such player"}};
    return {now()};
}

MissedMessages::Reply missed(const MissedMessages::Request&, Role& role) {
    MissedMessages::Reply reply;
    for (auto& [player, words, time, name, face, type] : std::exchange(role.get<Missed>().lines, {}))
        reply.lines.push_back({i32(player), words, time, i16(face), name, u8(type)});
    return reply;
}

// Unasked

void chat(Role& role) {
    auto* who = listener(role);
    if (!who || !IsTurn(role, Chatter::world) || GivePacket(role)) return;
    auto* party = Parties::instance().of(who->id);
    bool isSought = party && party->captain() == who->id && party->members.size() < Party::most && !Parties::instance().of(role.id);
    if (isSought) tellAll(said(*who, Text{"{0}还缺人，跟我走。", "{0}: I need company. Walk with me."}(teamTargets[party->target].name), ChatInfo::recruits));
    else if (auto words = RemarkOf(role, *who, "world"); !words.empty()) tellAll(said(*who, words));
}

void chatAtHome(Role& role) {
    auto* who = listener(role, true);
    if (auto words = who ? RemarkOf(role, *who, "gang", Chatter::gang) : Text(); !words.empty()) tellGang(role, *who, words);
}

void chatOnTheWay(Role& role) {
    auto* party = Parties::instance().of(role.id);
    auto& mates = role.get<Company>().mates;
    auto turn = size_t(RightNow().time_since_epoch() / std::chrono::minutes(3));
    auto* who = party && !mates.empty() ? FindFellow(mates[turn % mates.size()]) : nullptr;
    auto words = who ? RemarkOf(role, *who, "road", Chatter::near) : Text();
    if (!words.empty()) tellTeam(*party, {i32(who->id), words.str(), now(), who->kind, who->name.str(), ChatInfo::text});
}

Routine live() {
    constexpr double arrives = 60;                      // first one looks around
    std::map<int, double> since;                        // by visit
    for (;; co_await wait(10))
        for (auto& visit : practice().visits)
            if (visit.role && gameTime() >= since.try_emplace(visit.number, gameTime() + arrives).first->second) chat(*visit.role), chatAtHome(*visit.role), chatOnTheWay(*visit.role);
}
}

void Whisper(const Role& role, const Fellow& who, const Text& words) {
    role.tell<PersonalMessage>({i32(who.id), words.str(), now(), i16(who.kind), who.name.str(), ChatInfo::text});
}

void talkers(Feature& f) {
    practice().grown.push_back([](Role& role) { Remember(role, Event::level); });
    f.practice<SendWorldMessage>([](auto& sent, Role& role) { hearWorld(sent.comment, sent.type, role, 0); });
    f.practice<SendServersMessage>([](auto& sent, Role& role) { hearWorld(sent.comment, sent.type, role, WorldMessages::allServers); });
    f.practice<SendPersonalMessage>(hearAlone);
    f.practice<MissedMessages>(missed);
    f.practice<SendTeamMessage>(hearTeam);
    f.practice<SendGangMessage>(hearGang);
    practice().run(live());
}
