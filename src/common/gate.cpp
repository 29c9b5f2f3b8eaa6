#include "common/gate.hpp"

#include "common/unasked.hpp"
#include "core/digest.hpp"
#include "core/speech.hpp"
#include "game/feature.hpp"
#include "player.hpp"
#include "ui/input_sure.hpp"

namespace {
struct CheckBankPassword {
    static constexpr int id = 1032;
    struct Request { std::string digest; };
    struct Reply {};
};
struct AskBankPassword {                                // the server wants to know by itself
    static constexpr int id = 1040;
    struct Reply {};
};
const Text tip{
    "请输入银行密码确认。银行密码默认为注册时的登录密码，忘记时可在设置的安全中心重新设置。每次登录后只有第一次危险操作需要输入。",
    "Enter the bank password to confirm. By default it is the login password you registered with; if you forget it, set it again in the "
    "security center of the settings. After each login only the first dangerous operation asks for it."};

const Text inBattle{"银行密码？", "Bank password?"};      // a round is soon over

// Kept for three days, the password stands in its field as a digest with a mark in front.
constexpr std::string_view mark = "md5:";
constexpr double threeDays = 3 * 86400;
std::string kept() { return "Spwd" + std::to_string(home().UserID); }
double seconds() { return double(std::chrono::system_clock::to_time_t(platform().now())); }

std::string remembered() { return seconds() < prefs().SpwdTime(home().UserID) + threeDays ? prefs().secrets.get(kept()) : ""; }
void remember(const std::string& digest) {
    if (!prefs().SpwdSave(home().UserID)) return;
    prefs().SpwdTime(home().UserID) = seconds();
    prefs().secrets.set(kept(), std::string(mark) + digest);
}

Routine InputPassword() {
    std::string kept = remembered();
    Text name = kept.empty() ? Text{"银行密码", "Bank password"} : Text{"银行密码已保存，", "Bank password, saved,"};
    std::string typed = co_await CreateInputSure({game().isInBattle ? inBattle : tip, name, {.limit = 36, .hidden = true, .mayBeEmpty = !kept.empty()}});
    if (typed.empty()) typed = kept;
    std::string digest = typed.starts_with(mark) ? typed.substr(mark.size()) : EncryptData(typed);
    co_await net().ask<CheckBankPassword>({digest});
    home().BankPwd = digest;
    remember(digest);
}

struct Asked { std::weak_ptr<void> question; };         // by the server
Routine answer(std::shared_ptr<void>) {
    co_await InputPassword();
    Msg({"银行密码已确认", "Bank password accepted"});
}
}

RoutineFor<std::string> UseItemPasswordSure(Text question, bool again) {
    if (!question.empty()) co_await CreateMakeSure(question);
    if (home().BankPwd.empty() || again) co_await InputPassword();
    if (Late::is) co_await never();                     // he may have agreed anew meanwhile: nothing is paid twice
    co_return home().BankPwd;
}

void ForgetBankPassword() { prefs().secrets.set(kept(), ""); }

void bankPassword(Feature& f) {
    f.on<AskBankPassword>([](auto&) {
        if (auto asks = AskAlone(home<Asked>().question)) afterBattle([asks] { game().routines.start(answer(asks)); });
    });
    f.practice<CheckBankPassword>([](auto& asked, Visit& visit) {
        auto& known = visit.account->bankPassword.text;
        if (known.empty()) known = asked.digest;
        if (known != asked.digest) throw Refusal{{"银行密码错误", "Wrong bank password"}};
    });
}
