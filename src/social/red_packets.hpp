#pragma once
#include "core/text.hpp"
#include "net/message.hpp"

// A sum that somebody gives away in the chat, in shares that differ.
struct RedPacket {
    static constexpr int id = 1219;
    struct Request { std::string number; u8 takes; static constexpr Keys keys{"ID", "Type"}; };       // takes: 0 only looks at it
    enum : u8 { fastest = 1, best = 2, worst = 4 };
    struct Share { u32 money; u8 marks; std::string name; };
    struct Reply {
        std::string number;
        u32 money;
        u8 takes, currency;                             // currency: 1 spirit stones, else coins
        u16 shares, taken;
        u32 own;
        u8 marks;
        Rows<Share> all;
    };
};

// One with a password or an idiom, for the gang: who says the right words there gets a share.
struct SendRedPacket {
    static constexpr int id = 1246;
    enum Kind : u8 { password = 1, idiom };
    struct Request {
        i32 item;
        u8 kind;
        std::string words;
        u8 maskFrom, masked;                            // of the password, as others read it; from 0
        static constexpr Keys keys{"ID", "Type", "Cipher", "Ccount", "Clength"};
        void wire(auto& io) {
            io(item, kind, words);
            if (kind != idiom) io(maskFrom, masked);
        }
    };
    struct Reply { i32 item, free, limited; };          // what is left of them
};
constexpr int passwordPacket = 20034, idiomPacket = 20035;

// Why that can't be sent; empty if it can. The mask counts from 1; without a beginning or a length there is none.
Text PasswordRefusal(const std::string& password, int maskFrom, int masked);

// The practice world's half
struct Role;
bool GivePacket(Role& role);                            // somebody does; false: not today
void SayToPackets(Role& role, const std::string& words);           // in the world's chat: some open to the right ones
