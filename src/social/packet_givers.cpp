// Who gives red packets in the practice world, and who takes the player's.
#include "common/gain.hpp"
#include "common/messages.hpp"
#include "core/chance.hpp"
#include "core/date.hpp"
#include "economy/purse.hpp"
#include "game/feature.hpp"
#include "guild/clan.hpp"
#include "items/bag.hpp"
#include "platform/characters.hpp"
#include "practice/fellows.hpp"
#include "practice/limits.hpp"
#include "social/chat.hpp"
#include "social/messages.hpp"
#include "social/red_packets.hpp"

namespace {
constexpr u32 cook = 900'023, seer = 900'024;           // Fang Yuanyuan gives sums, Hu Banxian riddles
constexpr int riddlePays = 31'301;
constexpr auto lasts = std::chrono::minutes(10);

struct Packets {                                        // that a role has been offered
    int last = 0;
    std::chrono::sys_seconds since = {};
    std::vector<int> shares = {};
    std::vector<u32> takers = {};                       // 0: the role
    std::string riddle = {};                            // what opens the other one; an idiom's last character is enough
    std::chrono::sys_seconds asked = {};
    std::set<u8> explained = {};                        // the kinds that the role knows how to open
};

std::string last(const std::string& words) {            // its last character
    auto all = characters(words);
    return all.empty() ? "" : bytes(all.substr(all.size() - 1));
}

std::vector<int> split(int money, int shares) {
    std::vector<int> all;
    for (; shares > 1; --shares) {
        all.push_back(1 + Any(2 * money / shares - 1));
        money -= all.back();
    }
    all.push_back(money);
    return all;
}

// Another one takes his share every now and then.
void goOn(Packets& packets) {
    constexpr auto each = std::chrono::seconds(90);
    auto others = size_t((RightNow() - packets.since) / each);
    for (size_t taken = packets.takers.size() - size_t(std::ranges::count(packets.takers, 0u)); taken < others && packets.takers.size() < packets.shares.size(); ++taken)
        packets.takers.push_back(fellows()[(size_t(packets.last) * 7 + taken * 3) % fellows().size()].id);
}

RedPacket::Reply packet(const RedPacket::Request& asked, Role& role) {
    auto& packets = role.get<Packets>();
    auto& [number, since, shares, takers, riddle, askedAt, explained] = packets;
    if (asked.number != std::to_string(number)) throw Refusal{{"这个红包已经过期了", "This red packet is gone"}};
    goOn(packets);
    bool isNew = asked.takes && takers.size() < shares.size() && !std::ranges::count(takers, 0u);
    if (isNew) {
        Gain(role, Currency::coins, shares[takers.size()]);
        takers.push_back(0);
    }
    RedPacket::Reply reply{asked.number, 0, asked.takes, 2, u16(shares.size()), u16(takers.size()), 0, 0, {}};
    for (int share : shares) reply.money += u32(share);
    bool isEmpty = takers.size() == shares.size();
    for (size_t i = 0; i < takers.size(); ++i) {
        u8 marks = i == 0 ? RedPacket::fastest : 0;
        if (isEmpty && shares[i] == std::ranges::max(shares)) marks |= RedPacket::best;
        if (isEmpty && shares[i] == std::ranges::min(shares)) marks |= RedPacket::worst;
        reply.all.push_back({u32(shares[i]), marks, takers[i] ? FindFellow(takers[i])->name.str() : role.name});
        if (!takers[i]) reply.own = u32(shares[i]), reply.marks = marks;
    }
    return reply;
}

void tell(Role& role, u32 giver, const std::string& words, ChatInfo::Kind kind) {
    auto& who = *FindFellow(giver);
    role.tell<WorldMessages>({{{words, i32(who.id), who.name.str(), serverTime(RightNow()), u8(kind)}}});
    if (!role.get<Packets>().explained.insert(kind).second) return;
    Text how = kind == ChatInfo::redPacket ? Text{"按空格或点三下打开", "open it with Space or three taps"} : Text{"照它说的写一句就能领", "write what it asks for"};
    role.tell<Notice>({Text{"纸响了一声，{0}在世界频道发了红包。在聊天里找到它，{1}。", "Paper rustles: {0} has sent a red packet to the World Channel. Find it there, in the chat, and {1}."}(who.name, how).str()});
}

// Idioms, a chain of them

const std::string idioms[] = {
    "一帆风顺", "顺水推舟", "意气风发", "发扬光大", "大吉大利", "天长地久", "地久天长", "久别重逢", "人山人海", "海阔天空", "心想事成", "成人之美", "美不胜收",
    "福如东海", "春暖花开", "开门见山", "山清水秀", "秀外慧中", "中流砥柱", "来日方长", "长命百岁", "岁岁平安", "安居乐业", "马到成功", "功成名就", "就地取材",
    "龙飞凤舞", "花好月圆", "月明星稀", "水到渠成", "风调雨顺", "雨过天晴", "日新月异", "年年有余", "余音绕梁", "生龙活虎", "虎虎生风", "下笔成章", "上善若水",
    "火树银花", "金玉满堂", "玉树临风", "笑逐颜开", "乐在其中", "事半功倍", "高枕无忧", "门庭若市", "言而有信", "信手拈来", "行云流水", "明月清风", "光明磊落",
};
const std::string* after(const std::string& idiom) {
    auto next = std::ranges::find_if(idioms, [&](auto& each) { return each.starts_with(last(idiom)) && each != idiom; });
    return next == std::end(idioms) ? nullptr : &*next;
}

void askRiddle(Role& role) {
    const Text passwords[] = {{"芝麻开门", "open sesame"}, {"明天会下雨", "rain tomorrow"}, {"我早就知道", "I knew it"}};
    auto& packets = role.get<Packets>();
    packets.asked = RightNow();
    if (Text::english) {
        packets.riddle = passwords[Any(int(std::size(passwords)))].en;
        return tell(role, seer, "A red packet for whoever says in this channel: " + packets.riddle, ChatInfo::chatPacket);
    }
    std::string idiom = idioms[Any(int(std::size(idioms)))];
    packets.riddle = last(idiom);
    tell(role, seer, "成语接龙红包，" + idiom + "。在这里说一个“" + packets.riddle + "”字开头的成语就能领", ChatInfo::chatPacket);
}

// The player's own: three of the gang answer it, and like him the better for it.
std::string shown(const SendRedPacket::Request& sent) {
    if (sent.kind == SendRedPacket::idiom) return Text{"成语接龙红包，{0}", "Idiom chain red packet: {0}"}(sent.words).str();
    auto words = characters(sent.words);
    for (int at = sent.maskFrom; at < std::min(int(words.size()), sent.maskFrom + sent.masked); ++at) words[size_t(at)] = '*';
    return Text{"口令红包，{0}", "Password red packet: {0}"}(bytes(words)).str();
}
void sayToGang(u32 role, const Fellow& who, const std::string& words) {
    auto found = practice().roles.find(role);
    if (found != practice().roles.end()) found->second.tell<GangMessage>({i32(who.id), words, serverTime(RightNow()), i16(who.kind), who.name.str(), ChatInfo::text});
}
Routine answerAll(u32 role, SendRedPacket::Request sent) {
    int left = 3;
    std::string words = sent.words;
    for (auto& who : fellows()) {
        if (!left || who.gang != Gang::rain || !who.IsOn()) continue;
        co_await wait(4);
        if (auto* next = after(words); sent.kind == SendRedPacket::idiom && next) words = *next;
        else if (sent.kind == SendRedPacket::idiom) co_return sayToGang(role, who, Text{"这句把我们难住了，剩下的你留着。", "That one beats us. Keep the rest."}.str());
        sayToGang(role, who, words);
        if (auto found = practice().roles.find(role); found != practice().roles.end()) ComeCloser(found->second, who.id, Closer::gift);
        --left;
    }
}
SendRedPacket::Reply sendOff(const SendRedPacket::Request& asked, Role& role) {
    bool isIdiom = asked.kind == SendRedPacket::idiom;
    Text why = isIdiom ? length(asked.words) == 4 ? Text() : Text{"请输入合理的四字成语", "That isn't a four-character idiom"} : PasswordRefusal(asked.words, asked.maskFrom, asked.masked);
    if (!role.get<Clan>().gang) why = {"你没有帮派", "You are in no gang"};
    if (!why.empty()) throw Refusal{why};
    int item = isIdiom ? idiomPacket : passwordPacket;
    auto left = role.get<Bag>().Spend(item, 1);
    role.tell<GangMessage>({i32(role.id), shown(asked), serverTime(RightNow()), i16(role.kind), role.name, ChatInfo::chatPacket});
    practice().run(answerAll(role.id, asked));
    return {item, left.back().ItemNum, left.back().ItemLimitNum};
}
}

