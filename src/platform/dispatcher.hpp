#pragma once
#include "platform/reading.hpp"

#include <atomic>
#include <memory>
#include <set>
#include <thread>
#include <vector>

// The machine's other voices, which speech-dispatcher offers. They are heard without our mixer. Connecting can take seconds or
// hang, so it has a thread of its own; nothing here waits longer than it says.
class Dispatcher {
public:
    Dispatcher();
    ~Dispatcher();
    Dispatcher(const Dispatcher&) = delete;

    enum State { connecting, stands, gone };
    State state() const { return now; }
    std::vector<std::string> engines() const { return now == stands ? names : std::vector<std::string>(); }
    bool speaks(const std::string& engine, const std::string& text, bool english) const;        // the text's language
    // An engine that isn't known is the first one. The result ends before this object does.
    std::unique_ptr<Reading> read(const std::string& text, const Manner& how);

private:
    struct Text;
    std::atomic<State> now = connecting;
    std::atomic<bool> over = false;
    std::vector<std::string> names;
    std::set<std::pair<std::string, std::string>> foreign;          // engines, each with a language that it hasn't
    int line = -1;
    std::string received;                   // what has come and isn't read yet
    int owed = 0;                           // answers that nobody waits for
    std::thread starter;

    void connect();
    [[noreturn]] void fail(const std::string& why);
    bool dial(const std::string& address);
    void send(const std::string& text);
    std::optional<std::string> next(int milliseconds);
    std::vector<std::string> ask(const std::string& command, bool mayRefuse = false);           // the answer's lines; throws when it is late or a refusal
    void learnLanguages(const std::string& engine);
};
