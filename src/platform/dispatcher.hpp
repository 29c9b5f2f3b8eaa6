#pragma once
#include "platform/reading.hpp"

#include <atomic>
#include <memory>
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
    // An engine that isn't known is the first one. The result ends before this object does.
    std::unique_ptr<Reading> read(const std::string& text, const Manner& how);

private:
    struct Text;
    std::atomic<State> now = connecting;
    std::atomic<bool> over = false;
    std::vector<std::string> names;
    int line = -1;
    std::string received;                   // what has come and isn't read yet
    int owed = 0;                           // answers that nobody waits for
    std::thread starter;

    void connect();
    [[noreturn]] void fail(const std::string& why);
    bool dial(const std::string& address);
    void send(const std::string& text);
    std::optional<std::string> next(int milliseconds);
    std::vector<std::string> ask(const std::string& command);       // the answer's lines; throws when it is late or a refusal
};
