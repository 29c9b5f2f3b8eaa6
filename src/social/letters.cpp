// The letters that the practice world keeps for a role, and who writes when it has come so far.
#include "common/letters.hpp"

#include "common/gain.hpp"
#include "core/date.hpp"
#include "game/feature.hpp"
#include "practice/role.hpp"
#include "social/mail.hpp"

namespace {
using enum MailList::Status;

struct Letters {
    struct One {
        int number;
        Text title, words;
        std::chrono::sys_seconds sent;
        std::vector<std::pair<int, int>> things;        // items and how many
        std::array<int, 4> money;                       // as MailMoney has it
        int status;
        bool isBound = false;                           // its things

        std::string uuid() const { return std::to_string(number); }
        bool isEmpty() const { return things.empty() && money == std::array<int, 4>{}; }
        bool canBeClaimed() const { return status != claimed && !isEmpty(); }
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
    Letters::One one{++letters.last, Text{"{0}：{1}", "{0}: {1}"}(letter.from, letter.title), letter.words,
        RightNow(), {}, {letter.coins, letter.immortalStones, letter.spiritStones, 0}, unread, letter.isBound};
    for (auto& [item, count] : letter.things) one.things.push_back({item, count});
    letters.all.insert(letters.all.begin(), std::move(one));
    role.tell<SomethingNew>({SomethingNew::letter});
}

namespace {
struct Milestone { int level; Letter letter; };
const Milestone milestones[] = {
    {10, {{"苏大娘", "Aunt Su"}, {"路上吃", "For the road"},
        {"听你的脚步，已经走得很稳了。包里有吃的，有药，别省着。去听听说书人的故事吧。", "Your steps sound steady now. There is food in the parcel, and salve: don't save it. Go and hear the Storyteller."},
        {{11001, 3}}, 2000, 20, 200}},
    {11, {{"孟春来", "Meng Chunlai"}, {"昨天下过雨", "It rained yesterday"},
        {"土还软着，正好下种。四颗苹果种子给你，种在自己家的田里，一个钟头就能听见果子碰果子。管家会告诉你怎么做。",
            "The soil is still soft. Here are four apple seeds for the fields at your home: in an hour you'll hear apple knock on apple. Your housekeeper knows the rest."},
        {{3, 4}}}},
};
const Letter tenMore{{"袁九九", "Yuan Jiujiu"}, {"又是十级", "Ten more"},
    {"我替你记着账呢：又是十级。二十枚仙石，一枚不少。", "I keep your accounts: ten more levels. Twenty immortal stones, not one less."}, {}, 0, 20};

void writeAt(Role& role) {
    for (int& told = role.get<Letters>().told; told < role.level;) {
        ++told;
        auto due = std::ranges::find(milestones, told, &Milestone::level);
        if (due != std::end(milestones)) SendLetter(role, due->letter);
        else if (told % 10 == 0) SendLetter(role, tenMore);
    }
}

// Reading

MailList::Reply listed(const MailList::Request&, Role& role) {
    MailList::Reply reply{100, {}};
    for (auto& letter : role.get<Letters>().all) reply.letters.push_back({letter.uuid(), letter.title.str(), letter.status});
    return reply;
}
OpenMail::Reply opened(const OpenMail::Request& asked, Role& role) {
    auto& letter = role.get<Letters>().find(asked.uuid);
    letter.status = std::max<int>(letter.status, letter.isEmpty() ? claimed : unclaimed);
    OpenMail::Reply reply{letter.uuid(), letter.title.str(), letter.sent, letter.words.str(), {}, u8(letter.status), {letter.money}};
    for (auto& [item, count] : letter.things) reply.things.push_back({item, count});
    return reply;
}

// Claiming

struct Taken {                                          // out of letters
    MailMoney gained = {};
    std::map<int, HomeBagInfoItem> stacks = {};         // by item: what the bag holds of it now

    void from(Letters::One& letter, Role& role) {
        letter.status = claimed;
        for (auto& [item, count] : letter.things) stacks[item] = role.get<Bag>().Give(item, count, letter.isBound);
        for (size_t i = 0; i < letter.money.size(); ++i) {
            Gain(role, MailMoney::kinds[i], letter.money[i]);
            gained.amounts[i] += letter.money[i];
        }
    }
    Rows<HomeBagInfoItem> left() const {
        Rows<HomeBagInfoItem> all;
        for (auto& [item, stack] : stacks) all.push_back(stack);
        return all;
    }
};

ClaimMail::Reply take(Role& role, const std::string& uuid) {
    auto& letter = role.get<Letters>().find(uuid);
    if (!letter.canBeClaimed()) throw Refusal{{"邮件里没有附件", "There is nothing in this mail"}};
    Taken taken;
    taken.from(letter, role);
    ClaimMail::Reply reply{uuid, {}, taken.left()};
    std::ranges::transform(MailMoney::kinds, reply.has.amounts.begin(), [&](Currency currency) { return Balance(currency, role); });
    return reply;
}
ClaimAllMail::Reply takeAll(const ClaimAllMail::Request&, Role& role) {
    Taken taken;
    int count = 0;
    for (auto& letter : role.get<Letters>().all)
        if (letter.canBeClaimed()) taken.from(letter, role), ++count;
    return {count, taken.gained, taken.left()};
}

// Throwing away

void remove(Role& role, const std::string& uuid) {
    std::erase_if(role.get<Letters>().all, [&](auto& letter) { return letter.uuid() == uuid; });
}
DeleteMail::Reply deleted(const DeleteMail::Request& asked, Role& role) {
    if (role.get<Letters>().find(asked.uuid).canBeClaimed())
        throw Refusal{{"邮件里还有东西，请先领取", "There is still something in this mail: claim it first"}};
    remove(role, asked.uuid);
    return {asked.uuid};
}
}

void letters(Feature& f) {
    practice().grown.push_back(writeAt);
    f.practice<MailList>(listed);
    f.practice<OpenMail>(opened);
    f.practice<ClaimMail>([](auto& asked, Role& role) { return take(role, asked.uuid); });
    f.practice<ClaimAllMail>(takeAll);
    f.practice<DeleteMail>(deleted);
    f.practice<DeleteReadMail>([](auto&, Role& role) { std::erase_if(role.get<Letters>().all, [](auto& letter) { return letter.status == claimed; }); });
    f.practice<ClaimAndDeleteMail>([](auto& asked, Role& role) {
        role.tell<ClaimMail>(take(role, asked.uuid));
        remove(role, asked.uuid);
    });
}
