// The other side of the chat in the practice world. Its players answer whoever speaks to them, and now and then one says something
// by himself.
#include "battle/training.hpp"
#include "common/messages.hpp"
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

// What one may write about, the first that fits. English cues begin a word, and end it where a blank follows.
struct Cue {
    std::string_view moment;
    std::vector<std::string> words;
    std::optional<Event> told = {};                     // a friend asks about it the next time
};
const Cue cues[] = {
    {"thanks", {"谢", " thank", " thx "}},
    {"sorry", {"对不起", "抱歉", "不好意思", " sorry "}},
    {"bye", {"再见", "明天见", "晚安", "拜拜", "我走了", "下线", " bye", " goodbye", " good night", " see you", " gotta go"}},
    {"where", {"你在哪", "你在什么地方", "你们在哪", " where are you", " where r u "}},
    {"way", {"在哪", "哪里", "怎么走", "迷路", " where ", " find the ", " lost my way", " i am lost", " i m lost"}},
    {"doing", {"在干嘛", "干什么", "干吗", "做什么", "忙什么", "忙吗", " what are you doing", " what are you up to", " are you busy", " doing tonight", " doing today"}},
    {"real", {"真人", "机器人", "电脑人", " are you real", " bot ", " robot", " human", " a real person"}},
    {"who", {"你是谁", "叫什么", "介绍一下", " who are you", " your name", " about yourself"}},
    {"level", {"你几级", "你多少级", "几级了", " your level", " what level"}},
    {"love", {"喜欢你", "爱你", "想你", "嫁给", "娶你", "结婚", " love you", " miss you", " marry"}},
    {"friend", {"朋友", "好友", " friend"}},
    {"company", {"组队", "一起", "陪我", "带我", "带带", "一块儿", " team", " together", " join me", " come along", " come with", " with me ", " anybody for", " anyone for"}},
    {"beaten", {"输了", "打不过", "太难", "死了", " i lost", " too strong", " too hard", " beat me", " i died"}, Event::sad},
    {"tired", {"累", "好困", "困死", " tired", " sleepy", " exhausted"}, Event::tired},
    {"sad", {"难过", "伤心", "不开心", "无聊", "孤单", "寂寞", "心烦", " sad ", " lonely", " bored", " unhappy", " bad day"}, Event::sad},
    {"happy", {"升到", " reached level", "哈哈", "开心", "高兴", "太好了", "赢了", "嘻嘻", " haha", " lol ", " happy", " i won", " we won", " great", " wonderful", " yay"}},
    {"tomorrow", {"明天", " tomorrow"}, Event::tomorrow},
    {"events", {"活动", "今晚有什么", " event", " what s on", " going on"}},
    {"story", {"故事", " story", " stories"}},
    {"weather", {"天气", "下雨", "刮风", " weather", " rain", " windy"}},
    {"ears", {"看不见", "盲人", " blind", " can t see"}},
    {"trade", {"收购", "卖", "想买", "价钱", "多少钱", " sell ", " selling", " buy ", " buying", " price", " how much", " trade"}},
    {"levels", {"升级", "练级", "经验", " level", " experience"}},
    {"coins", {"钱", "仙币", " coin", " money"}},
    {"help", {"帮我", "帮忙", "怎么办", "请问", "新手", " help", " how do i", " how can i", " what should i", " i am new", " i m new"}},
    {"music", {"音乐", "唱", "歌", "曲子", " music", " song", " sing ", " singing"}},
    {"food", {"吃了吗", "吃饭", "饿", " eat", " food", " hungry", " dinner", " supper"}},
    {"well", {"你好吗", "怎么样", "还好吗", "好不好", " how are you", " how is it going", " how s it going", " what s up", " how have you been", " are you well", " are you ok"}},
    {"hello", {"你好", "您好", "大家好", "嗨", "早上好", "早安", "早啊", "下午好", "晚上好", "在吗", "有人吗", "有人在", "我来了", "我回来了", " hello", " hi ", " hey ", " good morning", " good evening", " good afternoon",
        " anybody there", " anybody here", " anyone here", " anyone there", " i am back", " i m back"}},
};
std::string asWords(const std::string& written) {       // a blank before and after each English one
    std::string words = " " + lower(written) + " ";
    std::ranges::replace_if(words, [](unsigned char c) { return std::ispunct(c); }, ' ');
    return words;
}
const Cue& topic(const std::string& written) {
    std::string words = asWords(written);
    auto cue = std::ranges::find_if(cues, [&](auto& cue) {
        return std::ranges::any_of(cue.words, [&](auto& each) { return words.find(each) != words.npos; });
    });
    static const Cue none{"answer", {}};
    return cue == std::end(cues) ? none : *cue;
}

