#pragma once
#include "net/wire.hpp"

// Who is logged in. It stays when another role is chosen, and ends on the login screen.
struct Login {
    std::string Account, Password;                      // the password's digest
    std::string SOCKET_URL;                             // the server's address; other servers may take over
    u32 UserID = 0;
    int ZoneId = 0, ServerId = 0;
    std::string Telephone, IdNo;                        // empty: not told yet
    bool NeedSetLogonPwd = false;                       // the account has no password yet
    int LockMachine = 0;                                // 1: the account can only be used on this machine
};
