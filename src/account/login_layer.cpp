#include "account/login_layer.hpp"

#include "account/account_service.hpp"
#include "account/entering.hpp"
#include "account/form.hpp"
#include "account/saved_accounts.hpp"
#include "core/audio.hpp"
#include "core/digest.hpp"
#include "core/music.hpp"
#include "core/settings.hpp"
#include "core/speech.hpp"
#include "data/table.hpp"
#include "game/feature.hpp"
#include "ui/dialogs.hpp"

namespace {
struct ServerRow {
    int id;
    std::string ip;
    int port;
    Text name;
    bool debug;
};
Table<ServerRow> serverTable{"Server", {"ID", "IP", "Port", "Name", "Debug"}};

enum { accountRow, passwordRow, rememberRow, serverRow, loginRow };
}

LoginLayer::LoginLayer() {
    standsAlone = wakes = true;
    credentials();
    accounts();
    services();
    languages();
    elements.Button({"退出游戏", "Quit Game"}, QuitGame);
}

void LoginLayer::Init() {
    LeaveWorld();
    auto saved = savedAccounts();
    if (!saved.empty()) account.text = saved.front();
    PlayBgMusic("login");
    PlayAudio(finishSound);
    findServers();
    begin();
    if (!prefs().GestureEnable) TellSilence();
    if (saved.empty()) {
        Text how{"欢迎来到墨川。左右切换，上确定，下返回。", "Welcome to Driftmoor. Left and right move, up confirms, down goes back. "};
        PlayQueueTextSound(HasAccounts() ? how + Text{"已经有账号的话，向左能找到它", "If you have an account already, go left to it"} : how);
    }
}

void LoginLayer::findServers() {
    if (std::string only = settings().text("server"); !only.empty()) servers = {{only, only}};
    else if (!settings().text("server_list").empty()) run(RequestServerList());
    else
        for (auto& row : serverTable.all())
            if (!row.debug || !settings().on("check_update")) servers.push_back({row.ip + ":" + std::to_string(row.port), row.name});
}

void LoginLayer::begin() {
    bool isNew = savedAccounts().empty() && name().empty() && HasAccounts();
    focus.JumpToLayer(elements, isNew ? registerRow : name().empty() ? accountRow : digest().empty() ? passwordRow : loginRow);
}

// What one logs in with

void LoginLayer::credentials() {
    account.ended = [this] { begin(); };
    password.ended = [this] { focus.JumpToLayer(elements, loginRow); };
    elements.Input(accountName, account);
    auto& saved = elements.Input(passwordName, password);
    saved.control = [this, usual = saved.control] {
        bool isSaved = password.text.empty() && !digest().empty();
        return isSaved ? Text{"输入框，已保存，点击输入", " Input box, saved, click to type"} : usual();
    };
    elements.Toggle({"记住密码", "Remember password"}, [this] { return remembers(); }, [this](bool on) { remember = on; });
    serverList();
    elements.Button({"登录", "Log in"}, [this] { OnLogin(); }).Enabled([this] { return awaited != login; });
}

void LoginLayer::serverList() {
    auto words = [this] { return Text{"服务器：{0}", "Server: {0}"}(server() ? server()->name : Text()); };
    auto choose = [this](auto& chosen) {
        prefs().ServerName = chosen.name.str();
        focus.JumpToLayer(elements);
    };
    auto& list = elements.List(words, [this]() -> auto& { return servers; }, &Server::address, &Server::name, choose);
    list.press = [this] {                               // once more, where they couldn't be fetched
        if (servers.empty() && awaited == nothing && !settings().text("server_list").empty()) run(RequestServerList());
    };
}

void LoginLayer::accounts() {
    auto idle = [this] { return awaited != login; };
    auto isSaved = [this] {
        auto saved = savedAccounts();
        return std::ranges::find(saved, name()) != saved.end();
    };
    elements.List({"已保存账号", "Saved accounts"}, savedAccounts, std::identity(), std::identity(), [this](auto& name) { choose(name); })
        .When([] { return !savedAccounts().empty(); });
    elements.Button({"删除已保存账号", "Delete saved account"}, [this] { run(OnDelAccount(name())); }).When(isSaved);
    auto form = [](const std::string& which, const std::string& name) { HasAccounts() ? void(open(which, name)) : noAccounts(); };
    registerRow = int(elements.children.size());
    elements.Button({"注册账号", "Register"}, [=] { form("Regist", ""); }).Enabled(idle);
    elements.Button({"忘记密码", "Forgot password"}, [=, this] { form("ForgotPassword", name()); }).Enabled(idle);
}

