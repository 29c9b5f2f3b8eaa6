#pragma once
#include "data/stored.hpp"
#include "platform/live.hpp"

#include <set>

// The packed content of the running client. What can't be read counts as empty: it is logged, the player is told once, and
// the game goes on.
class GameData : public Live<GameData> {
public:
    ~GameData();

    void open();                            // tries everything and reads it anew: at the start, and after an update
    void tick();

    Database* database();                   // none if it can't be read
    bool attempt(const std::string& what, const std::function<void()>& read);

private:
    void forget();
    std::unique_ptr<Database> base;
    std::set<std::string> damaged;
    bool told = false;
};
inline GameData& gameData() { return GameData::instance(); }

// Where a packed file lies: "Maps/m6.txt". An update's file wins over the shipped one.
std::filesystem::path packed(const std::string& name);
