#pragma once
#include "data/table.hpp"
#include "net/wire.hpp"
#include "social/bonds.hpp"

struct Role;

struct TitleText { int id; Text name, about, source; };
inline Table<TitleText> titleTexts{"Title", {"ID", "TitleName", "TitleDec", "GetDec"}};

// The titles that somebody has. Both the player's and the practice world's.
struct WonTitle {
    i32 id = 0;
    std::chrono::sys_seconds until = {};                // none: it isn't told
};
struct Titles {
    static constexpr i32 sworn = 253, pupil = 254, married = 255, master = 2540;      // what bonds bring: master and the pupil's place
    static constexpr i32 chiefDisciple = 1;             // whose lessons pay more

    std::vector<WonTitle> TitleList = {};
    i32 TitleId = 0;                                    // the one that is worn; 0: none

    static Titles first(const Role& role);
};
std::vector<WonTitle> InOrder(const Titles& titles, const Bonds& bonds);       // bonds first, then the one that is worn
Text GetTitleName(int title);                           // of the player's own

// The practice world's half
void GiveTitle(Role& role, int title, int days = 0);    // for so many days; 0: for ever
void AddTitle(Role& role, int title, int days = 0);     // the same without a word
bool HasTitle(const Role& role, int title);

// Some titles are won by doing a thing often enough: CountDeed(role, Deed::coldPool, 10);
enum class Deed : u8 { cultivation, treasureMap, coldPool, rightAnswer, duelWon, apprentice = 6, yuan };           // the pool in minutes
void CountDeed(Role& role, Deed deed, int times = 1);
