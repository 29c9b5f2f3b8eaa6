#include "account/saved_accounts.hpp"

#include "core/prefs.hpp"
#include "core/text.hpp"

#include <algorithm>

namespace {
constexpr size_t most = 15;
std::string secretOf(const std::string& account) { return "user:" + account; }

void keep(const std::vector<std::string>& accounts) {
    std::string all;
    for (auto& account : accounts) all += ";" + account;
    prefs().Account = all;
}
}

std::vector<std::string> savedAccounts() {
    std::vector<std::string> accounts;
    for (auto& name : split(prefs().Account.get(), ";"))
        if (!name.empty() && accounts.size() < most && std::ranges::find(accounts, name) == accounts.end()) accounts.push_back(name);
    return accounts;
}

std::string savedPassword(const std::string& account) { return prefs().secrets.get(secretOf(account)); }

void saveAccount(const std::string& account, const std::string& password) {
    if (account.find(';') != account.npos) return;                  // which separates the names
    auto accounts = savedAccounts();
    std::erase(accounts, account);
    for (; accounts.size() >= most; accounts.pop_back()) prefs().secrets.set(secretOf(accounts.back()), "");
    accounts.insert(accounts.begin(), account);
    prefs().secrets.set(secretOf(account), password);
    keep(accounts);
}

void forgetAccount(const std::string& account) {
    auto accounts = savedAccounts();
    std::erase(accounts, account);
    prefs().secrets.set(secretOf(account), "");
    keep(accounts);
}
