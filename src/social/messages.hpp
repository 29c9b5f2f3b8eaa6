#pragma once
#include "net/message.hpp"

// What the chat sends and hears. `type` is a ChatInfo::Kind.
struct SendWorldMessage {
    static constexpr int id = 2700;
    struct Request { std::string comment; u8 type; };
    struct Reply {};
};
struct SendPersonalMessage {
    static constexpr int id = 2701;
    struct Request { i32 player; std::string comment; u8 type; };
    struct Reply { std::string time; };
};
struct SendGangMessage {
    static constexpr int id = 2714;
    struct Request { std::string comment; u8 type; };
    struct Reply {};
};
struct SendServersMessage {                             // heard on all servers
    static constexpr int id = 2716;
    struct Request { std::string comment; u8 type; static constexpr Keys keys{"Comment", "Type"}; };
    struct Reply {};
};

struct SendPoolMessage {                                // to all who practise at the cold pool
    static constexpr int id = 2717;
    struct Request { std::string comment; u8 type; static constexpr Keys keys{"Comment", "Type"}; };
};
struct PoolMessage {
    static constexpr int id = 2717;
    struct Reply { i32 player; std::string comment; Ticks time; i16 face; std::string name; u8 type; };
};

// Lines that others have sent, and one's own that come back.
template <class Face> struct SentLine { i32 player; std::string comment, time; Face face; std::string name; u8 type; };
struct TeamMessage {
    static constexpr int id = 2710;
    using Reply = SentLine<i32>;
};
struct PersonalMessage {
    static constexpr int id = 2712;
    using Reply = SentLine<i16>;
};
struct MissedMessages {                                 // that were sent to the role while it was away
    static constexpr int id = 2713;
    struct Request {};
    struct Reply { Rows<SentLine<i16>> lines; };
};
struct GangMessage {
    static constexpr int id = 2715;
    using Reply = SentLine<i16>;
};
struct WorldMessages {
    static constexpr int id = 5003;
    static constexpr u8 allServers = 100;               // added to the type
    struct Line { std::string comment; i32 player; std::string name, time; u8 type; };
    struct Reply { Rows<Line> lines; };
};
struct BroadcastSound {                                 // all of one, without words
    static constexpr int id = 3104;
    struct Reply {};
};
struct BroadcastMessages {
    static constexpr int id = 5000;
    struct Line { std::string comment; i32 player; std::string name; u16 face; u8 type; };
    struct Reply { Rows<Line> lines; };
};
struct BanChat {                                        // in the gang's chat, one member, or with 0 all
    static constexpr int id = 2991;
    struct Request { bool isBanned; i32 role; };
};
