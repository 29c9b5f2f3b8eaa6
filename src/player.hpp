#pragma once
#include "core/records.hpp"
#include "game/game.hpp"

// Who is logged in. It stays when another role is chosen, and ends on the login screen.
struct Login {
    std::string Account, Password;                      // the password's digest
    std::string SOCKET_URL;                             // the server's address; other servers may take over
    u32 UserID = 0;
    int ZoneId = 0, ServerId = 0;                       // server 0 is the practice world
    std::string Telephone, IdNo;                        // empty: not told yet
    bool NeedSetLogonPwd = false;                       // the account has no password yet
    int LockMachine = 0;                                // 1: the account can only be used on this machine
};

// The player model: what the client knows of the role that plays, home(), and what each feature knows of it, home<Bag>().
// Replies only write it, and whoever speaks, draws or decides asks it.
struct GlobalHome : Live<GlobalHome>, Login {
    int CurMapId = 0;                                   // 0: none
    int FubenId = 0;                                    // the dungeon, on map 254
    Place at;                                           // where the role stands on it
    float heading = 0;                                  // degrees clockwise from north
    Text region;                                        // the name of that place
    float MoveSpeed = 8;                                // units a second
    int HorseId = 0, BattlePet = 0;                     // the mount that is ridden, the kind of pet that fights; 0: none
    bool isEntering = true;                             // since the login the role has not yet stood on a map
    int MapType = 4;                                    // where the login puts the role: 1 a home, 2 and 3 a dungeon, 4 the open world
    std::string MapUUID;                                // which of them
    u32 RoleId = 0;
    std::string RoleName, GangName;
    int RoleLv = 0, myRole = 1;                         // myRole: which of the ten roles
    i64 CurExp = 0;
    std::chrono::sys_seconds ServerOpenDateTime;        // levels open with the days since then
    int HomeLevel = 0, HomeExp = 0, HomeLevelUpExp = 0, ShareHome = 0;
    int ClientUI = 0;                                   // what the server offers the role, a bit each
    static constexpr int lifeSouls = 4;
    bool IsFly() const { return ClientUI & lifeSouls; }
    bool IsCrossServer = false;
    bool isInDireduZezuPra = false;                     // trains at the cold pool
    std::string BankPwd;                                // the digest of the bank password that this login has accepted
    int CurMapLine = 0;                                 // which copy of the map the role is on; 0: not told
    std::vector<u8> mapLineList;                        // the others
    int countNeedReply = 1, countNewReply = 0;          // feedback that awaits an answer, answers that are not read yet
    Records records;
};
inline GlobalHome& home() { return GlobalHome::instance(); }
template <class Record> Record& home() {
    return home().records.get<Record>([] { return Record{}; });
}

inline bool HasOwnOffers() { return home().ServerId == 17; }         // one server sells and gives other things than all others
inline bool IsPracticeWorld() { return !home().ServerId; }           // its rules are known before it is asked

inline void newPlayer() {                               // fresh for each role, so that none shows what belonged to the last
    Login login = game().player ? home() : Login();
    game().player.reset();
    Session::instance().told.clear();
    game().player = std::make_shared<GlobalHome>();
    static_cast<Login&>(home()) = std::move(login);
}

inline auto whoPlays() {                                // .matters = whoPlays(): the next role doesn't hear it
    return [player = std::weak_ptr(game().player)] { return !player.expired(); };
}
// For what waits beyond all screens: it ends with the role that plays now.
inline void runForRole(Routine routine) {
    game().routines.start(std::move(routine).asLongAs([isThere = whoPlays()] { return isThere() ? Ready::no : Ready::never; }));
}
