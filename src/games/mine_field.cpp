// Forty-nine cells on Jinghong Ridge: one walks through them by ear, opens them, and hears how many demons lie around.
#include "games/mine_field.hpp"

#include "common/gain.hpp"
#include "common/hours.hpp"
#include "core/audio.hpp"
#include "core/chance.hpp"
#include "core/music.hpp"
#include "core/speech.hpp"
#include "game/feature.hpp"
#include "games/game_won.hpp"
#include "games/offers.hpp"
#include "ui/dialogs.hpp"
#include "world/talks.hpp"
#include "world/world.hpp"

#include <algorithm>

Formation::Formation() {
    std::vector<int> free;
    for (int cell = 0; cell < cells; ++cell) free.push_back(cell);
    auto draw = [&](int& where) {
        auto drawn = free.begin() + Any(int(free.size()));
        where = *drawn;
        free.erase(drawn);
    };
    std::ranges::for_each(essences, draw);
    std::ranges::for_each(demons, draw);
}

int Formation::DemonsAround(int cell) const {
    return int(std::ranges::count_if(demons, [cell](int demon) {
        int columns = std::abs(demon % side - cell % side), rows = std::abs(demon / side - cell / side);
        return demon != cell && columns <= 1 && rows <= 1;
    }));
}
int Formation::essenceIn(int cell) const {
    auto found = std::ranges::find(essences, cell);
    return found == essences.end() ? -1 : int(found - essences.begin());
}
bool Formation::hasDemon(int cell) const { return std::ranges::count(demons, cell); }
bool Formation::isWon() const {
    return std::ranges::all_of(essences, [this](int cell) { return isOpen[size_t(cell)]; });
}

namespace {
constexpr int firstCell = 5000;                         // its number among the people of the map
constexpr Place corner{348, 348};                       // its middle; columns go on to the east, rows to the north
constexpr float apart = 7, wide = 3;
const Text essences[] = {{"金之精元", "Essence of Metal"}, {"木之精元", "Essence of Wood"}, {"水之精元", "Essence of Water"}, {"火之精元", "Essence of Fire"}, {"土之精元", "Essence of Earth"}};

struct EssencesFound {
    static constexpr int id = 2034;
    struct Request { static constexpr Keys<0> keys{}; };
    enum State : u8 { nothingNow, rewarded, nothingToday };
    struct Reply { State state; };
};

void playMusic(const std::string& name) {
    for (auto& region : world().map.file.regions)
        if (region.key == "seals") region.music = name;
    PlayBgMusic(name);
}

Routine thank() {
    auto [state] = co_await net().ask<EssencesFound>();
    co_await CreateDialog({
        state == EssencesFound::rewarded ? Text{"谢谢你帮我找到了全部五行精元，小小意思，不成敬意！", "You found all five essences! A small thing, to thank you."}
        : state == EssencesFound::nothingNow ? Text{"谢谢你帮我找到了全部五行精元，但我一时没有什么拿得出手的东西送你，那就下次，下次吧！", "You found all five essences! I have nothing to give you just now. Next time, next time!"}
        : Text{"谢谢你帮我找到了全部五行精元，可是今天我已经没有什么拿得出手的东西以示谢意了，那就明天，明天吧！", "You found all five essences! But I have nothing left to give today. Tomorrow, tomorrow!"}});
}

void end(const char* sound) {
    world().remove([](auto& npc) { return npc.id >= firstCell && npc.id < firstCell + Formation::cells; });
    PlayAudio(sound);
    playMusic("m8");
}

Text said(const Formation& field, int cell) {
    int essence = field.essenceIn(cell);
    return Text("{0}")(field.DemonsAround(cell)) + (essence < 0 ? Text() : Text{"", ", "} + essences[essence]);
}

void opens(Formation& field, int cell) {
    if (field.hasDemon(cell)) {
        end("Sound/Battle/defeat");
        return Msg({"很不幸，你放出了邪魔，游戏结束", "Oh no, a demon is loose. It is over"});
    }
    if (std::exchange(field.isOpen[size_t(cell)], true)) return PlayTextSound(said(field, cell));
    PlayTextSound(Text("{0}")(field.DemonsAround(cell)));
    if (int essence = field.essenceIn(cell); essence >= 0) Msg(Text{"已发现{0}", "Discovered {0}"}(essences[essence]));
    if (!field.isWon()) return;
    end("Sound/Battle/win");
    world().routines.start(thank());
}

void InitGame() {
    auto field = std::make_shared<Formation>();
    for (int cell = 0; cell < Formation::cells; ++cell) {
        int column = cell % Formation::side, row = cell / Formation::side;
        Npc npc{firstCell + cell, Text{"第{0}列第{1}排", "Column {0}, row {1}"}(column + 1, row + 1), {{corner.x + apart * float(column), corner.z + apart * float(row)}, wide}};
        npc.meets = [field, cell](Meets what) {
            if (what == Meets::talks) return opens(*field, cell);
            if (what != Meets::comes) return;
            if (field->isOpen[size_t(cell)]) PlayTextSound(said(*field, cell));
            else PlayAudio("Sound/Surround/zhenfa");
        };
        world().map.put(std::move(npc));
    }
    playMusic("m8_1");
}

Routine OnBomNpc() {
    co_await OfferGame({"你可以帮我寻找五行精元吗？", "Will you help me find the essences of the five elements?"}, {"开始游戏", "Start game"},
        {"金、木、水、火、土这五个精元就藏在这七七四十九阵之中，可这阵中还藏着7个邪魔，你可千万不要将它们放出来了！你每开启一个阵，都会将此阵附近的邪魔数量显现出来，一定要谨慎开启！",
            "Metal, wood, water, fire and earth: five essences lie hidden in these forty-nine cells. So do 7 demons, and they must not get out! Each cell that you open tells how many demons are near it."});
    InitGame();
    co_await CreateDialog({{"好了！游戏开始！你快去帮我寻找五行精元吧！", "Good! Off you go, find me the essences of the five elements!"}, {{{"好的", "Ok"}}}});
}

EssencesFound::Reply pay(const EssencesFound::Request&, Role& role) {
    constexpr int minutes = 10;
    if (!IsOpen(Hours::fiveEssences)) return {EssencesFound::nothingNow};
    if (!CountGame(role, Hours::fiveEssences, minutes)) return {EssencesFound::nothingToday};
    GiveReward(role, EssencesFound::id);
    return {EssencesFound::rewarded};
}
}

void mineField(Feature& f) {
    f.door("TalkNpc99", [](auto&) { world().routines.start(OnBomNpc()); });
    f.practice<EssencesFound>(pay);
}
