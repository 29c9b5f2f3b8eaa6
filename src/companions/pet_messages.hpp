#pragma once
#include "companions/pets.hpp"
#include "player.hpp"

// What is asked for pets. Children ask the same, each for itself; equipment has messages of its own.
struct GetPetList {
    static constexpr int id = 2600;
    static constexpr bool isPush = true;                // of one that has come
    struct Request { std::string pet; };                // empty: all of them
    struct Pet {                                        // without its skills
        HomePet p;
        void wire(auto& io) {
            io(p.uuid, p.id, p.level, p.exp, p.lingli, p.xueqi, p.speed, p.atk, p.def, p.life, p.lingliGift, p.lingliGiftMax, p.xueqiGift,
                p.xueqiGiftMax, p.speedGift, p.speedGiftMax, p.isBattle, p.petType, p.zhenqi, p.givenName, p.isPracticing, p.isActiveAlchemy,
                p.InnerAlchemy, p.InnerAlchemySkillId, p.InnerAlchemySkillIdNew, p.molin, p.star, p.speedDown, p.huantong, p.power);
        }
    };
    struct Equipment { i32 id; std::string pet; u8 type; i32 skill1, skill2, newSkill1, newSkill2; };
    struct Skill { std::string pet; i32 id; };
    struct Reply { u16 OwnPetMaxNum; u8 append; Rows<Pet> pets; Rows<Equipment> equipment; Rows<Skill> skills; };
};
void Wears(const std::string& who, const GetPetList::Equipment& told);         // a pet or a child, as the server tells the player
void ListGear(const HomePet& who, Rows<GetPetList::Equipment>& all);   // what it wears, a child as well

struct PetLives {
    static constexpr int id = 2613;
    struct Pet { std::string uuid; i32 life, core; };
    struct Reply { Rows<Pet, u8> pets; };
};
struct PetFigures {
    static constexpr int id = 2615;
    struct Pet { std::string uuid; i32 hp, speed; };
    struct Reply { Rows<Pet, u8> pets; };
};

struct RenamePet {
    static constexpr int id = 2601;
    struct Request { std::string uuid, name; static constexpr Keys keys{"UUID", "newName"}; };
    struct Reply { std::string name; };
};
struct FeedPet {
    static constexpr int id = 2602;
    enum Food : u8 { lifespan, core };
    struct Request { std::string uuid; i32 thing; u8 food; i32 count; static constexpr Keys keys{"UUID", "ItemId", "Type", "Num"}; };
    struct Reply { u8 food; i32 now; std::string thing; i32 free, limited; };
};
struct TurnYoungPet {
    static constexpr int id = 2603;
    struct Request { std::string uuid; u8 how; static constexpr Keys keys{"UUID", "Type"}; };         // 1: ten times
    struct Reply {
        i32 power, lingli, xueqi, zhenqi, speed, lingliGift, lingliGiftMax, xueqiGift, xueqiGiftMax, speedGift, speedGiftMax, kind, limited, free;
        std::string uuid;
        i32 pill;
    };
};
struct IncreaseGift {
    static constexpr int id = 2604;
    struct Request { std::string uuid; i32 aptitude; static constexpr Keys keys{"UUID", "giftType"}; };        // from 1
    struct Reply { i32 limited, free, now, thing; };
};
struct ReleaseForPill {
    static constexpr int id = 2605;
    struct Request { std::string uuid, password; static constexpr Keys keys{"UUID", "bankCode"}; };
    struct Reply { std::string pill; i32 item, exp, free, limited; };          // exp −1: there is none
};
struct SelectBattle {
    static constexpr int id = 2606;
    struct Request { std::string uuid; static constexpr Keys keys{"UUID"}; };
    struct Reply { bool fights; };
};
struct AddPetExp {
    static constexpr int id = 2607;
    struct Request { std::string uuid, thing; };
    struct Reply { i32 level, exp; std::string thing; i32 free, limited; };
};
struct ExtendPets {
    static constexpr int id = 2608;
    struct Request { static constexpr Keys<0> keys{}; };
    struct Reply { i32 most, immortalStones; };
};
struct ReleaseForStones {
    static constexpr int id = 2614;
    struct Request { std::string uuid, password; static constexpr Keys keys{"UUID", "bankCode"}; };
    struct Reply { i32 spiritStones; };
};
struct LearnCoreSkill {
    static constexpr int id = 2616;
    enum How : u8 { learn, replace, first };            // first: it had none
    struct Request { std::string uuid; u8 how; static constexpr Keys keys{"PetUUID", "Type"}; };
    struct Reply { std::string uuid; u8 how; i32 skill; };
};
struct ActivateCore {
    static constexpr int id = 2617;
    struct Request { std::string uuid; bool isActive; static constexpr Keys keys{"PetUUID", "Active"}; };
    struct Reply { std::string uuid; u8 isActive; };
};
struct DemonSpirit {
    static constexpr int id = 2618;
    enum How : u8 { raise = 1, reset };
    struct Request { u8 how; std::string uuid; };
    struct Reply { i32 level; std::string potion; i32 free, limited; };
};
struct RaiseStar {
    static constexpr int id = 2619;
    struct Request { std::string uuid; };
    struct Reply { u8 star; };
};

// Asks for a pet. What the answer brings is written down for the one that was named, even if the screen has closed or shows another.
//     auto now = co_await AskFor<RenamePet>({pet.uuid, name}, [](HomePet& pet, auto& now) { pet.givenName = now.name; });
template <class M> Answer<typename M::Reply> AskFor(const typename M::Request& request, auto write, auto find) {
    return net().ask<M>(request, [=, uuid = request.uuid](const typename M::Reply& now) {
        if (auto* pet = find(uuid)) write(*pet, now);
        return now;
    });
}
template <class M> Answer<typename M::Reply> AskFor(const typename M::Request& request, auto write) {
    auto andFigures = [=, uuid = request.uuid](HomePet& pet, auto& now) {          // which follow from it
        write(pet, now);
        AskForPets(uuid);
    };
    return AskFor<M>(request, andFigures, [](const std::string& uuid) { return home<Pets>().FindPet(uuid); });
}