bool GivePacket(Role& role) {
    constexpr double settled = 300;                     // seconds: first one looks around
    constexpr int speaks = 10;                          // from that level on one is heard by the world
    if (gameTime() < settled) return false;
    auto isTurn = [&](u32 giver) { return FindFellow(giver)->IsOn() && !role.get<Limits>().today("red packet " + std::to_string(giver))++; };
    if (isTurn(cook)) {
        constexpr int shares = 6, each = 45;            // coins for each level
        auto& packets = role.get<Packets>();
        ++packets.last;
        packets.since = RightNow(), packets.takers.clear(), packets.shares = split(shares * each * role.level, shares);
        return tell(role, cook, std::to_string(packets.last), ChatInfo::redPacket), true;
    }
    if (role.level < speaks || !isTurn(seer)) return false;
    return askRiddle(role), true;
}

void SayToPackets(Role& role, const std::string& words) {
    auto& [number, since, shares, takers, riddle, asked, explained] = role.get<Packets>();
    bool isIdiom = length(riddle) == 1;
    if (riddle.empty() || RightNow() > asked + lasts || (isIdiom ? !words.starts_with(riddle) || length(words) != 4 : lower(trimmed(words)) != lower(riddle))) return;
    riddle.clear();
    GiveReward(role, riddlePays);
}

void packetGivers(Feature& f) {
    f.practice<RedPacket>(packet);
    f.practice<SendRedPacket>(sendOff);
}
