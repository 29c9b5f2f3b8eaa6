// A map that many are on has several lines: copies of it, each with its own players.
#include "core/speech.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "player.hpp"
#include "world/my_world.hpp"
#include "world/players.hpp"
#include "world/positions.hpp"

namespace {
struct MapLines {
    static constexpr int id = 2529;
    struct Request {};
    struct Line { u8 number; u16 players; };
    struct Reply { Rows<Line> lines; };
};
struct ChangeMapLine {
    static constexpr int id = 2532;
    struct Request { SentPlace at; u16 heading; u8 map, line; static constexpr Keys keys{"X", "Y", "VDir", "MapId", "WorldLine"}; void wire(auto& io) { io(at.x, at.z, heading, map, line); } };
    struct Reply { i64 serverTime; u8 map; SentPlace at; u8 line; };
};

void standOn(int line) {
    home().CurMapLine = line;
    net().ask<MapLines>({}, [](auto&) {}, Wait::untilThere);
}

void know(const MapLines::Reply& server) {
    auto& others = home().mapLineList;
    others.clear();
    if (server.lines.size() > 1)
        for (auto& line : server.lines)
            if (line.number != home().CurMapLine) others.push_back(line.number);
    home<Players>().HideAllPlayer();
}

Routine change(u8 line) {
    int now = (co_await net().ask<ChangeMapLine>({sent(home().at), 0, u8(home().CurMapId), line})).line;
    PlayTextSound(Text{"{0}，{1}线", "{0}, line {1}"}(maps[home().CurMapId].name, now));
}

MapLines::Reply linesOf(const MapLines::Request&, Role& role) {
    return role.map == MapId::town ? MapLines::Reply{{{1, 5}, {2, 1}}} : MapLines::Reply{{{1, 0}}};
}
ChangeMapLine::Reply changeLine(const ChangeMapLine::Request& asked, Role& role) {
    if (asked.map != role.map || asked.line < 1 || asked.line > linesOf({}, role).lines.size())
        throw Refusal{{"没有这条线", "There is no such line"}};
    role.line = asked.line;
    return {0, asked.map, asked.at, asked.line};
}
}

void MyWorldLayer::mapLines() {
    upper.root.List({"分线", "Map lines"}, []() -> auto& { return home().mapLineList; }, [](u8 line) { return int(line); },
        Text{"{0}线", "Line {0}"}, [this](u8 line) { run(change(line)); })
        .When([] { return !home().mapLineList.empty() && home().CurMapId <= MapId::lastOfTheWorld; });
}

void lines(Feature& f) {
    f.on<CurrentLine>([](auto& server) { standOn(server.line); });
    f.on<ChangeMapLine>([](auto& server) { standOn(server.line); });
    f.on<MapLines>(know);
    f.practice<MapLines>(linesOf);
    f.practice<ChangeMapLine>(changeLine);
}
