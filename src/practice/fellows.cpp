#include "practice/fellows.hpp"

#include "core/date.hpp"
#include "data/tables.hpp"
#include "platform/platform.hpp"
#include "practice/practice.hpp"
#include "practice/role.hpp"

#include <algorithm>

namespace {
using Level = Fellow::Level;
constexpr Fellow::Hours always{}, mornings{6, 14}, afternoons{12, 20}, evenings{17, 1}, nights{22, 8};
constexpr Level top{1000};
constexpr u32 firstFellow = 900'001, firstFiller = 901'000;

constexpr Level beside(int level, int difference) { return {level, difference}; }
constexpr Level growing(int level, float daily) { return {level, -1000, daily}; }

// In the order of their ids. Behind each, how he talks.
struct Row { Text name; int kind; Level grows; Fellow::Hours hours; Gang gang = Gang::none; Post post = Post::member; };
const Row rows[] = {
    {{"陆行舟", "Lu Xingzhou"}, 1, beside(30, 0), always, Gang::rain, Post::elder},            // calm, of roads
    {{"沈青禾", "Shen Qinghe"}, 4, beside(35, 1), always, Gang::rain, Post::vice},             // forgets no name
    {{"苏晚晴", "Su Wanqing"}, 6, beside(20, 0), always, Gang::rain},                          // shyly, to her crane; Aunt Su's niece
    {{"秦墨", "Qin Mo"}, 7, beside(8, 2), always, Gang::azure},                                // three words at a time
    {{"白小满", "Bai Xiaoman"}, 10, beside(1, -1), always},                                    // always hungry, always glad
    {{"顾长风", "Gu Changfeng"}, 5, beside(25, 0), always, Gang::geese},                       // likes it quiet
    {{"闻人静", "Wenren Jing"}, 2, top, evenings, Gang::rain, Post::master},                   // whispers, and all fall silent
    {{"高寒山", "Gao Hanshan"}, 1, top, mornings, Gang::azure, Post::master},                  // polite as ice
    {{"乔星河", "Qiao Xinghe"}, 6, top, nights, Gang::geese},                                  // counts stars aloud
    {{"魏百岁", "Wei Baisui"}, 9, growing(55, 0.5), mornings, Gang::geese, Post::elder},       // "in my day", then helps
    {{"纪如初", "Ji Ruchu"}, 4, beside(18, 1), evenings, Gang::rain},                          // counts one's breaths
    {{"庞大海", "Pang Dahai"}, 9, beside(18, 0), evenings, Gang::rain},                        // slowly; offers lozenges
    {{"雷大声", "Lei Dasheng"}, 7, beside(15, 1), evenings, Gang::azure},                      // shouts good news
    {{"段一刀", "Duan Yidao"}, 8, beside(20, 2), afternoons, Gang::azure},                     // laughs when she loses
    {{"崔千山", "Cui Qianshan"}, 1, beside(50, 3), nights, Gang::geese},                       // was lost everywhere
    {{"燕北来", "Yan Beilai"}, 3, growing(40, 0.5), mornings, Gang::geese, Post::master},      // takes anybody, forgets meetings
    {{"丁满仓", "Ding Mancang"}, 9, growing(28, 0.5), afternoons, Gang::azure},                // every sentence has a price
    {{"杜若兰", "Du Ruolan"}, 4, growing(32, 0.5), mornings, Gang::geese},                     // smells first, then speaks
    {{"钟三更", "Zhong Sangeng"}, 5, growing(45, 0.5), nights, Gang::azure},                   // yawns, misses nothing
    {{"袁九九", "Yuan Jiujiu"}, 2, growing(38, 0.5), afternoons, Gang::rain, Post::elder},     // adds up everything
    {{"叶满笺", "Ye Manjian"}, 6, growing(26, 1), evenings},                                   // rather writes than talks
    {{"孟春来", "Meng Chunlai"}, 9, growing(22, 0.5), mornings, Gang::rain},                   // knows yesterday's weather
    {{"方圆圆", "Fang Yuanyuan"}, 8, growing(24, 0.5), evenings, Gang::geese},                 // has a dish for every mood
    {{"胡半仙", "Hu Banxian"}, 3, growing(33, 0.5), afternoons},                               // foretells what has happened
    {{"宋砚", "Song Yan"}, 1, growing(29, 0.5), mornings, Gang::rain},                         // corrects only himself
    {{"许闻笛", "Xu Wendi"}, 6, growing(27, 1), evenings, Gang::rain, Post::beauty},           // hums before she answers
    {{"林不语", "Lin Buyu"}, 9, beside(10, 0), evenings},                                      // gestures, never a word
    {{"柯安", "Ke An"}, 10, beside(5, -4), nights},                                            // asks why
    {{"唐豆豆", "Tang Doudou"}, 8, beside(1, -15), afternoons},                                // says thank you twice
    {{"马如风", "Ma Rufeng"}, 7, growing(36, 0.5), mornings, Gang::azure},                     // compares all to horses
    {{"夏蝉", "Xia Chan"}, 10, growing(21, 1), afternoons},                                    // knows it before it happens
};

const Text surnames[] = {{"赵", "Zhao"}, {"钱", "Qian"}, {"周", "Zhou"}, {"吴", "Wu"}, {"郑", "Zheng"}, {"王", "Wang"}, {"蒋", "Jiang"}, {"韩", "Han"}, {"谢", "Xie"}, {"潘", "Pan"}};
struct Given { Text name; bool isWoman = false; };
const Given givenNames[] = {{{"阿福", "Afu"}}, {{"大河", "Dahe"}}, {{"二牛", "Erniu"}}, {{"小雨", "Xiaoyu"}, true}, {{"春花", "Chunhua"}, true}, {{"秋月", "Qiuyue"}, true}, {{"冬青", "Dongqing"}}, {{"石头", "Shitou"}}, {{"青山", "Qingshan"}}, {{"来喜", "Laixi"}}};

using Day = std::chrono::sys_days;
Day dayOf(std::chrono::sys_seconds time) { return std::chrono::floor<std::chrono::days>(time + std::chrono::hours(8)); }         // the server's

struct Fellowship {                                     // what a role and the fellows have to do with each other
    std::chrono::sys_seconds since = {};
    struct Known { int closeness = 0; std::array<Day, 6> last = {}; };         // by the way that brought them closer
    std::map<u32, Known> known = {};
    std::array<std::chrono::sys_seconds, 4> spoke = {}; // when somebody did last

