// The other side of the chat in the practice world. Its players answer whoever speaks to them, and now and then one says something
// by himself.
#include "common/people.hpp"
#include "core/date.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "guild/clan.hpp"
#include "player.hpp"
#include "practice/fellows.hpp"
#include "social/chat.hpp"
#include "social/messages.hpp"
#include "social/red_packets.hpp"
#include "social/sayings.hpp"
#include "world/parties.hpp"

#include <algorithm>

namespace {
std::string now() { return serverTime(RightNow()); }

// Who only fills a list answers as well, and never speaks first.
const Saying strangers[] = {
    {{"你好。我们见过吗？", "Hello. Have we met?"}, {"嗯，有道理。我先赶路了。", "Hm, fair enough. I must be on my way."}, {}},
    {{"你好，朋友。", "Hello, friend."}, {"我听着呢，就是手里正忙。", "I'm listening. I just have my hands full."}, {}},
    {{"咦，你在叫我？你好！", "Oh, you mean me? Hello!"}, {"我是新来的，还不太懂这些。", "I'm new here. I don't know much about that yet."}, {}},
};
const Saying& how(const Fellow& who) {
    size_t place = who.id - fellows().front().id;
    return place < sayings.size() ? sayings[place] : strangers[who.id % std::size(strangers)];
}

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
Text answer(const Fellow& who, const std::string& words) {
    if (greets(words)) return how(who).greets;
    for (auto& [all, answer] : cues)
        if (std::ranges::any_of(all, [&](auto& cue) { return has(words, cue); })) return answer;
    return how(who).answers;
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

// Who is there answers, each day another one first.
const Fellow* listener(const Role& role, bool isGang = false) {
    auto all = fellows();
    for (size_t i = 0, first = size_t(ServerDay()) + role.id; i < all.size(); ++i) {
        auto& who = all[(first + i) % all.size()];
        if (who.IsOn() && !how(who).tells.empty() && (!isGang || role.get<Clan>().MayTalk(who.id))) return &who;
    }
    return nullptr;
}
bool isQuestion(const std::string& words) {
    return greets(words) || std::ranges::any_of(std::array{"?", "？", "吗", "谁", "哪"}, [&](auto& mark) { return has(words, mark); });
}

void hearWorld(const std::string& words, u8 type, Role& role, u8 channel) {
    tellAll(said(role, words, u8(type + channel)));
    if (type == ChatInfo::text) SayToPackets(role, words);
    auto* who = listener(role);
    if (who && type == ChatInfo::text && isQuestion(words)) practice().run(answerAll(*who, answer(*who, words), channel));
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
    if (who && sent.type == ChatInfo::text && isQuestion(sent.comment)) practice().run(answerGang(role.id, *who, answer(*who, sent.comment)));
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
    if (who && sent.type == ChatInfo::text && isQuestion(sent.comment)) practice().run(answerTeam(party->id, *who, answer(*who, sent.comment)));
}

SendPersonalMessage::Reply hearAlone(const SendPersonalMessage::Request& sent, Role& role) {
    u32 to = u32(sent.player);
    if (auto* who = FindFellow(to)) {
        if (sent.type == ChatInfo::recalled) return {now()};
        ComeCloser(role, to, Closer::talk);
        if (who->IsOn()) practice().run(answerAlone(role.id, *who, answer(*who, sent.type == ChatInfo::text ? sent.comment : "")));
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
    auto tells = [&](const Fellow* who) { return who && !how(*who).tells.empty(); };
    auto all = fellows();
    auto minute = std::chrono::floor<std::chrono::minutes>(platform().now()).time_since_epoch().count();
    auto* who = &all[size_t(minute / 5 * 7) % all.size()];
    if (!who->IsOn() || !tells(who)) who = listener(role);
    if (!tells(who) || !IsTurn(role, Chatter::world) || GivePacket(role)) return;
    auto* party = Parties::instance().of(who->id);
    bool isSought = party && party->captain() == who->id && party->members.size() < Party::most && !Parties::instance().of(role.id);
    if (isSought) tellAll(said(*who, Text{"{0}还缺人，跟我走。", "{0}: I need company. Walk with me."}(teamTargets[party->target].name), ChatInfo::recruits));
    else tellAll(said(*who, how(*who).tells));
}

const Text amongThemselves[] = {                                  // what members say among themselves
    {"谁把练功房的木桩劈了？响了一夜。", "Who split the post in the practice room? It rang all night."},
    {"药膳房今天煮莲藕，院子里都闻得到。", "The kitchen boils lotus root. You can smell it from the gate."},
    {"摇钱树我摇过了，还剩你们的。", "I have shaken the money tree. There is more for you."},
    {"大院的火快灭了，谁路过添根柴。", "The fire in the courtyard burns low. Whoever passes, add a log."},
    {"我的宠物在练功房打呼噜，也算修炼吧。", "My pet snores in the practice room. I hope that counts."},
    {"刚捐了点资金，账房今天话特别多。", "I just gave to our funds. The steward hasn't stopped talking since."},
    {"图腾今天有点温，去祈福正好。", "The totem feels warm today. A good day to pray."},
    {"周三记得来照镜子，两次机会别浪费。", "Remember the mirrors on Wednesday. You have two attempts."},
};
void chatAtHome(Role& role) {
    auto* who = listener(role, true);
    if (!who || !IsTurn(role, Chatter::gang)) return;
    auto& words = amongThemselves[size_t(platform().now().time_since_epoch() / std::chrono::minutes(5)) % std::size(amongThemselves)];
    tellGang(role, *who, words);
}

const Text onTheWay[] = {                                         // and those who walk with one
    {"等等，我鞋里进了颗石子。好了，走吧。", "Wait, a pebble in my shoe. There. Walk on."},
    {"有你们在，夜路也短。", "With you around, even the night road is short."},
    {"下一场我先出手，你们听我的脚步。", "I'll strike first next time. Listen for my step."},
    {"谁身上有吃的？我闻到芝麻了。", "Who has food? I smell sesame."},
};
void chatOnTheWay(Role& role) {
    auto* party = Parties::instance().of(role.id);
    auto& mates = role.get<Company>().mates;
    auto turn = size_t(platform().now().time_since_epoch() / std::chrono::minutes(3));
    auto* who = party && !mates.empty() ? FindFellow(mates[turn % mates.size()]) : nullptr;
    if (!who || how(*who).tells.empty() || !IsTurn(role, Chatter::near)) return;
    tellTeam(*party, {i32(who->id), onTheWay[turn % std::size(onTheWay)].str(), now(), who->kind, who->name.str(), ChatInfo::text});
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
    f.practice<SendWorldMessage>([](auto& sent, Role& role) { hearWorld(sent.comment, sent.type, role, 0); });
    f.practice<SendServersMessage>([](auto& sent, Role& role) { hearWorld(sent.comment, sent.type, role, WorldMessages::allServers); });
    f.practice<SendPersonalMessage>(hearAlone);
    f.practice<MissedMessages>(missed);
    f.practice<SendTeamMessage>(hearTeam);
    f.practice<SendGangMessage>(hearGang);
    practice().run(live());
}
