// What one does without being logged in: registering, and setting a forgotten password anew. And the real-name check.
#include "account/account_service.hpp"
#include "account/login_layer.hpp"
#include "account/phone_form.hpp"
#include "core/digest.hpp"
#include "core/speech.hpp"
#include "game/feature.hpp"
#include "player.hpp"

namespace {
constexpr auto registerPath = "game/Account/Register", sendCodePath = "game/Account/SendCode", resetPath = "game/Account/ResetPassword",
               realnamePath = "game/Account/Realname";

class RegistLayer : public FormLayer {
public:
    static constexpr bool isEntrance = true;
    RegistLayer() {
        account = &Field({"新账号", "New account"});         // one hears at once that this isn't the login
        password = &NewPassword(passwordName, {"再次输入密码", "Repeat password"});
        Send({"注册", "Register"}, [this] { return regist(); });
    }

private:
    Entry *account, *password;

    Routine regist() {
        std::string name = trimmed(account->text), typed = password->text;            // either may be changed before the answer comes
        co_await AskAccounts(registerPath, {{"Account", name}, {"Password", EncryptData(typed)}});
        if (auto* login = screens().GetSceneLayerController<LoginLayer>()) login->registered(name, typed);
        done({"注册成功", "You are registered"});
    }
};

class ForgotPasswordLayer : public PhoneForm {
public:
    static constexpr bool isEntrance = true;
    explicit ForgotPasswordLayer(const std::string& name) {
        account = &Field({"要找回的账号", "Account to recover"}, {.text = name});
        phoneFields();
    }

private:
    Entry* account;

    Routine sendCode() override { co_await AskAccounts(sendCodePath, {{"Account", trimmed(account->text)}, {"Phone", phone->text}}); }
    Routine submit() override {
        co_await AskAccounts(resetPath,
            {{"Account", trimmed(account->text)}, {"Phone", phone->text}, {"Code", code->text}, {"Password", EncryptData(password->text)}});
        done({"密码已修改", "Password changed"});
    }
};

class RealnameLayer : public FormLayer {
public:
    RealnameLayer() {
        name = &Field({"姓名", "Name"});
        number = &Field({"身份证号", "ID number"}, {.limit = 18});
        Send(submitName, [this] { return submit(); });
        elements.Button({"退出游戏", "Quit Game"}, QuitGame);
    }

private:
    Entry *name, *number;

    Routine submit() {
        std::string idNo = trimmed(number->text);
        co_await AskAccounts(realnamePath, {{"UserId", std::to_string(home().UserID)}, {"Name", trimmed(name->text)}, {"IdNo", idNo}});
        home().IdNo = idNo;
        done({"实名认证成功", "Real-name check passed"});
    }
};

// The practice world

using Fields = std::map<std::string, std::string>;

Account* accountOf(const std::string& name) {
    for (auto& [id, account] : practice().accounts)
        if (account.name == name) return &account;
    return nullptr;
}
// Who plays alone and has never named a phone does so now, so that no role is lost with a password.
Account& withPhone(Fields& fields) {
    auto* account = accountOf(fields["Account"]);
    if (!account) throw Refusal{{"没有这个账号", "There is no such account"}};
    if (account->phone.empty()) account->phone = fields["Phone"];
    if (account->phone != fields["Phone"]) throw Refusal{{"这个手机号没有绑定该账号", "This phone is not bound to the account"}};
    return *account;
}

void regist(Fields& fields) {
    auto& accounts = practice().accounts;
    if (fields["Account"].empty()) throw Refusal{{"请输入账号", "Enter your account name"}};
    if (accountOf(fields["Account"]))
        throw Refusal{{"这个账号已被注册，请换一个", "This account name is taken, choose another one"}};
    u32 id = accounts.empty() ? 1001 : accounts.rbegin()->first + 1;
    accounts[id] = {.id = id, .name = fields["Account"], .password = {fields["Password"]}, .bankPassword = {fields["Password"]}};
}
void resetPassword(Fields& fields) {
    auto& account = withPhone(fields);
    checkCode(account, fields["Code"]);
    account.password.text = fields["Password"];
}
}

void registration(Feature& f) {
    f.screen<RegistLayer>("Regist");
    f.screen<ForgotPasswordLayer>("ForgotPassword");
    f.screen<RealnameLayer>("Realname");
    answerAccounts(f, registerPath, regist);
    answerAccounts(f, sendCodePath, [](auto& fields) { textCode(withPhone(fields)); });
    answerAccounts(f, resetPath, resetPassword);
    answerAccounts(f, realnamePath, [](auto& fields) {
        auto account = practice().accounts.find(u32(std::atoll(fields["UserId"].c_str())));
        if (account == practice().accounts.end()) throw Refusal{{"请先登录", "Log in first"}};
        account->second.idNo.text = fields["IdNo"];
    });
}
