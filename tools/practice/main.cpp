#include "game/environment.hpp"
#include "platform/language.hpp"
#include "platform/transcript.hpp"
#include "web_pages.hpp"

#include <iostream>

namespace {
constexpr const char* help = R"(The practice server for clients outside this program, on this machine.

  practice [--port PORT] [--web PORT] [--home DIR] [--config FILE]

  --port PORT    without it, any that is free; the address is printed at the start, for the client's setting "server"
  --web PORT     the same for the web pages, where accounts are registered; for the setting "web"
  --home DIR     where it keeps what it has to keep
  --config FILE  the settings file: sign_key, disturbances
)";

struct Phone : Transcript {                             // nobody plays here, yet verification codes are to be read
    using Transcript::Transcript;
    void show(const std::string& message) override { std::cout << message << std::endl; }
};
}

int main(int count, char** words) {
    std::map<std::string, std::string> given{
        {"--port", "0"}, {"--web", "0"}, {"--home", std::filesystem::temp_directory_path() / "driftmoor-practice"}, {"--config", ""}};
    for (int i = 1; i < count; i += 2) {
        if (i + 1 == count || !given.contains(words[i])) return std::cerr << help, 2;
        given[words[i]] = words[i + 1];
    }
    std::ostream nowhere(nullptr);
    Phone phone(nowhere);
    try {
        GameEnvironment game({.home = given["--home"],
            .config = given["--config"],
            .language = machineLanguage().starts_with("zh") ? GamePrefs::System::chinese : GamePrefs::System::english});
        gameData().open();
        std::cout << "127.0.0.1:" << practice().listen(std::atoi(given["--port"].c_str())) << std::endl;
        WebPages pages(std::atoi(given["--web"].c_str()));
        std::cout << pages.address() << std::endl;
        for (Pace pace;; pace.rest()) {
            phone.tick(gameTime());
            pages.pump();
            game.Update();
        }
    } catch (const std::exception& error) {
        std::cerr << error.what() << "\n";
        return 1;
    }
}
