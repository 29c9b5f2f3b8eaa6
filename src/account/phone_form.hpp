#pragma once
#include "account/form.hpp"

// Who holds the phone may set a new password: the code that is sent there proves it.
class PhoneForm : public FormLayer {
protected:
    Entry *phone, *code, *password;

    void phoneFields();
    virtual Routine sendCode() = 0;
    virtual Routine submit() = 0;

private:
    Routine askForCode();
};

// The practice world's phones ring within the client.
struct Account;
void textCode(Account& account);
void checkCode(Account& account, const std::string& typed);     // refuses a wrong one; each counts once
