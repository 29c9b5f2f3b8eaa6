// Battles that were fought: read again round by round, played again at home, kept and shared.
#include "battle/battle.hpp"
#include "battle/battles.hpp"
#include "battle/record_file.hpp"
#include "battle/shares.hpp"
#include "common/gate.hpp"
#include "core/audio.hpp"
#include "core/date.hpp"
#include "core/speech.hpp"
#include "core/spoken.hpp"
#include "data/server_text.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "platform/log.hpp"
#include "player.hpp"
#include "ui/input_sure.hpp"
#include "world/team.hpp"

#include <algorithm>

namespace {
using Record = std::shared_ptr<BattleRemItem>;

// The log as it is read aloud, a line each
std::vector<std::string> linesOf(const BattleRemItem& battle) {
    auto lines = split(WithoutColours(battle.content), "\n");
    std::erase(lines, "");
    return lines;
}
std::string plain(const BattleRemItem& battle) {
    std::string all;
    for (auto& line : linesOf(battle)) (all += all.empty() ? "" : "\n") += line;
    return all;
}

bool CanReplay() {
    if (game().isInBattle) Msg(Phrase::notInBattle);
    else if (home().CurMapId != MapId::aHome) Msg({"只能在家园内进行战斗回放", "Battles can only be watched again at home"});
    else if (auto& team = home<Team>(); !team.TeamMemberList.empty() && team.TeamCaptainId() != home().RoleId) Msg(Phrase::isntCaptain);
    else return true;
    return false;
}

class BattleRemLayer : public GameBase {
public:
    BattleRemLayer() : saved(SavedBattles()) {
        auto& recent = home<Battles>().battleRemList;
        std::erase_if(recent, [this](auto& battle) { return !battle->file.empty() && std::ranges::count(saved, battle->file, [](auto& each) { return each->file; }); });
        auto name = [](const Record& battle) { return battle->title + (battle->file.empty() ? Text() : Text{"(已保存)", "(Saved)"}); };
        list = &elements.List({"本地战斗记录", "Local battle records"}, [this] { return all(); }, [](const Record& battle) { return i64(battle.get()); }, name,
                              [this](const Record& battle) { read(battle); });
        elements.Plain({"全服战斗记录", "Server battle records"}, [] { open("BattleShareRem"); });
        content = &elements.List("", [this]() -> auto& { return rows; }, &Row::number, &Row::words, [this](const Row& row) { act(row); }).Hidden();
        for (auto [operation, by] : {std::pair{TwoFingersLeft, -1}, {TwoFingersRight, 1}})
            operations[operation] = [this, operation = operation, by = by] { &focus.Level() == content ? turn(by) : usual(operation); };
    }

private:
    struct Row { int number; Text words; };             // of what is open: first what can be done with it, then what happened
    struct Deed { Text name; Routine (BattleRemLayer::*act)(Record); };
    static const std::vector<Deed>& deeds() {
        static const std::vector<Deed> all = {
            {{"战斗回放", "Battle replay"}, &BattleRemLayer::OnReplay}, {{"分享", "Share"}, &BattleRemLayer::OnShare}, {{"上传", "Upload"}, &BattleRemLayer::OnUpload},
            {{"复制", "Copy"}, &BattleRemLayer::OnCopy}, {{"保存", "Save"}, &BattleRemLayer::OnSave}, {{"删除", "Delete"}, &BattleRemLayer::OnDelete}};
        return all;
    }
    std::vector<Record> saved;
    ScreenElement *list, *content;
    Record battle;                                      // the open one
    std::vector<Row> rows;

    std::vector<Record> all() const {
        auto& recent = home<Battles>().battleRemList;
        std::vector<Record> all(recent.begin(), recent.end());
        all.insert(all.end(), saved.begin(), saved.end());
        return all;
    }

    void read(const Record& chosen) {
        battle = chosen;
        rows.clear();
        auto add = [this](const Text& words) { rows.push_back({int(rows.size()), words}); };
        for (auto& deed : deeds()) add(deed.name);
        for (auto& line : linesOf(*battle)) add(line);
        focus.JumpToLayer(*content, 0, false);
        PlayTextSound(plain(*battle));
    }
    void act(const Row& row) {
        if (size_t(row.number) < deeds().size()) run((this->*deeds()[size_t(row.number)].act)(battle));
        else focus.ExecuteCurAction();
    }

    // From round to round; before the first one stands what can be done.
    void turn(int by) {
        PlayAudio("Sound/System/switch");
        int now = content->focusedRow(), to = by > 0 ? int(rows.size()) - 1 : 0, round = 1;
        for (auto& [number, words] : rows) {
            if (words.str().find(Text{"第{0}回合", "Round {0}"}(round).str()) == std::string::npos) continue;
            ++round;
            if (by < 0 ? number < now : number > now) to = number;
            if (number > now) break;
        }
        focus.JumpToLayer(*content, to);
    }