// Who is meant by name: the whole one, or what friends say where that is no other word.
bool names(const std::string& written, const Fellow& who) {
    auto& [zh, en] = who.name;
    std::string called = length(zh) > 2 ? zh.substr(3) : zh, given = en.substr(en.find(' ') + 1), words = asWords(written);
    return words.find(called) != words.npos || words.find(" " + lower(given.size() > 2 ? given : en) + " ") != words.npos;
}

// What he says is so: where he is, whether he can come along.
Text answerTo(Role& role, const Fellow& who, std::string_view moment, const std::string& words) {
    Text fact = moment == "level" ? Text(std::to_string(who.LevelBeside(role))) : Text(), whom;
    if (moment == "way" && names(words, who)) moment = "where";
    auto *theirs = Parties::instance().of(who.id), *own = Parties::instance().of(role.id);
    bool isBeside = theirs && theirs == own;
    if (isBeside && (moment == "where" || moment == "company")) moment = "beside";
    else if (moment == "where" && !(fact = WaitsAt(who.id)).empty()) moment = "here";
    else if (moment == "company" && theirs) moment = theirs->captain() == who.id && theirs->members.size() < Party::most ? "leads" : "taken";
    else if (moment == "way" || moment == "answer")     // somebody else whom he has heard
        for (auto& other : fellows())
            if (other.id != who.id && other.IsOn() && names(words, other) && !(fact = WaitsAt(other.id)).empty()) moment = "heard", whom = other.name;
    Text said = AnswerOf(role, who, moment);
    return said.empty() ? AnswerOf(role, who, "answer") : said("{0}", "{1}", fact, whom);
}
Text answer(Role& role, const Fellow& who, const std::string& words) { return answerTo(role, who, topic(words).moment, words); }

// A friend who is alone with one has more to tell than that he is well, and remembers what he is told.
Text answerFriend(Role& role, const Fellow& who, const std::string& words) {
    auto& [moment, _, told] = topic(words);
    bool isAsked = moment == "hello" || moment == "well" || moment == "doing";
    Text news = isAsked ? NewsOf(role, who) : Text();
    if (told) Remember(role, *told, {who.id});
    return news.empty() ? answerTo(role, who, moment, words) : news;
}

struct Gesture { int id, back; };                       // back: what the other one does then
Table<Gesture> gestures{"Hudong", {"ID", "Back"}};

struct Answer {
    const Fellow* who = nullptr;                        // nobody answers
    Text words = {};
    u8 kind = ChatInfo::text;
};
// Whoever is named answers, or else the listener; a gesture is returned.
Answer answerOpenly(Role& role, const std::string& words, u8 kind, const Fellow* listener, auto isThere) {
    auto all = fellows();
    auto named = std::ranges::find_if(all, [&](auto& who) { return who.IsOn() && isThere(who) && names(words, who); });
    if (named != all.end()) listener = &*named;
    int gesture = std::atoi(words.c_str());
    if (kind == ChatInfo::emote && named != all.end() && gestures.has(gesture))
        return {listener, std::to_string(gestures[gesture].back) + ":" + role.name, kind};
    return kind == ChatInfo::text && listener ? Answer{listener, answer(role, *listener, words)} : Answer();
}

// Words for one player. Who isn't there finds them later.
struct Missed {
    struct Line { u32 player; std::string words, time, name; int face, type; };
    std::vector<Line> lines = {};
};

double toWrite(const Text& words) { return std::min(6., 2 + 0.1 * length(words.str())); }