    static Fellowship first(const Role&) { return {.since = RightNow()}; }
};
}

std::span<const Fellow> fellows() {
    static const auto all = [] {
        std::vector<Fellow> all;
        for (auto& [name, kind, grows, hours, gang, post] : rows)
            all.push_back({firstFellow + u32(all.size()), name, kind, grows, hours, gang, post});
        return all;
    }();
    return all;
}

const Fellow* FindFellow(u32 id) {
    static const auto fillers = [] {
        std::vector<Fellow> all;
        for (int number = 0; number < 100; ++number) all.push_back(Filler(number));
        return all;
    }();
    if (id >= firstFiller) return id - firstFiller < fillers.size() ? &fillers[id - firstFiller] : nullptr;
    return id >= firstFellow && id - firstFellow < std::size(rows) ? &fellows()[id - firstFellow] : nullptr;
}

Fellow Filler(int number) {
    auto& [name, isWoman] = givenNames[number / 10 % 10];
    Text surname = surnames[number % 10];
    return {.id = firstFiller + u32(number), .name = {surname.zh + name.zh, surname.en + " " + name.en},
        .kind = number * 7 % 5 * 2 + (isWoman ? 2 : 1), .grows = growing(5 + number * 13 % 45, 0.5), .hours = {number * 5 % 24, (number * 5 + 8) % 24}};
}