    Routine OnReplay(Record battle) {
        if (game().isInBattle || !CanReplay()) co_return;
        LoadBattle(battle->pack, Replay::record);
        close();
    }
    Routine OnShare(Record battle) {
        int gang = 1 - co_await CreateMakeSelect({"请选择分享到哪个聊天频道", "Which channel will you share it on?"}, {{{"帮派", "Gang"}}, {{"世界", "World"}}});
        if (gang && home().GangName.empty()) co_return Msg(Phrase::hasNoGang);
        ShareBattle(gang ? ShareChannel::gang : ShareChannel::world, battle->pack);
    }
    Routine OnUpload(Record battle) {
        co_await UseItemPasswordSure(Text{
            "上传战斗录像后，录像将保存15天，期间本服所有玩家都可以在全服记录界面查看。上传需要50仙石，你确定要上传吗？",
            "Upload the battle for 50 Immortal Stones? Everybody on this server can watch it for 15 days"});
        ShareBattle(ShareChannel::everybody, battle->pack);
    }
    Routine OnCopy(Record battle) {
        if (CopyToClipboard(plain(*battle))) Msg({"战斗记录已复制到剪贴板", "The battle record has been copied to the clipboard"});
        co_return;
    }
    Routine OnSave(Record battle) {
        std::string title = co_await CreateInputSure({{"请输入标题", "Enter the title"}, {"标题", "Title"}, {.limit = 100}});
        try {
            SaveBattle(*battle, title);
        } catch (const std::exception& error) {
            LogError(error.what());
            co_return Msg({"保存失败", "It couldn't be saved"});
        }
        Msg({"战斗记录已保存到本地", "The battle is saved here"});
    }
    Routine OnDelete(Record battle) {
        co_await CreateMakeSure({"确定要删除吗？", "Delete it?"});
        std::error_code failed;
        if (!battle->file.empty()) std::filesystem::remove(battle->file, failed);
        if (failed) co_return Msg({"删除失败", "It couldn't be deleted"});
        std::erase(home<Battles>().battleRemList, battle);
        std::erase(saved, battle);
        all().empty() ? focus.JumpToLayer(elements, 0) : focus.JumpToLayer(*list);
        Msg({"删除成功", "Deleted"});
    }
};

// What others have shared

class BattleShareRemLayer : public GameBase {
public:
    explicit BattleShareRemLayer(const SharedBattles::Reply& sent) : battles(sent.battles) {
        auto key = [](auto& battle) { return std::to_string(battle.time) + battle.name; };
        auto say = [](auto& battle) {
            auto time = wire_detail::fromTicks(battle.time);
            return Text{"{0}，{1}{2}秒", "{0}, {1} and {2} second{s}"}(battle.name, SaidTime(time), std::stoi(dated(time, "%S")));
        };
        elements.List({"全服战斗记录", "Server battle records"}, [this]() -> auto& { return battles; }, key, say, [](SharedBattles::Battle battle) -> Routine {
            if (CanReplay()) Show(co_await net().ask<SharedBattle>({battle.player, battle.time}));
        });
    }
    static void Show(const Bytes& record) {
        if (Late::is || !CanReplay()) return;           // whoever has gone on isn't called back
        auto battle = unpackedBattle({reinterpret_cast<const char*>(record.data()), record.size()});
        if (battle.start.roleList.empty()) return Msg({"这场战斗无法播放", "This battle can't be played"});
        LoadBattle(battle, Replay::record);
        for (auto* name : {"BattleRem", "BattleShareRem"})
            if (auto* screen = screens().find(name)) screen->close();
    }
    static void Show(const SharedBattle::Reply& sent) { Show(sent.record); }

private:
    Run<SharedBattles::Battle, u8> battles;
};

RoutineFor<std::unique_ptr<GameBase>> sharedBattles() {
    auto sent = co_await net().ask<SharedBattles>();
    if (sent.battles.empty()) co_await Refuse({"暂无战斗记录", "No battle has been kept yet"});
    co_return std::make_unique<BattleShareRemLayer>(sent);
}

Routine ViewShareBattle(u32 battle) {                   // of a line in the chat
    if (CanReplay()) BattleShareRemLayer::Show((co_await net().ask<ChatBattle>({battle})).record);
}
}

void battleRecords(Feature& f) {
    f.screen<BattleRemLayer>("BattleRem");
    f.screen("BattleShareRem", sharedBattles);
    f.door("ViewShareBattle", ViewShareBattle);
}
