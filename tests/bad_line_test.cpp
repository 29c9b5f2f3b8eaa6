#include "account/entering.hpp"
#include "client.hpp"
#include "game/feature.hpp"

#include <gtest/gtest.h>
#include <regex>

void bothSides(Feature& f);

// An evening of buying, forging, feeding and learning on a line that disturbs every fifth request: it or its answer is lost, it is refused,
// or answered twelve seconds late. The scripts stumble over what they don't find then; once the role has entered anew, the player's side
// still knows all that was paid and won.
TEST(BadLine, LeavesNothingWrongBehind) {
    auto scripts = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "../../tests/scripts";
    Client client({.language = GamePrefs::System::chinese}, R"({"disturbances": "each 5", "always_open": true})");
    Feature feature;
    bothSides(feature);
    auto difference = std::exchange(Script::difference, {});
    client.heard("open Login");
    std::string digest(32, 'd');
    practice().accounts[1001] = {.id = 1001, .name = "bob", .password = {digest}};
    practice().roles[70001] = {.id = 70001, .name = "云", .account = 1001, .map = 6};
    client.heard("# role: level 80, coins 900000, stones 900, spirits 9000, exp 500, 10100 20, 10101 90, 10111 90, 10121 90, 10200 40, 10205 1, 10002 2, 10401 4, "
                 "11001 5, 12002 3, 12003 30, 12004 12, 12005 3, 12006 2, 12007 30, 12301 3, 12302 20, 12303 30, 12306 1, 12412 20, 12413 3, 20104 20, 20113 300");
    home().Account = "bob", home().Password = digest, home().SOCKET_URL = "practice:0";
    LoginDriftmoor(false);
    client.heard("wait 1");
    LoginDriftmoorRole(70001);
    client.heard("wait 8");
    for (auto* name : {"bag", "equipment", "pets", "mounts", "skills", "partners", "pet_gear", "meridians", "coin_shop", "crafts", "exchange", "trading_house"}) {
        std::ifstream script(scripts / (std::string(name) + ".keys"));
        for (std::string line; std::getline(script, line);) {
            std::istringstream in(line);
            if (!line.starts_with("#") && !line.starts_with("open Guest") && !line.starts_with("clock")) client.script.run(in);
        }
        for (int i = 0; i < 25; ++i)                    // back to the world, and no to whoever asks something there
            client.heard(screens().Top()->name == "MyWorld" ? "wait 8" : screens().Top()->name.empty() ? "key Right\nkey Up\nwait 8" : "key Down\nwait 8");
        net().lose(Loss::network);
        client.heard("wait 120");
        EXPECT_TRUE(net().isCaughtUp()) << name << " can't be compared";
        static const std::regex petsGear("\n/gear/\\d+/\\d+/refineLv[^\n]*");        // told when one looks at it
        EXPECT_EQ(std::regex_replace(difference(), petsGear, ""), "") << name;
    }
}
