#pragma once
#include "ui/screens.hpp"

// Where the game begins: account, password and server, and what one may need before one plays.
class LoginLayer : public GameBase {
public:
    static constexpr bool isEntrance = true;
    LoginLayer();
    void Init() override;

    void registered(const std::string& name, const std::string& typed);        // a new account, with which one can log in at once
    std::string address() const { return server() ? server()->address : ""; }             // of the chosen server
    void OnLoggedIn();                                  // the server knows the account
    void OnLoginFailed();                               // it has said why
    bool OnLost();                                      // there is no server to say why; false: it was none of this screen's matters

private:
    struct Server {
        std::string address;
        Text name;
    };
    std::vector<Server> servers;
    Entry account, password{.hidden = true};
    std::optional<bool> remember;                       // once the player has switched it
    enum { nothing, login, list } awaited = nothing;
    int registerRow = 0;                                // where somebody begins who has never played here

    std::string name() const { return trimmed(account.text); }
    std::string digest() const;                         // of the typed password, else of the saved one
    bool remembers() const;
    const Server* server() const;                       // the chosen one

    void credentials();
    void serverList();
    void accounts();
    void services();
    void languages();
    void findServers();
    void begin();                                       // where the next thing to do is
    void choose(const std::string& saved);
    void OnLogin();
    Routine tellSlow();
    Routine OnDelAccount(std::string account);
    Routine RequestServerList();
};
