#pragma once
#include "core/conductor.hpp"
#include "game/script.hpp"

#include <fstream>
#include <sstream>
#include <unistd.h>

inline void PrintTo(const Text& text, std::ostream* out) { *out << text.zh << " | " << text.en; }

// What the server says to everybody who plays: its answers, too, as if they had been asked for.
template <class M> void serverSays(const typename M::Reply& reply) {
    for (auto& visit : practice().visits) visit.send({.id = M::id, .body = body(reply)});
}

// A client in memory, for tests that a script alone can't write: heard("key Up\nkey Right") gives what is said then.
struct Client {
    struct Folder : std::filesystem::path {
        ~Folder() { std::filesystem::remove_all(*this); }
    } folder{std::filesystem::temp_directory_path() / ("driftmoor-test-" + std::to_string(getpid()))};         // outlives the game
    std::stringstream out;
    Transcript transcript{out};
    GameEnvironment game;
    Script script{game, transcript};

    explicit Client(Options options = {}, const std::string& settings = "{}") : game(fresh(std::move(options), settings)) {
        transcript.takesTime = false;
        Script::difference = {};                        // a test may change one side alone
    }

    std::string heard(const std::string& lines) {       // the words said, one a line
        out.str("");
        std::istringstream in(lines);
        conductor().acts();
        if (script.run(in)) throw std::runtime_error("a line of the script has failed: " + lines);
        std::string said;
        for (std::string line; std::getline(out, line);)
            for (auto* kind : {" say 0 ", " say 1 ", " queue 0 ", " queue 1 "})
                if (size_t at = line.find(kind); at != line.npos) said += line.substr(at + std::strlen(kind)) + "\n";
        out.clear();
        return said;
    }

private:
    Options fresh(Options options, const std::string& settings) const {
        std::filesystem::remove_all(folder);
        std::filesystem::create_directories(folder);
        options.home = folder;
        options.config = folder / "settings.json";
        std::ofstream(options.config) << settings;
        return options;
    }
};
