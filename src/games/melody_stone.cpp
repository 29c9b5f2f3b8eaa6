// The stone in Yuehua Forest keeps a melody, and sings it as long as somebody is there. Everybody may add a note.
#include "games/melody_stone.hpp"

#include "common/gain.hpp"
#include "common/gate.hpp"
#include "common/hours.hpp"
#include "core/audio.hpp"
#include "core/chance.hpp"
#include "core/date.hpp"
#include "core/speech.hpp"
#include "data/tables.hpp"
#include "economy/purse.hpp"
#include "game/feature.hpp"
#include "games/game_won.hpp"
#include "items/bag.hpp"
#include "player.hpp"
#include "practice/fellows.hpp"
#include "ui/dialogs.hpp"
#include "world/sparring.hpp"
#include "world/talks.hpp"
#include "world/world.hpp"

namespace {
constexpr int forest = 2, itself = singingStone;
constexpr u8 lastNote = 99, allNotes = 100, nothing = 101;              // what is removed; nothing: one only wants to hear
constexpr int fragments = 13390, fragmentsNeeded = 5, stones = 750, stonesForAll = 200, most = 500;
const Text noteNames[] = {{"空", "Blank"}, {"宫", "Gong"}, {"商", "Shang"}, {"角", "Jue"}, {"徵", "Zhi"}, {"羽", "Yu"}};

struct ChangeMelody {                                   // gives all of it, also when somebody else has changed it
    static constexpr int id = 3552;
    struct Request { u8 note; };
    struct Reply { std::string notes; };
};
struct MelodyLog {
    static constexpr int id = 3553;
    struct Request { static constexpr Keys<0> keys{}; };
    struct Reply { Run<std::string, u8> lines; };       // "who|note|when"
};

// What one hears

struct Melody {
    std::string notes;                                  // "105": a figure each, 0 is a rest
    int changes = 0;
};

Routine sing(int change) {                              // from the first note on, until the melody is another one
    auto isIt = [change] { return home<Melody>().changes == change; };
    while (isIt() && !home<Melody>().notes.empty()) {
        for (char note : std::string(home<Melody>().notes)) {
            auto* stone = world().map.find(itself);
            if (stone && note >= '1' && note <= '5') PlayAudio(std::string("Sound/Flute/") + note, {.at = stone->area.at});
            co_await wait(0.5);
            if (!isIt()) co_return;
        }
        co_await wait(5);
    }
}

void told(const ChangeMelody::Reply& melody) {
    home<Melody>().notes = melody.notes;
    int change = ++home<Melody>().changes;
    if (World::exists() && world().map.id == forest) world().routines.start(sing(change));
}

// What one can do with it

Text spaced(const std::string& notes) {                 // else they are read as one number
    std::string all;
    for (char note : notes) all += (all.empty() ? "" : " ") + std::string(1, note);
    return all;
}

Routine add() {
    std::vector<Option> notes;
    for (int note = 0; note < 6; ++note) notes.push_back({noteNames[note] + Text("({0})")(note)});
    int note = co_await CreateDialog({{"请选择要添加的音符", "Which note will you add?"}, notes});
    auto& purse = home<Purse>();
    co_await UseItemPasswordSure(note ? Text{"添加音符{0}需要{1}个{2}和{3}灵石，你拥有{4}个{2}和{5}灵石，你确定要继续吗？",
                                             "Add the note {0} for {1} {2} and {3} Spirit Stones? You have {4} and {5}"}(
                                            noteNames[note], fragmentsNeeded, items[fragments + note].name, stones, home<Bag>().GetBagItemNum(fragments + note), purse.Lingshi)
                                      : Text{"添加音符{0}需要{1}灵石，你拥有{2}灵石，你确定要继续吗？",
                                             "Add the note {0} for {1} Spirit Stones? You have {2}"}(
                                            noteNames[note], stones, purse.Lingshi));
    net().ask<ChangeMelody>({u8(note)}, [note, paid = Paying(Currency::spiritStones, stones)](auto&) {
        paid();
        if (note) AskForBag();
    }, Wait::quiet);
}

Routine removeLast() {
    std::string notes = home<Melody>().notes;
    if (notes.empty()) co_await Refuse({"石头里还没有音符", "There are no notes in the stone yet"});
    size_t last = size_t(notes.back() - '0');
    co_await UseItemPasswordSure(Text{"删除最后一个音符{0}需要{1}灵石，你拥有{2}灵石，你确定要继续吗？",
        "Remove the last note, {0}, for {1} Spirit Stones? You have {2}"}(
        last < std::size(noteNames) ? noteNames[last] : Text(), stones, home<Purse>().Lingshi));
    net().ask<ChangeMelody>({lastNote}, [paid = Paying(Currency::spiritStones, stones)](auto&) { paid(); }, Wait::quiet);
}

Routine removeAll() {
    co_await UseItemPasswordSure(Text{"清空所有音符需要{0}仙石，你拥有{1}仙石，你确定要继续吗？",
        "Clear all notes for {0} Immortal Stones? You have {1}"}(stonesForAll, home<Purse>().Xianshi));
    net().ask<ChangeMelody>({allNotes}, [paid = Paying(Currency::immortalStones, stonesForAll)](auto&) { paid(); }, Wait::quiet);
}

Routine OnDuyin() {
    Text words = Text{"一个可以记录最多{0}个音符的石头，当前记录了以下音符：\n{1}", "A stone that can record up to {0} notes. These are in it now:\n{1}"}(most, spaced(home<Melody>().notes));
    std::vector<Option> options{{{"添加音符", "Add a note"}}, {{"删除音符", "Remove a note"}}, {{"清空音符", "Clear all notes"}}, {{"查看记录", "View records"}}};
    if (IsPracticeWorld()) options.push_back({Later({"接下一个音", "Sing the next note"}, OpensNext(Hours::melodyStone))});
    switch (co_await CreateDialog({words, options})) {
    case 0: co_return co_await add();
    case 1: co_return co_await removeLast();
    case 2: co_return co_await removeAll();
    case 3: open("MelodyLog"); break;
    default: net().tell<MeetNpc>({sent(home().at), itself, Meets::talks, 1, 0});
    }
}

// Who has changed it

Text deed(int note) {
    if (note == lastNote) return {"删除了一个音符", "removed a note"};
    if (note == allNotes) return {"清空了音符", "cleared all notes"};
    if (note < 0 || note >= int(std::size(noteNames))) return {};
    return Text{"添加了音符{0}({1})", "added note {0} ({1})"}(note ? noteNames[note] : Text{"空", "blank"}, note);
}
Text line(const std::string& sent) {
    auto parts = split(sent, "|");
    if (parts.size() != 3) return sent;
    return Text{"{0}{1}，{2}", "{0} {1}, {2}"}(parts[0], deed(wholeNumber(parts[1]).value_or(0)), parts[2]);
}

class MelodyLogLayer : public GameBase {
public:
    explicit MelodyLogLayer(MelodyLog::Reply log) : log(std::move(log)) {
        elements.entersOnlyList = false;
        elements.List({"渡音石记录", "Melody Stone record"}, [this]() -> auto& { return this->log.lines; }, [](auto& sent) { return sent; }, line);
    }

private:
    MelodyLog::Reply log;
};

// The practice world's stone. Somebody who hums comes by now and then, and leaves a note.

struct StoneMelody {
    struct Change { u32 who; int note; std::chrono::sys_seconds when; };
    std::string notes = "3454321023432120";
    std::vector<Change> changes = {};
    std::chrono::sys_seconds visited = {};
};
constexpr u32 xuWendi = 900026;

void change(StoneMelody& stone, u32 who, int note, std::chrono::sys_seconds when) {
    constexpr size_t remembered = 30;
    if (note == allNotes) stone.notes.clear();
    else if (note == lastNote && !stone.notes.empty()) stone.notes.pop_back();
    else if (note < 6 && stone.notes.size() < most) stone.notes += char('0' + note);
    stone.changes.insert(stone.changes.begin(), {who, note, when});
    if (stone.changes.size() > remembered) stone.changes.pop_back();
}

void letOthersSing(StoneMelody& stone) {
    constexpr auto now_and_then = std::chrono::hours(8);
    constexpr size_t enough = 40;                       // then they listen
    if (RightNow() - stone.visited < now_and_then) return;
    stone.visited = RightNow();
    if (stone.notes.size() < enough) change(stone, xuWendi, 1 + Any(5), RightNow() - std::chrono::minutes(10 + Any(300)));
}

ChangeMelody::Reply sings(const ChangeMelody::Request& asked, Role& role) {
    auto& stone = role.get<StoneMelody>();
    int note = asked.note;
    if (note == nothing) {
        letOthersSing(stone);
        return {stone.notes};
    }
    if (note > 5 && note != lastNote && note != allNotes) throw Refusal{{"没有这个音符", "There is no such note"}};
    if (note < 6 && stone.notes.size() >= most) throw Refusal{{"石头里装不下更多音符了", "The stone is full"}};
    if (note > 5 && stone.notes.empty()) throw Refusal{{"石头里还没有音符", "There are no notes in the stone yet"}};
    bool needsFragments = note >= 1 && note <= 5;
    if (needsFragments && role.get<Bag>().GetBagItemNum(fragments + note) < fragmentsNeeded) throw Refusal{Text{"{0}不足，酒楼傍晚行酒令能赢到", "Not enough {0}{s}. The Restaurant's evening drinks bring them"}(items[fragments + note].name)};
    if (note == allNotes) Pay(role, Currency::immortalStones, stonesForAll), TellStones(role);
    else Pay(role, Currency::spiritStones, stones);
    if (needsFragments) role.get<Bag>().Spend(fragments + note, fragmentsNeeded);
    change(stone, role.id, note, RightNow());
    if (note < 6 && IsStoneSinging()) PayForNote(role);
    return {stone.notes};
}

MelodyLog::Reply remembers(const MelodyLog::Request&, Role& role) {
    MelodyLog::Reply log;
    for (auto& [who, note, when] : role.get<StoneMelody>().changes) {
        auto* fellow = FindFellow(who);
        log.lines.push_back(Text("{0}|{1}|{2}")(fellow ? fellow->name : Text(role.name), note, SaidTime(when)).str());
    }
    return log;
}
}

bool IsStoneSinging() { return IsOpen(Hours::melodyStone); }
void PayForNote(Role& role) {
    constexpr int minutes = 4, evening = 30104;
    if (CountGame(role, Hours::melodyStone, minutes)) GiveReward(role, evening);
}

void melodyStone(Feature& f) {
    f.door("OnMap" + std::to_string(forest), [](auto&) {
        world().routines.start(Spar(forest));
        net().tell<ChangeMelody>({nothing});
    });
    f.door("TalkNpc" + std::to_string(itself), [](auto&) { world().routines.start(OnDuyin()); });
    f.on<ChangeMelody>(told);
    f.screen<MelodyLogLayer, MelodyLog>("MelodyLog");
    f.practice<ChangeMelody>(sings);
    f.practice<MelodyLog>(remembers);
}
