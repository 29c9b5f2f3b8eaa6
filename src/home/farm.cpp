// The farm as the player knows it, and what he hears when something has been done there.
#include "home/farm.hpp"

#include "common/reward.hpp"
#include "core/audio.hpp"
#include "core/conductor.hpp"
#include "core/date.hpp"
#include "core/tell.hpp"
#include "data/tables.hpp"
#include "economy/purse.hpp"
#include "game/feature.hpp"
#include "home/farm_messages.hpp"
#include "items/bag.hpp"
#include "player.hpp"
#include "social/chat.hpp"
#include "social/friends.hpp"

#include <algorithm>

// The model

FarmType FarmTypeOf(int item) { return FarmType(items[item].type); }
std::vector<HomeBagInfoItem> Stored(FarmType type, const Bag& bag) {
    std::vector<HomeBagInfoItem> all;
    std::ranges::copy_if(bag.BagItemList, std::back_inserter(all), [type](auto& stack) { return FarmTypeOf(stack.ItemID) == type; });
    return all;
}

int LandInfoItem::MatureLeftTime() const { return told == growing ? int(std::max(ripens - RightNow(), std::chrono::seconds(0)).count()) : 0; }
int LandInfoItem::Status() const { return told == growing && RightNow() > ripens ? ripe : told; }

LandInfoItem* Farm::FindLandByID(int land) {
    auto found = std::ranges::find(LandInfoList, land, &LandInfoItem::LandID);
    return found == LandInfoList.end() ? nullptr : &*found;
}

bool Farm::IsMyHome() const { return int(FriendHomeId) == home().ShareHome; }
bool Farm::IsMyField() const { return IsMyHome() || !FriendHomeId; }
bool Farm::IsMyFriendHome() const {
    return IsMyHome() || std::ranges::count(home<Friends>().FriendList, FriendHomeId, &FriendItem::roleId);
}

Text TimeLeft(int seconds) {
    if (seconds < 60) return Text{"{0}秒", "{0} second{s}"}(seconds);
    Text minutes = Text{"{0}分", "{0} minute{s}"}(seconds / 60 % 60);
    if (seconds < 3600) return minutes;
    Text hours = Text{"{0}小时", "{0} hour{s}"}(seconds / 3600);
    return seconds / 60 % 60 ? hours + Text{"", " "} + minutes : hours;
}

// What the server tells

