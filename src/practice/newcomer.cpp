#include "practice/newcomer.hpp"

#include "practice/practice.hpp"

#include <nlohmann/json.hpp>
#include <regex>

using nlohmann::json;

namespace {
const std::map<std::string, std::string> words = {
    {"coins", "purse.HomeCoin"}, {"stones", "purse.Xianshi"}, {"spirits", "purse.Lingshi"}, {"gold", "purse.Gold"},
};

json read(Role& role) {
    json all;
    keep(Shelf(false, &all), role);
    return all;
}
void write(Role& role, json all) { keep(Shelf(true, &all), role); }
}

Role& NextGuest() {
    auto& roles = practice().roles;
    u32 id = 1;                                         // of a guest that nobody plays now
    while (roles.contains(id) && roles.at(id).visit) ++id;
    return roles.try_emplace(id, Role{.id = id, .name = Text{"访客", "Guest"}.str(), .level = 30, .map = MapId::town}).first->second;
}

Role& RoleOfScript() {
    for (auto& [id, role] : practice().roles)
        if (role.account) return role;
    return NextGuest();
}

void Become(Role& role, const std::string& wanted) {
    std::map<json::json_pointer, json> members;
    std::map<int, json> stacks;
    for (auto& each : split(wanted, ",")) {
        std::istringstream in(each);
        std::string name, value;
        std::getline(in >> name >> std::ws, value);
        if (auto item = wholeNumber(name)) {
            auto count = wholeNumber(value.substr(0, value.find(' ')));
            if (!count || *count < 1) throw std::invalid_argument("how many of " + name + "?");
            auto& stack = stacks[*item];
            stack["ItemUUID"] = name, stack["ItemID"] = *item;
            stack[value.ends_with(" bound") ? "ItemLimitNum" : "ItemNum"] = *count;
        } else {
            auto known = words.find(name);
            json content = json::parse(value, nullptr, false);
            json::json_pointer at("/" + std::regex_replace(known == words.end() ? name : known->second, std::regex("\\."), "/"));
            members[at] = content.is_discarded() ? json(value) : content;
        }
    }

    for (auto& [at, content] : members)                 // first its level and the like: what a new role has depends on them
        if (at.parent_pointer().empty()) write(role, {{at.back(), content}});
    role.records = {};
    write(role, {{"purse", {{"HomeCoin", 0}}}, {"bag", {{"BagItemList", json::array()}}}});
    json all = read(role);
    for (auto& sum : all["purse"]) sum = 0;
    for (auto& [item, stack] : stacks) all["bag"]["BagItemList"].push_back(stack);
    for (auto& [at, content] : members) all[at] = content;
    write(role, all);
    all = read(role);
    for (auto& [at, content] : members)
        if (!all.contains(at) || all[at] != content) throw std::invalid_argument("a role has no " + at.to_string().substr(1) + " " + content.dump());
}
