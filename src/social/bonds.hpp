#pragma once
#include "core/text.hpp"
#include "net/wire.hpp"

// Whom a role is bound to: spouse, master or pupils, sworn friends. Both the player's and the practice world's.
struct Bonds {
    std::string SpouseName = {};
    u32 SpouseRoleId = 0;                               // 0: not married
    u8 MarryTitleStyle = 0;
    std::string TeacherPupilTitle = {};                 // "T" and the master's name, or "P" and those of the pupils, with ";" between them
    std::string JieyiTitle = {};                        // what the sworn friends call themselves

    std::string Master() const { return TeacherPupilTitle.starts_with("T") ? TeacherPupilTitle.substr(1) : ""; }
    std::vector<std::string> Pupils() const { return TeacherPupilTitle.starts_with("P") ? split(TeacherPupilTitle.substr(1), ";") : std::vector<std::string>(); }
};

struct MarriageInfo {
    static constexpr int id = 3045;
    static constexpr bool isPush = true;
    struct Request {};
    struct Reply { std::string spouse; u32 role; u8 style; };
};
struct BondTitles {
    static constexpr int id = 1303;
    struct Request {};
    struct Reply { std::string teacherPupil, sworn; };
};

Text GetMarryTitle(const std::string& spouse, int kind, int style);    // of a role of this kind: "秦墨的妻子"
