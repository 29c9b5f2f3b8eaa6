// The zither at home: one writes a melody string by string, hears it, and lets everybody hear it.
#include "common/gate.hpp"
#include "core/audio.hpp"
#include "core/speech.hpp"
#include "core/zither.hpp"
#include "economy/purse.hpp"
#include "game/feature.hpp"
#include "home/farm.hpp"
#include "home/homestead.hpp"
#include "home/yard.hpp"
#include "player.hpp"
#include "practice/role.hpp"
#include "social/messages.hpp"
#include "ui/input_sure.hpp"

#include <cmath>

namespace {
constexpr int broadcastCost = 30;                       // immortal stones

struct SetGuzheng {
    static constexpr int id = 2545;
    struct Request { u8 index; std::string score; };
    struct Reply {};
};
struct GetGuzheng {
    static constexpr int id = 2546;
    struct Request { u8 index; };
    struct Reply { u8 index; std::string score; };
};
struct GuzhengBroad {
    static constexpr int id = 2525;
    struct Request { std::string score, words; };
    struct Reply {};
};

struct Sign { char letter; const char* key; Text name; };
const Sign signs[] = {
    {'_', "-", {"减半", "Half as long"}}, {'P', "P", {"十六分之一长", "A sixteenth as long"}}, {'0', "0", {"休止一拍", "Rest of one beat"}}, {'O', "O", {"休止四拍", "Rest of four beats"}},
    {'+', "=", {"下一音升半音", "Next note a semitone higher"}}, {'I', "I", {"与下一音同时响", "Together with the next note"}}};
const std::string notes = "ZXCVBASDFGQWERT123456";

Text noteName(int note) {                               // five to the octave
    static const Text octaves[] = {{"倍低音", "Lowest "}, {"低音", "Low "}, {"中音", "Middle "}, {"高音", "High "}, {"倍高音", "Highest "}};
    static const Text steps[] = {{"宫", "D"}, {"商", "E"}, {"角", "F sharp"}, {"徵", "A"}, {"羽", "B"}};
    return octaves[note / 5] + steps[note % 5];
}

class GuZhengLayer : public GameBase {
public:
    explicit GuZhengLayer(const GetGuzheng::Reply& kept) : index(kept.index), score{.text = kept.score} {
        holdsWork = true;
        elements.Plain([this] {
            return score.text.empty() ? Text{"第一个字符为1到4表示播放速度，点击此焦点可播放，播放时双指左右滑可快退快进",
                                            "The first sign, 1 to 4, is the speed. Press this to play; two fingers left or right go back or on."}
                                      : Text(score.text);
        }, [this] { play(); });
        for (int note = 0; note < int(notes.size()); ++note) add(noteName(note), std::string(1, notes[size_t(note)]), notes[size_t(note)]);
        for (auto& [letter, key, name] : signs) add(name, key, letter);
        elements.Button({"删除", "Delete"}, [this] { erase(); });
        elements.Button({"保存", "Save"}, [this] { return save(); });
        elements.Button({"清空", "Clear"}, [this] { if (!playing) score.text.clear(); });
        elements.Button({"粘贴", "Paste"}, [this] { paste(); });
        elements.Button({"广播", "Broadcast"}, [this] { return broadcast(); });
        keys["Delete"] = [this] { erase(); };
        operations[TwoFingersLeft] = operations[TwoFingersLeftII] = keys[","] = [this] { wind(-10); };
        operations[TwoFingersRight] = operations[TwoFingersRightII] = keys["."] = [this] { wind(+10); };
    }
    void UpdateAlways() override { tune.tick(); }

private:
    const u8 index;
    Score score;                                        // its `at` is where one is while it plays
    bool playing = false;
    Routines tune;