namespace {
LandInfoItem known(const Plot& plot) { return {plot.land, plot.status, plot.seed, RightNow() + std::chrono::seconds(plot.matureLeftTime)}; }

void UpdateLand(const Plot& plot, bool isMine = true) { // of one's own farm, or of a friend's: the other one isn't on show
    auto* land = home<Farm>().FindLandByID(plot.land);
    if (land && home<Farm>().IsMyField() == isMine) *land = known(plot);
}

void know(const HomeExp& exp) {
    if (home().HomeLevel && exp.level > home().HomeLevel) Msg(Text{"家园升到{0}级", "Your home has reached level {0}"}(exp.level));
    home().HomeLevel = exp.level;
    home().HomeExp = exp.exp;
    home().HomeLevelUpExp = exp.next;
}
Text gained(const HomeExp& exp) { return exp.got ? Text{"，获得{0}家园经验", ", {0} home experience"}(exp.got) : Text(); }
void tellGained(const HomeExp& exp) { Msg(Text{"获得{0}家园经验", "Got {0} home experience"}(exp.got), {.isGain = true}); }
void left(const Left& stack) { home<Bag>().SetBagItemNum({{stack.uuid, 0, stack.free, stack.limited}}); }
void got(const Rows<Picked>& stacks) {
    std::vector<HomeBagInfoItem> now;
    for (auto& stack : stacks) now.push_back({stack.uuid, stack.item, stack.free, stack.limited});
    home<Bag>().SetBagItemNum(now);
}

// All fields

void OnReqLandInfo(const LandList::Reply& farm) {
    auto& mine = home<Farm>();
    if (!mine.IsMyField()) return;                      // the one on show is somebody else's
    ShowLands(farm.plots);
    mine.TotalLandNum = farm.total, mine.NextNewLandOpenLV = farm.nextLevel, mine.NextNewLandOpenHomeCoin = farm.nextPrice;
    home().HomeLevel = farm.level, home().HomeExp = farm.exp;
}
void OnOpenNewLand(const OpenNewLand::Reply& farm) {
    auto& mine = home<Farm>();
    home<Purse>().HomeCoin = farm.coins;
    if (mine.IsMyField() && !mine.FindLandByID(farm.plot.land)) mine.LandInfoList.push_back(known(farm.plot));
    mine.TotalLandNum = farm.total, mine.NextNewLandOpenLV = farm.nextLevel, mine.NextNewLandOpenHomeCoin = farm.nextPrice;
    Msg({"扩建田园成功", "You have a new field"});
}
void OnLandSyn(const LandSyn::Reply& farm) {
    bool isShown = home<Farm>().IsMyField() ? farm.owner == i32(home().RoleId) || farm.owner == home().ShareHome : farm.owner == i32(home<Farm>().FriendHomeId);
    if (!isShown) return;
    for (auto& plot : farm.plots) UpdateLand({plot.land, plot.status, plot.seed, plot.left}, home<Farm>().IsMyField());
}

void OnAllLandPlant(const AllLandPlant::Reply& sown) {
    std::vector<HomeBagInfoItem> seeds;
    for (auto& cost : sown.costs) seeds.push_back({cost.uuid, cost.item, cost.free, cost.limited});
    home<Bag>().SetBagItemNum(seeds);
    if (sown.plots.empty()) return know(sown.exp), Msg({"没有可以种植的田园", "There is no field to plant"});
    Text all;
    for (auto& plot : sown.plots) {
        UpdateLand(plot);
        all += (all.empty() ? Text() : Text{"，", ", "}) + Text{"{0}在{1}号田园", "{0} in field {1}"}(items[plot.seed].name, i64(plot.land) + 1);
    }
    AddSystemChat(Text{"你种植了", "You planted "} + all);
    know(sown.exp);
    Tell("Voice/Wine/zhongzhichenggong", {"种植成功", "Planted"});
    tellGained(sown.exp);
}
void OnAllLandFeed(const AllLandFeed::Reply& fed) {
    left(fed.potions);
    for (auto& plot : fed.plots) UpdateLand(plot);
    know(fed.exp);
    Msg(Text{"一键施水成功，共对{0}个田园施水", "{0} field{s} watered"}(fed.plots.size()) + gained(fed.exp));
    PlayAudio("Sound/Game/jiaoshui");
}
void OnAllLandWeed(const AllLandWeed::Reply& cleared) {
    for (auto& plot : cleared.plots) UpdateLand(plot);
    know(cleared.exp);
    Msg(Text{"一键铲除成功，共对{0}个田园铲除", "{0} field{s} cleared"}(cleared.plots.size()) + gained(cleared.exp));
}

void OnAllLandPick(const AllLandPick::Reply& picked) {
    for (auto& plot : picked.plots) UpdateLand(plot);
    got(picked.stacks);
    know(picked.exp);
    PlayAudio("Sound/Game/caizhai");
    if (picked.got.empty()) return void(Refuse({"没有可以采摘的", "There's nothing to pick"}));
    std::vector<std::pair<int, i64>> sums;              // each crop once, where it came first
    for (auto& [item, count] : picked.got) {
        auto known = std::ranges::find(sums, item, &std::pair<int, i64>::first);
        if (known == sums.end()) sums.emplace_back(item, count);
        else known->second += count;
    }
    Text all;
    for (auto& [item, count] : sums) all += (all.empty() ? Text() : Text{"，", ", "}) + Text{"{0}{1}个", "{1} {0}{s}"}(items[item].name, count);
    Report().won(Text{"采摘成功，获得{0}，家园经验加{1}", "You picked {0}, {1} home experience"}(all, picked.exp.got)).tell();
}

// One field

void OnLandPlant(const LandPlant::Reply& sown) {
    left(sown.seeds);
    AddSystemChat(Text{"你种植了{1}在{0}号田园", "You planted {1} in field {0}"}(i64(sown.plot.land) + 1, items[sown.plot.seed].name));
    UpdateLand(sown.plot);
    know(sown.exp);
    Tell("Voice/Wine/zhongzhichenggong", {"种植成功", "Planted"});
    tellGained(sown.exp);
}
void OnLandWater(const LandWater::Reply& blessed) {
    know(blessed.exp);
    Msg(Text{"祝福成功", "Blessed"} + gained(blessed.exp));
    PlayAudio("Sound/Game/zhufu");
}
void OnLandFeed(const LandFeed::Reply& fed) {
    left(fed.potions);
    UpdateLand(fed.plot);
    know(fed.exp);
    Msg(Text{"施水成功，缩减成熟时间{0}分钟，获得{1}家园经验", "Watered: ripe {0} minute{s} sooner, {1} home experience"}(
        fed.minutes, fed.exp.got));
    PlayAudio("Sound/Game/jiaoshui");
}
void OnLandPick(const LandPick::Reply& picked, bool isMine) {
    UpdateLand(picked.plot, isMine);
    got(picked.stacks);
    know(picked.exp);
    Text crop = items[picked.crop].name, extra = items[picked.extra].name;
    Text words = picked.extra && picked.extras > 0
        ? Text{"采摘成功，获得{0}{1}个，{2}{3}个，家园经验加{4}", "You picked {1} {0}{s} and {3} {2}{s}, {4} home experience"}(crop, picked.crops, extra, picked.extras, picked.exp.got)
        : Text{"采摘成功，获得{0}{1}个，家园经验加{2}", "You picked {1} {0}{s}, {2} home experience"}(crop, picked.crops, picked.exp.got);
    Msg(words, {.isGain = true});
    AddSystemChat(words);
    PlayAudio("Sound/Game/caizhai");
}
void OnLandWeed(const LandWeed::Reply& cleared) {
    UpdateLand(cleared.plot);
    know(cleared.exp);
    Msg(Text{"铲除成功", "Cleared"} + gained(cleared.exp));
}
}

void ShowLands(const std::vector<Plot>& plots) {
    auto& lands = home<Farm>().LandInfoList;
    lands.clear();
    for (auto& plot : plots) lands.push_back(known(plot));
}

void farm(Feature& f) {
    f.on<LandList>(OnReqLandInfo);
    f.on<OpenNewLand>(OnOpenNewLand);
    f.on<LandSyn>(OnLandSyn);
    f.on<AllLandPlant>(OnAllLandPlant);
    f.on<AllLandWater>([](auto& all) { OnLandWater({all.exp}); });
    f.on<AllLandFeed>(OnAllLandFeed);
    f.on<AllLandPick>(OnAllLandPick);
    f.on<AllLandWeed>(OnAllLandWeed);
    f.on<LandPlant>(OnLandPlant);
    f.on<LandWater>(OnLandWater);
    f.on<LandWaterFriend>([](auto& blessed) { OnLandWater({blessed.exp}); });
    f.on<LandFeed>(OnLandFeed);
    f.on<LandPick>([](auto& picked) { OnLandPick(picked, true); });
    f.on<LandPickFriend>([](auto& picked) { OnLandPick(picked, false); });
    f.on<LandWeed>(OnLandWeed);
    f.on<GetHomeExp>([](auto& gained) { know(gained.exp), tellGained(gained.exp); });
}
