#pragma once
#include "client.hpp"
#include "account/entering.hpp"
#include "player.hpp"

// Somebody who logs in, and stands where he stood.
struct Returning : Client {
    const std::string digest = std::string(32, 'd');

    explicit Returning(const std::string& settings = "{}") : Client({}, settings) {
        heard("open Login");
        practice().accounts[1001] = {.id = 1001, .name = "bob", .password = {digest}};
        practice().roles[70001] = {.id = 70001, .name = "Ann", .account = 1001, .level = 12, .map = MapId::town};
    }
    std::string enter() {
        home().Account = "bob", home().Password = digest, home().SOCKET_URL = "practice:0";
        LoginDriftmoor(false);
        heard("wait 0.5");
        LoginDriftmoorRole(70001);
        return heard("wait 1");
    }
};
