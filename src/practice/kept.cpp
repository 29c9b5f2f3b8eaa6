#include "practice/kept.hpp"

#include "core/prefs.hpp"

#include <nlohmann/json.hpp>

using nlohmann::json;

const std::map<std::string, std::string> formerNames = {
    {"HomeKid.faction", "exp"}, {"HomeKid.daysLeft", "life"},
    {"HomeKid.magicMeals", "lingliGiftMax"}, {"HomeKid.hpMeals", "xueqiGiftMax"}, {"HomeKid.speedMeals", "speedGiftMax"},
    {"HomePet.isPracticing", "isPratice"}, {"HomeKid.isPracticing", "isPratice"}, {"Skills.lessonsLeft", "TraingTimes"},
};

namespace {
const std::string purpose = "practice";                 // of what is enciphered here
}

void Shelf::operator()(bool& value) {
    if (!isRead) *at = value;
    else if (at && at->is_boolean()) value = at->get<bool>();
}
void Shelf::operator()(i64& value) {
    if (!isRead) *at = value;
    else if (at && at->is_number_integer()) value = at->get<i64>();
}
void Shelf::operator()(double& value) {
    if (!isRead) *at = value;
    else if (at && at->is_number()) value = at->get<double>();
}
void Shelf::operator()(std::string& value) {
    if (!isRead) *at = value;
    else if (at && at->is_string()) value = at->get<std::string>();
}
void Shelf::operator()(Secret& value) {
    if (!isRead) *at = value.text.empty() ? value.locked : prefs().secrets.sealed(purpose, value.text);
    if (!isRead || !at) return;
    std::string sealed = at->is_string() ? at->get<std::string>() : "";
    value.text = prefs().secrets.opened(purpose, sealed);
    value.locked = value.text.empty() ? sealed : "";
}

bool Shelf::isEmpty() const { return !at || at->is_null(); }
bool Shelf::isList() const { return at && at->is_array(); }

Shelf Shelf::operator[](const std::string& name) const {
    if (!isRead) return {isRead, &(*at)[name], isModel};
    return {isRead, at && at->is_object() && at->contains(name) ? &(*at)[name] : nullptr};
}
Shelf Shelf::member(std::string_view record, std::string_view name) const {
    Shelf found = (*this)[std::string(name)];
    auto former = found.at ? formerNames.end() : formerNames.find(std::string(record) + "." + std::string(name));
    return former == formerNames.end() ? found : (*this)[former->second];
}

std::vector<Shelf> Shelf::rows(std::size_t count) const {
    if (!isRead) *at = json::array_t(count);
    std::vector<Shelf> all;
    if (isList())
        for (auto& row : *at) all.push_back({isRead, &row, isModel});
    return all;
}

namespace {
std::map<std::string, role_detail::Kind>& kinds() {     // of records
    static std::map<std::string, role_detail::Kind> all;
    return all;
}
}

bool role_detail::isKnown(const Kind& kind) {
    std::string name(kind.name);
    name[0] = char(std::tolower(name[0]));              // as members are called
    if (!kinds().emplace(name, kind).second) throw std::logic_error("two records of a role are called " + name);
    return true;
}

void Role::keepRecords(Shelf shelf) {
    for (auto& [name, kind] : kinds())
        if (shelf.isRead ? !shelf.member("Role", name).isEmpty() : shelf.isModel || kind.isThere(*this)) kind.keep(shelf.member("Role", name), *this);
}

void Kept::load(const std::filesystem::path& file) {
    json all = readObject(file);
    Shelf shelf(true, &all);
    auto guests = std::exchange(roles, {});             // who have come before
    keep(shelf["accounts"], accounts);
    keep(shelf["roles"], roles);
    keep(shelf["lastGone"], lastGone);
    roles.merge(guests);
}

bool Kept::save(const std::filesystem::path& file) const {
    json all;
    Shelf shelf(false, &all);
    keep(shelf["accounts"], accounts);
    keep(shelf["lastGone"], lastGone);
    auto owned = std::views::filter(roles, [](auto& role) { return role.second.account; });
    auto rows = shelf["roles"].rows(std::ranges::distance(owned));
    for (auto row = rows.begin(); auto& role : owned) keep(*row++, role);
    return keepWhole(file, all.dump(1, ' ', false, json::error_handler_t::replace) + "\n");
}
