// Letters: what has come, what lies in it, and what one takes.
#include "common/gate.hpp"
#include "common/letters.hpp"
#include "common/people.hpp"
#include "common/unasked.hpp"
#include "core/audio.hpp"
#include "core/date.hpp"
#include "core/speech.hpp"
#include "data/server_text.hpp"
#include "data/tables.hpp"
#include "economy/purse.hpp"
#include "game/feature.hpp"
#include "items/bag.hpp"
#include "player.hpp"
#include "practice/role.hpp"
#include "ui/dialogs.hpp"

#include <algorithm>

namespace {
enum Status : u8 { unread, unclaimed, claimed };

struct MailList {
    static constexpr int id = 1501;
    struct Request {};
    struct Row {
        std::string uuid, title;
        i32 status;
    };
    struct Reply {
        i32 limit;
        Rows<Row> letters;
    };
};
using Row = MailList::Row;
struct OpenMail {
    static constexpr int id = 1502;
    struct Request {
        std::string uuid;
    };
    struct Thing {
        i32 item, count;
    };
    struct Reply {
        std::string uuid, title;
        Ticks sent;
        std::string words;
        Rows<Thing> things;
        i32 coins, spiritStones;
        u8 status;
        i32 immortalStones, medals;
    };
};
using Thing = OpenMail::Thing;
struct DeleteMail {
    static constexpr int id = 1503;
    struct Request {
        std::string uuid;
        static constexpr Keys keys{"EmailUUID"};
    };
    struct Reply {
        std::string uuid;
    };
};
struct DeleteRead {
    static constexpr int id = 1504;
    struct Request {
        static constexpr Keys<0> keys{};
    };
    struct Reply {};
};
struct Stack {
    std::string uuid;
    i32 item, free, limited;
};
struct Claim {
    static constexpr int id = 1505;
    struct Request {
        std::string uuid;
        static constexpr Keys keys{"EmailUUID"};
    };
    struct Reply {
        std::string uuid;
        i32 coins, immortalStones, spiritStones, medals;
        Rows<Stack> stacks;
    };          // what one has now
};
struct ClaimAndDelete {
    static constexpr int id = 1511;
    struct Request {
        std::string uuid;
    };
    struct Reply {};
};
struct ClaimAll {
    static constexpr int id = 1512;
    struct Request {};
    struct Reply {
        i32 letters, coins, immortalStones, spiritStones, medals;
        Rows<Stack> stacks;
    };                   // what one has got
};
struct SomethingNew {
    static constexpr int id = 5004;
    struct Reply {
        u8 kind;
    };                          // 1: a letter
};

// What the client knows
struct Mailbox {
    std::vector<Row> letters;                           // unread ones first, claimed ones last
    OpenMail::Reply read;                               // the letter that was opened last

