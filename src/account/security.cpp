// What keeps an account its owner's: phone and passwords, and the machine it is bound to.
#include "account/phone_form.hpp"
#include "account/saved_accounts.hpp"
#include "common/gate.hpp"
#include "common/messages.hpp"
#include "core/digest.hpp"
#include "core/prefs.hpp"
#include "core/speech.hpp"
#include "game/feature.hpp"
#include "player.hpp"

namespace {
struct SetBankPassword {
    static constexpr int id = 1006;
    struct Request { std::string password, old; static constexpr Keys keys{"password", "oldPassword"}; };
    struct Reply {};
};
struct InitPwdAndPhone {
    static constexpr int id = 1025;
    struct Request {
        std::string phone, password, code, messenger;
        static constexpr Keys keys{"MobilePhone", "PwdMd5", "VerificationCode", "WeiXinToken"};
    };
    struct Reply {};
};
struct GetSmsVerificationCode {
    static constexpr int id = 1026;
    struct Request { std::string phone; static constexpr Keys keys{"MobilePhoneNumber"}; };
    struct Reply {};
};

class BindPhoneLayer : public PhoneForm {
public:
    BindPhoneLayer() { phoneFields(); }

private:
    Routine sendCode() override { co_await net().ask<GetSmsVerificationCode>({phone->text}); }
    Routine submit() override {
        std::string digest = EncryptData(password->text);
        co_await net().ask<InitPwdAndPhone>({phone->text, digest, code->text, ""}, [digest, number = phone->text](auto&) {
            home().Telephone = number;
            home().NeedSetLogonPwd = false;
            home().Password = digest;                   // with which a lost connection is brought back
            if (!savedPassword(home().Account).empty()) saveAccount(home().Account, digest);
        });
        done({"绑定成功", "Bound"});
    }
};

class BankPasswordLayer : public FormLayer {
public:
    BankPasswordLayer() {
        old = &Field({"原银行密码", "Old bank password"}, {.hidden = true, .mayBeEmpty = true});         // none set, or forgotten
        fresh = &NewPassword({"新银行密码", "New bank password"}, {"再次输入新银行密码", "Repeat new bank password"});
        Send(submitName, [this] { return submit(); });
    }

private:
    Entry *old, *fresh;

    static std::string digestOf(const Entry& entry) {
        std::string typed = trimmed(entry.text);
        return typed.empty() ? "" : EncryptData(typed);
    }
    Routine submit() {
        co_await net().ask<SetBankPassword>({digestOf(*fresh), digestOf(*old)}, [](auto&) {
            home().BankPwd.clear();
            ForgetBankPassword();
        });
        done({"银行密码已修改", "Bank password changed"});
    }
};

class SecurityLayer : public GameBase {
public:
    SecurityLayer() {
        elements.Plain([] {
            std::string phone = home().Telephone;
            return Text{"账号{0}，ID {1}，手机{2}", "Account {0}, ID {1}, phone {2}"}(home().Account, home().UserID,
                phone.empty() ? Text{"未绑定", "not bound"} : Text(phone.substr(phone.size() - std::min<size_t>(4, phone.size()))));
        });
        elements.Button({"绑定手机并设置登录密码", "Bind phone and set login password"}, [] { open("BindPhone"); });
        elements.Button({"修改银行密码", "Change bank password"}, [] { open("BankPassword"); });
        elements.Toggle(
            {"记住银行密码", "Remember bank password"}, [] { return prefs().SpwdSave(home().UserID).get(); }, rememberBankPassword);
        elements.AskedToggle(
            {"锁定登录", "Lock login"}, [] { return home().LockMachine == 1; },
            [](bool on) -> Routine { co_await net().ask<LockLogin>({on}); });
        elements.Button({"实名认证", "Real-name check"},
            [] { home().IdNo.empty() ? void(open("Realname")) : Msg({"已完成实名认证", "Already verified"}); });
    }

private:
    static void rememberBankPassword(bool on) {
        prefs().SpwdSave(home().UserID) = on;
        if (!on) ForgetBankPassword();
        Msg(on ? Text{"此账号解除风险操作保护后将会记住银行密码，3日内未进行解除风险操作保护则需要重新输入银行密码",
                     "From now on the bank password is remembered. If 3 days pass without it, you are asked again."}
               : Text{"已清除此账号记住的银行密码", "The remembered bank password for this account has been cleared."});
    }
};
}

void security(Feature& f) {
    f.screen<SecurityLayer>("Security");
    f.screen<BindPhoneLayer>("BindPhone");
    f.screen<BankPasswordLayer>("BankPassword");
    f.practice<SetBankPassword>([](auto& asked, Visit& visit) {
        auto& known = visit.account->bankPassword;
        if (!known.text.empty() && asked.old != known.text && asked.old != visit.account->password.text)
            throw Refusal{{"原银行密码错误。忘记时可以填写登录密码",
                "The old bank password is wrong. If you forgot it, your login password will do"}};
        known.text = asked.password;
    });
    f.practice<GetSmsVerificationCode>([](auto&, Visit& visit) { textCode(*visit.account); });
    f.practice<InitPwdAndPhone>([](auto& asked, Visit& visit) {
        checkCode(*visit.account, asked.code);
        visit.account->phone = asked.phone;
        visit.account->password.text = asked.password;
    });
}
