#include "data/game_data.hpp"

#include "core/speech.hpp"
#include "data/table.hpp"
#include "platform/folders.hpp"
#include "platform/log.hpp"

namespace {
constexpr const char* packedTables[] = {
    "QuestionSound.bytes",
    "Auxiliary.bytes",
    "Buff.bytes",
    "NewActivity.bytes",
    "NpcDialogue.bytes",
    "GuildFengMoDong.bytes",
    "LimitTimeActivity.bytes",
    "ItemShop.bytes",
    "Model.bytes",
    "Pet.bytes",
    "CoupleQuestion.bytes",
};
}

std::filesystem::path packed(const std::string& name) {
    std::error_code missing;
    auto updated = updatesFolder() / name;
    return std::filesystem::is_regular_file(updated, missing) ? updated : contentFolder() / name;
}

GameData::~GameData() { forget(); }

void GameData::forget() {
    for (auto* table : AnyTable::every()) table->forget();
    base.reset();
    damaged.clear();
}

void GameData::open() {
    forget();
    database();
    for (auto* name : packedTables) attempt(name, [&] { unpack(packed(std::string("Tables/") + name)); });
}

Database* GameData::database() {
    auto name = databaseName();
    if (!base && !damaged.contains(name)) attempt(name, [&] { base = std::make_unique<Database>(packed(name), databaseKey()); });
    return base.get();
}

bool GameData::attempt(const std::string& what, const std::function<void()>& read) {
    try {
        read();
        return true;
    } catch (const std::exception& error) {
        if (damaged.insert(what).second) LogError(what + ": " + error.what());
        return false;
    }
}

void GameData::tick() {
    if (damaged.empty() || std::exchange(told, true)) return;
    std::error_code missing;
    std::filesystem::remove(updatesFolder() / "files.txt", missing);        // so the next update looks at the files themselves
    Msg({"数据文件损坏，请重新更新", "The game's data is damaged, update it again"});
}
