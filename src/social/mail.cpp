// The mailbox: what has come, what lies in it, and what one takes.
#include "social/mail.hpp"

#include "common/gate.hpp"
#include "common/reward.hpp"
#include "common/unasked.hpp"
#include "core/audio.hpp"
#include "core/conductor.hpp"
#include "core/date.hpp"
#include "core/speech.hpp"
#include "data/server_text.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "player.hpp"
#include "social/chat.hpp"
#include "ui/dialogs.hpp"

namespace {
using Row = MailList::Row;
using Thing = OpenMail::Thing;

constexpr size_t places = 9;                            // for what lies in a letter

struct Mailbox {
    std::vector<Row> letters;                        // unread ones first, claimed ones last
    OpenMail::Reply read;                               // the letter that was opened last
    int looks = 0;                                      // that the player has taken at them
    std::optional<Playing> pigeon = {};                 // that has brought the latest

    Row* find(const std::string& uuid) {
        auto found = std::ranges::find(letters, uuid, &Row::uuid);
        return found == letters.end() ? nullptr : &*found;
    }
    auto count(MailList::Status status) const { return std::ranges::count(letters, status, &Row::status); }
};
Mailbox& box() { return home<Mailbox>(); }
void askAgain() { net().ask<MailList>({}, Wait::quiet); }

Text say(const Row& letter) {
    static const Text states[] = {{"未读", "Unread"}, {"未领取", "Unclaimed"}, {"已领取", "Claimed"}};
    return Text("{0}-{1}", "{0}, {1}")(ParseServerString(letter.title), states[std::clamp(letter.status, 0, 2)]);
}

// What lies in the letter that is open: things, then money, which has numbers below 0, and empty places.
std::vector<Thing> attachments() {
    std::vector<Thing> all = box().read.things;
    std::erase_if(all, [](auto& thing) { return thing.item < 0; });
    for (int i = 0; i32 amount : box().read.money.amounts)
        if (--i; amount > 0) all.push_back({i, amount});
    all.resize(places);
    return all;
}
Text sayThing(const Thing& thing) {
    if (!thing.item) return {"空", "Empty"};
    if (thing.item > 0) return Text{"{0}{1}个", "{1} {0}{s}"}(items[thing.item].name, thing.count);
    Currency currency = MailMoney::kinds.at(size_t(-thing.item - 1));
    return {NameOf(currency).zh + std::to_string(thing.count), Money(currency, thing.count).en};
}

// What the player hears

void land() {                                           // one for all that come together
    if (auto& pigeon = box().pigeon; !pigeon || pigeon->over()) pigeon = PlayAudio("Sound/Game/xinyoujian");
}

void OnReqHomeMailInfo(const MailList::Reply& told) {
    bool hasCome = std::ranges::any_of(told.letters, [](auto& letter) { return letter.status == MailList::unread && !box().find(letter.uuid); });
    box().letters = told.letters;
    std::ranges::stable_sort(box().letters, {}, &Row::status);
    if (!hasCome || screens().isOpen("Mail")) return;
    land();
    MentionAtEntry([] {
        auto count = box().count(MailList::unread);
        return count ? Text{"未读邮件{0}", "{0} unread mail{s}"}(count) : Text();
    });
}

void OnReceiveMsg(const SomethingNew::Reply& told) {
    if (told.kind != SomethingNew::letter) return;
    if (screens().isOpen("Mail")) askAgain();
    land();
    Mention({"收到新邮件", "New mail"}, {}, [looks = box().looks] { return box().looks == looks; });          // else he knows
}

// What was taken is in the purse and the bag at once, whatever screen is open; what it was stands in the chat.
Text take(const std::array<i64, 4>& has, const Rows<HomeBagInfoItem>& stacks) {
    Text all;
    auto add = [&](const Text& what, i64 count) {
        if (count > 0) all += (all.empty() ? Text{"你通过邮件获得了", "By mail you got "} : Text{"，", ", "}) + what;
    };
    for (size_t i = 0; i < has.size(); ++i) {
        Currency currency = MailMoney::kinds[i];
        i64 gained = has[i] - Balance(currency);
        add(Money(currency, gained), gained);
        SetBalance(currency, has[i]);
    }
    for (auto& stack : stacks) {
        i64 before = home<Bag>().GetBagItemNum(stack.ItemID);
        home<Bag>().SetBagItemNum({stack});
        i64 gained = home<Bag>().GetBagItemNum(stack.ItemID) - before;
        add(Text{"{0}个{1}", "{0} {1}{s}"}(gained, items[stack.ItemID].name), gained);
    }
    if (!all.empty()) AddSystemChat(all);
    return all;
}

void OnGetRewardHomeMail(const ClaimMail::Reply& now) {
    std::array<i64, 4> has;
    std::ranges::copy(now.has.amounts, has.begin());
    take(has, now.stacks);
    if (box().read.uuid == now.uuid) box().read.status = MailList::claimed;
    auto* letter = box().find(now.uuid);
    if (!letter) return;                                // deleted with it
    letter->status = MailList::claimed;
    Report().done({"成功领取邮件奖励", "Rewards claimed successfully"}).tell();
}

void OnGetRewardHomeMail_PLUS(const ClaimAllMail::Reply& got) {
    if (!got.letters) return void(Refuse({"你没有可领取邮件", "There is nothing to claim"}));
    std::array<i64, 4> has;
    for (size_t i = 0; i < has.size(); ++i) has[i] = Balance(MailMoney::kinds[i]) + got.gained.amounts[i];
    Text all = take(has, got.stacks);
    Msg(Text{"成功领取了{0}封邮件", "Claimed what was in {0} letter{s}"}(got.letters) + (all.empty() ? all : Text{"，", ". "} + all), {.isGain = true});
    askAgain();
}

// What the player does

Routine read(Row letter) {
    if (box().read.uuid == letter.uuid && box().read.status == letter.status) co_return;
    box().read = co_await net().ask<OpenMail>({letter.uuid}, [](auto& opened) {
        if (auto* row = box().find(opened.uuid)) row->status = std::max<i32>(MailList::unclaimed, opened.status);          // to the server it is read, whoever still waits
        return opened;
    });
}

void removed(const std::string& uuid, const Text& success) {
    std::erase_if(box().letters, [&](auto& letter) { return letter.uuid == uuid; });
    Report().done(success).tell();
}
Routine claim(Row letter) { co_await net().ask<ClaimMail>({letter.uuid}); }
Routine claimAndDelete(Row letter) {
    OneReport all;
    co_await net().ask<ClaimAndDeleteMail>({letter.uuid});
    removed(letter.uuid, {"成功领取邮件奖励，删除邮件成功", "Rewards claimed, mail deleted"});
}
Routine remove(Row letter) {
    co_await UseItemPasswordSure({"你确定要删除当前邮件吗？", "Delete this mail?"});
    removed((co_await net().ask<DeleteMail>({letter.uuid})).uuid, {"删除邮件成功", "Mail deleted"});
}

Routine claimAll() {
    co_await CreateMakeSure({"你确定一键领取邮件奖励吗？", "Claim everything that is in your mail?"});
    co_await net().ask<ClaimAllMail>();
}
Routine deleteRead() {
    co_await UseItemPasswordSure({"你确定要删除所有已读邮件吗？", "Delete all mail that you have opened?"});
    co_await net().ask<DeleteReadMail>();
    Msg({"删除全部邮件成功", "All deleted"});
    askAgain();
}

class YouJianLayer : public GameBase {
public:
    explicit YouJianLayer(const MailList::Reply&) {
        finishSound = "Sound/UI/Mail";
        box().read = {};
        ++box().looks;
        auto letter = elements.List({"邮件", "Mail"}, []() -> auto& { return box().letters; }, &Row::uuid, [](auto& row) { return say(row); });
        letter.Before(read);
        letter.Plain([] { return ParseServerString(box().read.words); }).When([] { return !box().read.words.empty(); });
        letter.Plain([] { return Text{"发送于{0}", "Sent on {0}"}(SaidTime(box().read.sent)); });
        letter.List({"附件列表", "What Is in It"}, attachments, &Thing::item, sayThing, [](auto& thing) { PlayTextSound(sayThing(thing)); });
        auto holdsSomething = [] { return box().read.status != MailList::claimed; };
        letter.Button({"领取附件并删除邮件", "Claim it and delete the mail"}, claimAndDelete).Enabled(holdsSomething);
        letter.Button({"领取附件", "Claim it"}, claim).Enabled(holdsSomething);
        letter.Button({"删除邮件", "Delete mail"}, remove);

        elements.Plain([] {
            auto& all = box();
            return Text{"未读{0}，未领取{1}，已读{2}", "{0} unread, {1} to claim, {2} opened"}(all.count(MailList::unread), all.count(MailList::unclaimed), all.count(MailList::claimed));
        });
        auto isAny = [] { return !box().letters.empty(); };
        elements.Button({"一键领取页面所有邮件附件", "Claim Everything"}, claimAll).Enabled(isAny);
        elements.Button({"删除所有已读邮件", "Delete all opened mail"}, deleteRead).Enabled(isAny);
    }
};
}

void mail(Feature& f) {
    f.screen<YouJianLayer, MailList>("Mail");
    f.on<MailList>(OnReqHomeMailInfo);
    f.on<ClaimMail>(OnGetRewardHomeMail);
    f.on<ClaimAllMail>(OnGetRewardHomeMail_PLUS);
    f.on<SomethingNew>(OnReceiveMsg);
    f.atEntry<MailList>();
}