Routine answerAlone(u32 role, const Fellow& who, Text words) {
    co_await wait(toWrite(words));
    auto away = practice().roles.find(role);
    if (auto* there = PlayedRole(role)) Whisper(*there, who, words);
    else if (away != practice().roles.end()) away->second.get<Missed>().lines.push_back({who.id, words.str(), now(), who.name.str(), who.kind, ChatInfo::text});
}
Routine answerAll(Answer answer, u8 channel) {
    co_await wait(1 + toWrite(answer.words));
    if (answer.who) tellAll(said(*answer.who, answer.words, u8(answer.kind + channel)));
}

// Who is there, every five minutes another one first.
const Fellow* listener(const Role& role, bool isGang = false) {
    auto all = fellows();
    size_t first = size_t(RightNow().time_since_epoch() / std::chrono::minutes(5)) * 7 + role.id;
    for (size_t i = 0; i < all.size(); ++i) {
        auto& who = all[(first + i) % all.size()];
        if (who.IsOn() && (!isGang || role.get<Clan>().MayTalk(who.id)) && Talks(who)) return &who;
    }
    return nullptr;
}
void hearWorld(const std::string& words, u8 type, Role& role, u8 channel) {
    tellAll(said(role, words, u8(type + channel)));
    if (type == ChatInfo::text) SayToPackets(role, words);
    practice().run(answerAll(answerOpenly(role, words, type, listener(role), [](auto&) { return true; }), channel));
}

void tellGang(const Role& role, const Fellow& who, const Text& words, u8 kind = ChatInfo::text) {
    role.tell<GangMessage>({i32(who.id), words.str(), now(), i16(who.kind), who.name.str(), kind});
}
Routine answerGang(u32 role, Answer answer) {
    co_await wait(1 + toWrite(answer.words));
    if (auto* there = PlayedRole(role); there && answer.who) tellGang(*there, *answer.who, answer.words, answer.kind);
}
void hearGang(const SendGangMessage::Request& sent, Role& role) {
    role.tell<GangMessage>({i32(role.id), sent.comment, now(), i16(role.kind), role.name, sent.type});
    auto isMember = [&](auto& who) { return role.get<Clan>().MayTalk(who.id); };
    practice().run(answerGang(role.id, answerOpenly(role, sent.comment, sent.type, listener(role, true), isMember)));
}

// The team hears it, and one of its fellows answers.
void tellTeam(const Party& party, const TeamMessage::Reply& line) {
    for (u32 id : party.members)
        if (auto* there = PlayedRole(id)) there->tell<TeamMessage>(line);
}
Routine answerTeam(std::string team, Answer answer) {
    co_await wait(toWrite(answer.words));
    auto& [who, words, kind] = answer;
    if (auto* party = Parties::instance().find(team); party && who) tellTeam(*party, {i32(who->id), words.str(), now(), who->kind, who->name.str(), kind});
}
void hearTeam(const SendTeamMessage::Request& sent, Role& role) {
    auto* party = Parties::instance().of(role.id);
    if (!party) throw Refusal{{"你不在队伍中", "You are not in a team"}};
    tellTeam(*party, {i32(role.id), sent.comment, now(), role.kind, role.name, sent.type});
    if (role.get<Training>().shown) return;             // who fights says what he is about to do: nobody answers that
    auto& mates = role.get<Company>().mates;
    auto* who = mates.empty() ? nullptr : FindFellow(mates[size_t(ServerDay()) % mates.size()]);
    practice().run(answerTeam(party->id, answerOpenly(role, sent.comment, sent.type, who, [&](auto& one) { return std::ranges::count(mates, one.id) > 0; })));
}

SendPersonalMessage::Reply hearAlone(const SendPersonalMessage::Request& sent, Role& role) {
    u32 to = u32(sent.player);
    if (auto* who = FindFellow(to)) {
        if (sent.type == ChatInfo::recalled) return {now()};
        ComeCloser(role, to, Closer::talk);
        bool isVoice = sent.type == ChatInfo::voice;
        if (who->IsOn()) practice().run(answerAlone(role.id, *who, isVoice ? AnswerOf(role, *who, "voice") : answerFriend(role, *who, sent.comment)));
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
