#include "account/phone_form.hpp"

#include "core/chance.hpp"
#include "core/speech.hpp"
#include "practice/practice.hpp"

void PhoneForm::phoneFields() {
    phone = &Field({"手机号", "Phone number"}, {.limit = 15, .digits = true});
    elements.Button({"获取验证码", "Get verification code"}, [this] { run(askForCode()); });
    code = &Field({"验证码", "Verification code"}, {.limit = 10, .digits = true});
    password = &NewPassword({"新密码", "New password"}, {"再次输入新密码", "Repeat new password"});
    Send(submitName, [this] { return submit(); });
}

Routine PhoneForm::askForCode() {
    if (phone->text.empty()) co_return Msg({"请输入手机号", "Enter your phone number"});
    co_await sendCode();
    Msg({"验证码已发送", "Verification code sent"});
}

void textCode(Account& account) {
    account.code.text = std::to_string(100'000 + Any(900'000));
    practice().run([](std::string code) -> Routine {
        co_await wait(2);
        Msg(Text{"收到短信：验证码{0}", "Text message: your verification code is {0}"}(code));
    }(account.code.text));
}

void checkCode(Account& account, const std::string& typed) {
    if (account.code.text.empty() || account.code.text != typed) throw Refusal{{"验证码错误", "Wrong verification code"}};
    account.code.text.clear();
}
