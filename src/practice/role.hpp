#pragma once
#include "core/records.hpp"
#include "data/tables.hpp"
#include "practice/account.hpp"
#include "practice/visit.hpp"

// HP and MP of whoever is of this level, without gear; the table Skill is made for them. Pets have less HP.
constexpr i32 hpAt(int level) { return 200 + 50 * level; }
constexpr i32 mpAt(int level) { return 100 + 20 * level; }
constexpr int petsHp = 70;                              // percent

// What the practice world knows of a role. It is kept from run to run, each member by its name; only pointers and the like belong
// to the moment. What an older version didn't know yet begins as it stands here.
struct Role {
    u32 id = 0;
    std::string name = {};
    Visit* visit = nullptr;                             // while somebody plays it
    u32 account = 0;                                    // whose it is; a guest's is nobody's and isn't kept
    int level = 1, exp = 0, kind = 1;                   // kind: which of the ten roles
    std::chrono::sys_seconds lastLogin = {};
    std::optional<std::chrono::sys_seconds> deletable = {};        // marked for deletion, which can be confirmed from then on
    int map = 0;                                        // where it stands; 0: it has not set out yet
    Place at = altar;
    u8 line = 1;                                        // which copy of that map
    u32 visits = 0;                                     // whose home, on map 255
    Records records = {};

    // What a feature knows of it: role.get<Bag>(). A new role's is Bag::first(role), or Bag{} where there is no such function.
    template <class T> T& get();
    template <class T> const T& get() const { return const_cast<Role&>(*this).get<T>(); }
    void keepRecords(Shelf shelf);

    template <class M> void tell(const typename M::Reply& reply) const {
        if (visit) visit->tell<M>(reply);
    }
};

namespace role_detail {
struct Kind {
    std::string_view name;
    bool (*isThere)(const Role& role);
    void (*keep)(Shelf shelf, Role& role);
};
bool isKnown(const Kind& kind);                         // from then on; throws if there is another of that name

template <class T>
inline const bool isKept = isKnown({keeping_detail::nameOf<T>(), [](auto& role) { return role.records.template has<T>(); },
    [](Shelf shelf, Role& role) { keep(shelf, role.get<T>()); }});
}

template <class T> T& Role::get() {
    static_cast<void>(&role_detail::isKept<T>);         // so that it is
    return records.get<T>([](auto& role) {
        if constexpr (requires { T::first(role); }) return T::first(role);
        else return T{};
    }, *this);
}