    Row* find(const std::string& uuid) {
        auto found = std::ranges::find(letters, uuid, &Row::uuid);
        return found == letters.end() ? nullptr : &*found;
    }
    auto count(Status status) const { return std::ranges::count(letters, status, &Row::status); }
};

Mailbox& box() { return home<Mailbox>(); }

Text say(const Row& letter) {
    static const Text states[] = {{"未读", "Unread"}, {"未领取", "Unclaimed"}, {"已领取", "Claimed"}};
    return Text("{0}-{1}")(ParseServerString(letter.title), states[std::clamp(letter.status, 0, 2)]);
}
Text say(const Thing& thing) { return Text{"{0}{1}个", "{1} {0}"}(items[thing.item].name, thing.count); }

// What lies in the letter that is open; money has numbers below 0.
constexpr Currency kinds[] = {Currency::coins, Currency::immortalStones, Currency::spiritStones, Currency::medals};

std::vector<Thing> attachments() {
    auto& read = box().read;
    std::vector<Thing> all = read.things;
    int kind = 0;
    for (i32 amount : {read.coins, read.immortalStones, read.spiritStones, read.medals})
        if (--kind; amount > 0) all.push_back({kind, amount});
    return all;
}
Text sayAttachment(const Thing& thing) { return thing.item < 0 ? Money(kinds[-thing.item - 1], thing.count) : say(thing); }

// What was taken is in the purse and the bag at once, and stands in the system's chat by name.
class Taken {
public:
    void money(Currency currency, i64 by) {
        if (by > 0) add(Money(currency, by));
    }
    void things(const Rows<Stack>& stacks) {
        auto& bag = home<Bag>();
        for (auto& [uuid, item, free, limited] : stacks) {
            i64 before = bag.GetBagItemNum(item);
            bag.SetBagItemNum({{uuid, item, free, limited}});
            if (i64 by = bag.GetBagItemNum(item) - before; by > 0) add(say(Thing{item, i32(by)}));
        }
    }
    Text words() const { return all.empty() ? Text() : Text{"你通过邮件获得了", "You have obtained the following via email: "} + all; }

private:
    Text all;
    void add(const Text& words) { all += (all.empty() ? Text() : Text{"，", ", "}) + words; }
};

void OnGetRewardHomeMail(const Claim::Reply& now) {
    Taken taken;
    int kind = 0;
    for (i64 amount : {now.coins, now.immortalStones, now.spiritStones, now.medals}) {
        Currency currency = kinds[kind++];
        taken.money(currency, amount - Balance(currency));
        SetBalance(currency, amount);
    }
    taken.things(now.stacks);
    if (auto* letter = box().find(now.uuid)) letter->status = claimed;
    if (box().read.uuid == now.uuid) box().read.status = claimed;
    if (!taken.words().empty()) AddSystemChat(taken.words());
}

void OnReqHomeMailInfo(const MailList::Reply& told) {
    box().letters = told.letters;
    std::ranges::stable_sort(box().letters, {}, &Row::status);
    auto count = box().count(unread);
    if (!count || screens().isOpen("Mail")) return;
    PlayAudio("Sound/Game/xinyoujian");
    Mention(Text{"未读邮件{0}", "Unread emails {0}"}(count), Urgency::atEntry);
}

void OnReceiveMsg(const SomethingNew::Reply& told) {
    if (told.kind != 1) return;
    PlayAudio("Sound/Game/xinyoujian");
    Mention({"收到新邮件", "Received new email"});
    if (screens().isOpen("Mail")) net().ask<MailList>({}, Wait::quiet);
}

// The screen

Routine read(Row letter) {
    auto opened = co_await net().ask<OpenMail>({letter.uuid});
    box().read = opened;
    if (auto* row = box().find(opened.uuid)) row->status = std::max<i32>(unclaimed, opened.status);
}
void removed(const std::string& uuid) {
    std::erase_if(box().letters, [&](auto& letter) { return letter.uuid == uuid; });
    Msg({"删除邮件成功", "Mail deleted successfully"});
}
Routine claimAndDelete(Row letter) {
    co_await net().ask<ClaimAndDelete>({letter.uuid});
    removed(letter.uuid);
}
Routine remove(Row letter) {
    co_await UseItemPasswordSure({"你确定要删除当前邮件吗？", "Are you sure you want to delete this mail?"});
    removed((co_await net().ask<DeleteMail>({letter.uuid})).uuid);
}

Routine claimAll() {
    co_await CreateMakeSure({"你确定一键领取邮件奖励吗？", "Are you sure you want to claim all mail rewards?"});
    auto got = co_await net().ask<ClaimAll>();
    if (!got.letters) co_return Msg({"你没有可领取邮件", "You have no emails to claim"});
    Taken taken;
    int kind = 0;
    for (i64 amount : {got.coins, got.immortalStones, got.spiritStones, got.medals}) {
        Currency currency = kinds[kind++];
        taken.money(currency, amount);
        SetBalance(currency, Balance(currency) + amount);
    }
    taken.things(got.stacks);
    Msg(Text{"成功领取了{0}封邮件", "Successfully claimed {0} email{s}"}(got.letters));
    if (!taken.words().empty()) Msg(taken.words()), AddSystemChat(taken.words());
    net().ask<MailList>({}, Wait::quiet);
}
Routine deleteRead() {
    co_await UseItemPasswordSure({"你确定要删除所有已读邮件吗？", "Are you sure you want to delete all read mails?"});
    co_await net().ask<DeleteRead>();
    Msg({"删除全部邮件成功", "Successfully deleted all emails"});
    net().ask<MailList>({}, Wait::quiet);
}

class YouJianLayer : public GameBase {
public:
    explicit YouJianLayer(const MailList::Reply&) {
        finishSound = "Sound/UI/Mail";
        auto holdsSomething = [] { return box().read.status != claimed; };
        auto letter =
            elements.List(
                        {"邮件", "Mail"}, []() -> auto& { return box().letters; }, &Row::uuid, [](auto& row) { return say(row); })
                .Before(read);
        letter.Plain([] { return ParseServerString(box().read.words); });
        letter.Plain([] {
            return Text{"发送于{0}", "Sent at {0}"}(
                Text{dated(box().read.sent, "%m月%d日%H时%M分"), dated(box().read.sent, "%m-%d %H:%M")});
        });
        letter.List({"附件列表", "Attachment List"}, attachments, &Thing::item, sayAttachment,
            [](auto& thing) { PlayTextSound(sayAttachment(thing)); });
        letter.Button({"领取附件并删除邮件", "Claim attachment and delete mail"}, claimAndDelete).Enabled(holdsSomething);
        letter.Button({"领取附件", "Claim attachment"}, [this, &list = *letter.operator->()](Row read) { return claim(read, list); }).Enabled(holdsSomething);
        letter.Button({"删除邮件", "Delete mail"}, remove);
        elements.Plain([] {
            return Text{"未读{0}，未领取{1}，已读{2}", "Unread {0}, Unclaimed {1}, Read {2}"}(
                box().count(unread), box().count(unclaimed), box().count(claimed));
        });
        auto isAny = [] { return !box().letters.empty(); };
        elements.Button({"一键领取页面所有邮件附件", "Claim all mail attachments on page"}, claimAll).Enabled(isAny);
        elements.Button({"删除所有已读邮件", "Delete all read mails"}, deleteRead).Enabled(isAny);
    }

private:
    Routine claim(Row letter, ScreenElement& list) {
        co_await net().ask<Claim>({letter.uuid});
        focus.JumpToLayer(list, 0);
        Msg({"成功领取邮件奖励", "Rewards claimed successfully"});
    }
};

// What the practice world keeps for a role

struct Letters {
    struct One {
        int number;
        std::string title, words;
        std::chrono::sys_seconds sent;
        std::vector<std::pair<int, int>> things;        // items and how many
        std::array<int, 4> money;
        int status;
        std::string uuid() const { return std::to_string(number); }
        bool isEmpty() const { return things.empty() && money == std::array<int, 4>{}; }
    };
    std::vector<One> all;                               // the newest first
    int last = 0, told = 0;                             // the latest number; the level for which it has had its letters