int Fellow::LevelBeside(const Role& role) const {
    int level = std::max(grows.first + int(grows.daily * float(DaysOpen(role) - 1)), role.level + grows.beside);
    return std::clamp(level, 1, HighestLevel(role));
}
Role AsRole(const Fellow& fellow, const Role& beside) {
    return {.id = fellow.id, .name = fellow.name.str(), .level = fellow.LevelBeside(beside), .kind = fellow.kind};
}
bool Fellow::IsOn() const { return isHour(hours.from, hours.to); }

namespace {
u32 awaySince(const Fellow::Hours& hours) {             // the first minutes his game still plays on
    if (isHour(hours.from, hours.to)) return 0;
    constexpr u32 hour = 3600, day = 24 * hour, minute = 60;
    auto sinceMidnight = std::chrono::floor<std::chrono::seconds>(ServerNow()) - std::chrono::floor<std::chrono::days>(ServerNow());
    u32 seconds = (u32(sinceMidnight.count()) + day - u32(hours.to) * hour) % day;
    return seconds < 20 * minute ? 1 + seconds / minute : seconds;
}
Somebody asMet(const Fellow& who, const Role& role) {
    return {who.id, who.name.str(), gangNames[int(who.gang)].str(), who.kind, who.LevelBeside(role), awaySince(who.hours)};
}
Somebody asMet(const Role& other) {
    auto away = std::chrono::duration_cast<std::chrono::seconds>(platform().now() - other.lastLogin).count();
    return {other.id, other.name, "", other.kind, other.level, other.visit ? 0 : u32(std::max<i64>(60, away))};
}
}

Role* FindRole(u32 id) {
    auto found = practice().roles.find(id);
    return found == practice().roles.end() ? nullptr : &found->second;
}
Role* PlayedRole(u32 id) {
    auto* role = FindRole(id);
    return role && role->visit ? role : nullptr;
}

std::optional<Somebody> WhoIs(u32 id, const Role& role) {
    if (auto* fellow = FindFellow(id)) return asMet(*fellow, role);
    auto* other = FindRole(id);
    return other ? std::optional(asMet(*other)) : std::nullopt;
}
std::optional<Somebody> WhoIs(const std::string& name, const Role& role) {
    for (auto& fellow : fellows())
        if (lower(name) == lower(fellow.name.zh) || lower(name) == lower(fellow.name.en)) return asMet(fellow, role);
    for (auto& [id, other] : practice().roles)
        if (other.name == name) return asMet(other);
    return {};
}

void ComeCloser(Role& role, u32 fellow, Closer by) {
    if (!FindFellow(fellow)) return;
    auto& [closeness, last] = role.get<Fellowship>().known[fellow];
    if (auto today = dayOf(RightNow()); std::exchange(last[size_t(by)], today) != today) ++closeness;
}
int Closeness(const Role& role, u32 fellow) {
    auto& known = role.get<Fellowship>().known;
    auto found = known.find(fellow);
    return found == known.end() ? 0 : found->second.closeness;
}

std::chrono::sys_seconds OpenSince(const Role& role) { return role.get<Fellowship>().since; }
int DaysOpen(const Role& role) { return int((dayOf(RightNow()) - dayOf(OpenSince(role))).count()) + 1; }
int HighestLevel(const Role& role) { return std::min(GetMaxPlayerLv(GetNowLimitDay(DaysOpen(role))) + 1, GetMaxLv()); }       // as the sheet tells it

bool IsTurn(Role& role, Chatter where) {
    static constexpr int pauses[] = {3, 5, 5, 10};      // in minutes
    auto& last = role.get<Fellowship>().spoke[size_t(where)];
    bool isOver = RightNow() >= last + std::chrono::minutes(pauses[size_t(where)]);
    if (isOver) last = RightNow();
    return isOver;
}