    void add(const Text& name, const std::string& key, char letter) {
        elements.Plain(name, [this, letter] { type(letter); }).Detail(Text{"键盘上是{0}", "On the keyboard it is {0}"}(key));
        keys[key] = [this, letter] { type(letter); };
    }
    void type(char letter) {
        if (playing) return;
        score.text += letter;
        if (notes.find(letter) == notes.npos) return;
        int raised = 0;
        for (size_t before = score.text.size() - 1; raised < 2 && before > 0 && score.text[before - 1] == '+'; --before) ++raised;
        PlayAudio("Sound/GuZheng/" + std::to_string(notes.find(letter)), {.pitch = float(std::pow(1.059463, raised))});
    }
    void erase() {
        if (playing) return;
        PlayAudio(score.text.empty() ? "Sound/System/edge" : "Sound/System/back");
        if (!score.text.empty()) score.text.pop_back();
    }
    void paste() {
        if (playing) return;
        for (char letter : platform().clipboard())
            if (notes.find(letter) != notes.npos || std::ranges::count(signs, letter, &Sign::letter)) score.text += letter;
    }

    void wind(int by) {                                 // from the note that is heard
        if (playing) score.at = size_t(std::clamp(int(score.at) - 1 + by, 0, std::max(0, int(score.text.size()) - 1)) + 1);
    }
    void play() {
        if (std::exchange(playing, !playing)) return tune.clear();
        score = {.text = score.text};
        tune.start(sound());
    }
    Routine sound() {
        co_await PlayGuzheng(score);
        playing = false;
    }

    Routine save() {
        std::string kept = score.text;
        co_await net().ask<SetGuzheng>({index, kept});
        home<Yard>().scores[index == 2] = kept;
        Msg({"设置成功", "The tune is kept"});
    }
    Routine broadcast() {
        co_await UseItemPasswordSure({"发送到广播频道可使所有在线玩家听到当前古筝弹奏内容，同时可以自定义50字以内的祝福文字，广播需要30仙石，你确定要继续吗？",
            "Let all who are online hear your tune, with a wish of up to 50 characters, for 30 Immortal Stones?"});
        std::string words = co_await CreateInputSure(
            {{"请输入一段50字以内的祝福文字：", "Write your wish, up to 50 characters:"}, {"祝福文字", "Blessing Text"}, {.limit = 50}});
        net().ask<GuzhengBroad>({score.text, words}, [paid = Paying(Currency::immortalStones, broadcastCost)](auto&) { paid(); }, Wait::quiet);
    }
};

RoutineFor<std::unique_ptr<GuZhengLayer>> zitherScreen(int index) {
    auto kept = co_await net().ask<GetGuzheng>({u8(std::clamp(index, 1, 2))});
    co_return std::make_unique<GuZhengLayer>(kept);
}
Routine touchZither(int index) {
    if (!home<Farm>().IsMyField()) co_return;
    co_await UseItemPasswordSure();
    open("GuZheng", index);
}

void broadcast(const GuzhengBroad::Request& asked, Role& role) {
    Pay(role, Currency::immortalStones, broadcastCost);
    TellStones(role);
    for (auto& visit : practice().visits)
        if (visit.role) visit.tell<BroadcastMessages>({{{asked.words + "@BGM = :" + asked.score, i32(role.id), role.name, u16(role.kind), 0}}});
}
}

void zitherScreens(Feature& f) {
    f.screen("GuZheng", zitherScreen);
    f.door("TalkNpc109", [] { return touchZither(1); });
    f.door("TalkNpc110", [] { return touchZither(2); });
    f.practice<GetGuzheng>([](auto& asked, Role& role) { return GetGuzheng::Reply{asked.index, WhereItLives(role).scores[asked.index == 2]}; });
    f.practice<SetGuzheng>([](auto& asked, Role& role) {
        if (asked.score.size() > 2000) throw Refusal{{"曲子太长了", "The melody is too long"}};
        WhereItLives(role).scores[asked.index == 2] = asked.score;
        return SetGuzheng::Reply{};
    });
    f.practice<GuzhengBroad>(broadcast);
}