std::string LoginLayer::digest() const { return password.text.empty() ? savedPassword(name()) : EncryptData(password.text); }
bool LoginLayer::remembers() const { return remember.value_or(!savedPassword(name()).empty()); }

const LoginLayer::Server* LoginLayer::server() const {
    std::string wanted = prefs().ServerName;
    auto found = std::ranges::find_if(servers, [&](auto& each) { return each.name.zh == wanted || each.name.en == wanted; });
    return found != servers.end() ? &*found : servers.empty() ? nullptr : &servers.front();
}

void LoginLayer::choose(const std::string& saved) {
    account.text = saved;
    password.text.clear();
    remember.reset();
    begin();
}

void LoginLayer::registered(const std::string& name, const std::string& typed) {
    account.text = name;
    password.text = typed;
    focus.JumpToLayer(elements, loginRow, false);
}

Routine LoginLayer::OnDelAccount(std::string saved) {
    co_await CreateMakeSure(Text{"确定删除已保存的账号{0}吗？", "Delete the saved account {0}?"}(saved));
    forgetAccount(saved);
    begin();
}

// Logging in

void LoginLayer::OnLogin() {
    struct {
        bool isThere;
        int row;
        Text missing;
    } needed[] = {{!name().empty(), accountRow, {"请输入账号", "Enter your account name"}},
        {!digest().empty(), passwordRow, {"请输入密码", "Enter your password"}},
        {server() != nullptr, serverRow, {"请选择服务器", "Choose a server"}}};
    for (auto& [isThere, row, missing] : needed)
        if (!isThere) {
            focus.JumpToLayer(elements, row);
            return Msg(missing);
        }
    home().Account = name();
    home().Password = digest();
    home().SOCKET_URL = server()->address;
    awaited = login;
    run(tellSlow());
    LoginDriftmoor(false);
}

Routine LoginLayer::tellSlow() {                        // most servers are quicker than that
    co_await wait(0.5);
    if (awaited == login) PlayTextSound({"正在登录", "Logging in"});
}

void LoginLayer::OnLoggedIn() { saveAccount(home().Account, remembers() ? home().Password : ""); }

void LoginLayer::OnLoginFailed() { awaited = nothing; }

bool LoginLayer::OnLost() {
    auto failed = std::exchange(awaited, nothing);
    if (failed == login) Msg({"无法连接服务器，请重试", "The server can't be reached, try again"});
    if (failed == list) Msg({"获取服务器列表失败", "The list of servers didn't come"});
    return failed != nothing;
}

Routine LoginLayer::RequestServerList() {
    awaited = list;
    net().open(settings().text("server_list"));
    auto reply = co_await net().ask<ServerList>({}, Wait::quiet);
    for (auto& each : reply.servers) servers.push_back({each.ip + ":" + std::to_string(each.port), each.name});
    awaited = nothing;
    net().close();
    if (screens().Top() == this && elements.current == serverRow) focus.ExecuteCurAction();
}

// What else one may need here

void LoginLayer::services() {
    elements.Button({"公告", "Notice"}, [] { open("Notice"); });
    elements.Button({"帮助", "Help"}, [] { open("Help"); });
    elements.Button({"TTS朗读设置", "TTS Settings"}, [] { open("TtsSetting"); });
}

void LoginLayer::languages() {
    auto& p = prefs();
    auto useEnglish = [&p](bool on) {
        p.IsUseEnglish = on;
        Msg(on ? "已使用英语，重启游戏后生效。English has been used. It will take effect after restarting the game"
               : "已使用中文，重启游戏后生效。Chinese has been used. It will take effect after restarting the game");
    };
    elements.Toggle("Use English，使用英语", [&p] { return p.IsUseEnglish.get(); }, useEnglish);
    elements.Toggle({"繁体中文", "Traditional Chinese"}, [&p] { return p.IsUseTraditional.get(); }, [&p](bool on) { p.IsUseTraditional = on; });
    elements.Toggle({"显示图像", "Show Graphics"}, [&p] { return p.GraphicsEnable.get(); }, [](bool) { SetGraphicsEnable(); });
    elements.Button({"加入官方交流群", "Join the official chat group"}, [] { OpenAddress(settings().text("chat_group")); })
        .When([] { return !settings().text("chat_group").empty(); });
}