    One& find(const std::string& uuid) {
        auto found = std::ranges::find(all, uuid, &One::uuid);
        if (found == all.end()) throw Refusal{{"这封邮件已经不在了", "This mail is gone"}};
        return *found;
    }
};

}

void SendLetter(Role& role, const Letter& letter) {
    auto& letters = role.get<Letters>();
    Letters::One one{++letters.last, Text{"{0}：{1}", "{0}: {1}"}(letter.from, letter.title).str(), letter.words.str(),
        RightNow(), {}, {letter.coins, letter.immortalStones, letter.spiritStones, 0}, unread};
    for (auto& [item, count] : letter.things) one.things.push_back({item, count});
    letters.all.insert(letters.all.begin(), std::move(one));
    role.tell<SomethingNew>({1});
}

namespace {
// Who writes when a role has come so far.
struct Milestone {
    int level;
    Letter letter;
};
const Milestone milestones[] = {
    {10, {{"苏大娘", "Aunt Su"}, {"路上吃", "For the road"},
             {"听你的脚步，已经走得很稳了。包里有吃的，有药，别省着。去听听说书人的故事吧。",
                 "Your steps sound steady now. There is food in the parcel, and salve: don't save it. Go and hear the Storyteller."},
             {{11001, 3}}, 2000, 20}},
    {11, {{"孟春来", "Meng Chunlai"}, {"昨天下过雨", "It rained yesterday"},
             {"土还软着，正好下种。四颗苹果种子给你，种在自己家的田里，一个钟头就能听见果子碰果子。管家会告诉你怎么做。",
                 "The soil is still soft. Here are four apple seeds for the fields at your home: in an hour you'll hear apple knock on apple. Your housekeeper knows the rest."},
             {{3, 4}}}},
};
const Letter tenMore{{"袁九九", "Yuan Jiujiu"}, {"又是十级", "Ten more"},
    {"我替你记着账呢：又是十级。二十枚仙石，一枚不少。", "I keep your accounts: ten more levels. Twenty immortal stones, not one less."},
    {}, 0, 20};

void writeAt(Role& role) {
    for (int& told = role.get<Letters>().told; told < role.level;) {
        ++told;
        auto due = std::ranges::find(milestones, told, &Milestone::level);
        if (due != std::end(milestones)) SendLetter(role, due->letter);
        else if (told % 10 == 0) SendLetter(role, tenMore);
    }
}

// Gives what lies in a letter; what one has got is added to the sums.
void take(Role& role, Letters::One& letter, std::array<int, 4>& money, std::map<int, HomeBagInfoItem>& stacks) {
    if (letter.status == claimed) return;
    for (auto& [item, count] : letter.things) stacks[item] = role.get<Bag>().Give(item, count);
    auto& purse = role.get<Purse>();
    i64 Purse::* kinds[] = {&Purse::HomeCoin, &Purse::Xianshi, &Purse::Lingshi, &Purse::AdventureMedal};
    for (int kind = 0; kind < 4; ++kind) purse.*kinds[kind] += letter.money[kind], money[kind] += letter.money[kind];
    letter.status = claimed;
}
Rows<Stack> sent(const std::map<int, HomeBagInfoItem>& stacks) {
    Rows<Stack> all;
    for (auto& [item, stack] : stacks) all.push_back({stack.ItemUUID, item, stack.ItemNum, stack.ItemLimitNum});
    return all;
}
Claim::Reply takeOne(Role& role, const std::string& uuid) {
    auto& letter = role.get<Letters>().find(uuid);
    if (letter.isEmpty() || letter.status == claimed) throw Refusal{{"邮件里没有附件", "There is nothing in this mail"}};
    std::array<int, 4> money{};
    std::map<int, HomeBagInfoItem> stacks;
    take(role, letter, money, stacks);
    auto& purse = role.get<Purse>();
    return {uuid, i32(purse.HomeCoin), i32(purse.Xianshi), i32(purse.Lingshi), i32(purse.AdventureMedal), sent(stacks)};
}

MailList::Reply listed(const MailList::Request&, Role& role) {
    MailList::Reply reply{100, {}};
    for (auto& letter : role.get<Letters>().all) reply.letters.push_back({letter.uuid(), letter.title, letter.status});
    return reply;
}
OpenMail::Reply opened(const OpenMail::Request& asked, Role& role) {
    auto& letter = role.get<Letters>().find(asked.uuid);
    letter.status = std::max<int>(letter.status, letter.isEmpty() ? claimed : unclaimed);
    OpenMail::Reply reply{letter.uuid(), letter.title, letter.sent, letter.words, {}, 0, 0, u8(letter.status), 0, 0};
    for (auto& [item, count] : letter.things) reply.things.push_back({item, count});
    reply.coins = letter.money[0], reply.immortalStones = letter.money[1], reply.spiritStones = letter.money[2],
    reply.medals = letter.money[3];
    return reply;
}
DeleteMail::Reply deleted(const DeleteMail::Request& asked, Role& role) {
    auto& letters = role.get<Letters>();
    auto& letter = letters.find(asked.uuid);
    if (letter.status != claimed && !letter.isEmpty())
        throw Refusal{{"邮件里还有东西，请先领取", "There is still something in this mail: claim it first"}};
    std::erase_if(letters.all, [&](auto& each) { return each.uuid() == asked.uuid; });
    return {asked.uuid};
}
void deletedRead(const DeleteRead::Request&, Role& role) {
    std::erase_if(role.get<Letters>().all, [](auto& letter) { return letter.status == claimed; });
}
void claimedAndDeleted(const ClaimAndDelete::Request& asked, Role& role) {
    role.tell<Claim>(takeOne(role, asked.uuid));
    std::erase_if(role.get<Letters>().all, [&](auto& letter) { return letter.uuid() == asked.uuid; });
}
ClaimAll::Reply claimedAll(const ClaimAll::Request&, Role& role) {
    std::array<int, 4> money{};
    std::map<int, HomeBagInfoItem> stacks;
    int count = 0;
    for (auto& letter : role.get<Letters>().all)
        if (letter.status != claimed && !letter.isEmpty()) take(role, letter, money, stacks), ++count;
    return {count, money[0], money[1], money[2], money[3], sent(stacks)};
}
}

void mail(Feature& f) {
    f.screen<YouJianLayer, MailList>("Mail");
    f.on<MailList>(OnReqHomeMailInfo);
    f.on<Claim>(OnGetRewardHomeMail);
    f.on<SomethingNew>(OnReceiveMsg);
    f.atEntry<MailList>();

    practice().grown.push_back(writeAt);
    f.practice<MailList>(listed);
    f.practice<OpenMail>(opened);
    f.practice<DeleteMail>(deleted);
    f.practice<DeleteRead>(deletedRead);
    f.practice<Claim>([](auto& asked, Role& role) { return takeOne(role, asked.uuid); });
    f.practice<ClaimAndDelete>(claimedAndDeleted);
    f.practice<ClaimAll>(claimedAll);
}
