// The mailbox: what has come, what lies in it, and what one takes.
#include "social/mail.hpp"

#include "common/gate.hpp"
#include "common/reward.hpp"
#include "common/unasked.hpp"
#include "core/audio.hpp"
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

constexpr double together = 10;                         // letters that come within so many seconds are one piece of news

struct Mailbox {
    std::vector<Row> letters;                        // unread ones first, claimed ones last
    OpenMail::Reply read;                               // the letter that was opened last
    double told = -together;                            // when something new was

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

// What lies in the letter that is open: things, then money, which has numbers below 0.
std::vector<Thing> attachments() {
    std::vector<Thing> all = box().read.things;
    std::erase_if(all, [](auto& thing) { return thing.item < 0; });
    for (int i = 0; i32 amount : box().read.money.amounts)
        if (--i; amount > 0) all.push_back({i, amount});
    return all;
}
Text sayThing(const Thing& thing) {
    return thing.item < 0 ? Money(MailMoney::kinds.at(size_t(-thing.item - 1)), thing.count) : Text{"{0}{1}个", "{1} {0}{s}"}(items[thing.item].name, thing.count);
}

// What the player hears

void OnReqHomeMailInfo(const MailList::Reply& told) {
    box().letters = told.letters;
    std::ranges::stable_sort(box().letters, {}, &Row::status);
    auto count = box().count(MailList::unread);
    if (!count || screens().isOpen("Mail")) return;
    PlayAudio("Sound/Game/xinyoujian");
    Mention(Text{"未读邮件{0}", "{0} unread mail{s}"}(count), Urgency::atEntry);
}

void OnReceiveMsg(const SomethingNew::Reply& told) {
    if (told.kind != SomethingNew::letter) return;
    if (screens().isOpen("Mail")) askAgain();
    if (gameTime() < std::exchange(box().told, gameTime()) + together) return;
    PlayAudio("Sound/Game/xinyoujian");
    Mention({"收到新邮件", "New mail"});
}

// What was taken is in the purse and the bag at once, whatever screen is open.
Report take(const std::array<i64, 4>& has, const Rows<HomeBagInfoItem>& stacks) {
    Report all;
    for (size_t i = 0; i < has.size(); ++i) {
        Currency currency = MailMoney::kinds[i];
        all.money(currency, has[i] - Balance(currency));
        SetBalance(currency, has[i]);
    }
    for (auto& stack : stacks) {
        i64 before = home<Bag>().GetBagItemNum(stack.ItemID);
        home<Bag>().SetBagItemNum({stack});
        all.thing(stack.ItemID, home<Bag>().GetBagItemNum(stack.ItemID) - before);
    }
    return all;
}

void OnGetRewardHomeMail(const ClaimMail::Reply& now) {
    std::array<i64, 4> has;
    std::ranges::copy(now.has.amounts, has.begin());
    take(has, now.stacks).done({"成功领取邮件奖励", "Rewards claimed successfully"}).tell();
    if (auto* letter = box().find(now.uuid)) letter->status = MailList::claimed;
    if (box().read.uuid == now.uuid) box().read.status = MailList::claimed;
}

void OnGetRewardHomeMail_PLUS(const ClaimAllMail::Reply& got) {
    if (!got.letters) return Report().done({"你没有可领取邮件", "There is nothing to claim"}).tell();
    std::array<i64, 4> has;
    for (size_t i = 0; i < has.size(); ++i) has[i] = Balance(MailMoney::kinds[i]) + got.gained.amounts[i];
    take(has, got.stacks).line(Text{"成功领取了{0}封邮件", "Claimed what was in {0} letter{s}"}(got.letters)).tell();
    askAgain();
}

// What the player does

Routine read(Row letter) {
    auto opened = co_await net().ask<OpenMail>({letter.uuid});
    box().read = opened;
    if (auto* row = box().find(opened.uuid)) row->status = std::max<i32>(MailList::unclaimed, opened.status);
}

void removed(const std::string& uuid) {
    std::erase_if(box().letters, [&](auto& letter) { return letter.uuid == uuid; });
    Report().done({"删除邮件成功", "Mail deleted"}).tell();
}
Routine claimAndDelete(Row letter) {
    OneReport all;
    co_await net().ask<ClaimAndDeleteMail>({letter.uuid});
    removed(letter.uuid);
}
Routine remove(Row letter) {
    co_await UseItemPasswordSure({"你确定要删除当前邮件吗？", "Delete this mail?"});
    removed((co_await net().ask<DeleteMail>({letter.uuid})).uuid);
}

Routine claimAll() { co_await net().ask<ClaimAllMail>(); }
Routine claimWhatIsThere(OneReport) {
    co_await net().ask<MailList>();                     // some have come since the last time
    if (box().count(MailList::unread) + box().count(MailList::unclaimed)) co_await claimAll();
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
        auto letter = elements.List({"邮件", "Mail"}, []() -> auto& { return box().letters; }, &Row::uuid, [](auto& row) { return say(row); });
        letter.Before(read);
        letter.Plain([] { return ParseServerString(box().read.words); });
        letter.Plain([] { return Text{"发送于{0}", "Sent on {0}"}(SaidTime(box().read.sent)); });
        letter.List({"附件列表", "What Is in It"}, attachments, &Thing::item, sayThing, [](auto& thing) { PlayTextSound(sayThing(thing)); });
        auto holdsSomething = [] { return box().read.status != MailList::claimed; };
        letter.Button({"领取附件并删除邮件", "Claim it and delete the mail"}, claimAndDelete).Enabled(holdsSomething);
        letter.Button({"领取附件", "Claim it"}, [this, &list = *letter.operator->()](Row read) { return claim(read, list); }).Enabled(holdsSomething);
        letter.Button({"删除邮件", "Delete mail"}, remove);

        elements.Plain([] {
            auto& all = box();
            return Text{"未读{0}，未领取{1}，已读{2}", "{0} unread, {1} to claim, {2} opened"}(all.count(MailList::unread), all.count(MailList::unclaimed), all.count(MailList::claimed));
        });
        auto isAny = [] { return !box().letters.empty(); };
        elements.Button({"一键领取页面所有邮件附件", "Claim Everything"}, claimAll).Enabled(isAny);
        elements.Button({"删除所有已读邮件", "Delete all opened mail"}, deleteRead).Enabled([] { return box().count(MailList::claimed) > 0; });
    }

private:
    Routine claim(Row letter, ScreenElement& list) {
        co_await net().ask<ClaimMail>({letter.uuid});
        focus.JumpToLayer(list, 0);
    }
};
}

void mail(Feature& f) {
    f.screen<YouJianLayer, MailList>("Mail");
    f.on<MailList>(OnReqHomeMailInfo);
    f.on<ClaimMail>(OnGetRewardHomeMail);
    f.on<ClaimAllMail>(OnGetRewardHomeMail_PLUS);
    f.on<SomethingNew>(OnReceiveMsg);
    f.door("ClaimMail", [] { return claimWhatIsThere({}); });
    f.atEntry<MailList>();
}
