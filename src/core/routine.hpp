#pragma once
#include <coroutine>
#include <exception>
#include <functional>
#include <list>
#include <memory>
#include <optional>
#include <utility>

enum class Ready { no, yes, never };        // never: what was waited for will not come, and the routine ends here

// Something that takes time. It runs on the main thread and goes on in a later tick.
class [[nodiscard]] Routine {
public:
    struct promise_type;
    using Handle = std::coroutine_handle<promise_type>;

    struct promise_type {
        promise_type* root = this;                      // the started routine that everything here runs for
        std::coroutine_handle<> caller, current;        // current and ready are used in the root only
        std::function<Ready()> ready;
        std::exception_ptr error;

        struct Return {
            bool await_ready() noexcept { return false; }
            std::coroutine_handle<> await_suspend(Handle ended) noexcept {
                auto& promise = ended.promise();
                return promise.caller ? promise.root->current = promise.caller : std::noop_coroutine();
            }
            void await_resume() noexcept {}
        };
        Routine get_return_object() { return Routine(Handle::from_promise(*this)); }
        std::suspend_always initial_suspend() noexcept { return {}; }
        Return final_suspend() noexcept { return {}; }
        void return_void() {}
        void unhandled_exception() { error = std::current_exception(); }
    };

    Routine(Routine&& other) noexcept : handle(std::exchange(other.handle, {})) {}
    Routine& operator=(Routine&&) = delete;
    ~Routine() {
        if (handle) handle.destroy();
    }

    bool tick();                                        // false when it is over; throws what the routine threw

    // Awaited by another routine, which goes on when this one has ended.
    bool await_ready() const { return false; }
    Handle await_suspend(Handle caller) {
        auto& promise = handle.promise();
        promise.caller = caller;
        promise.root = caller.promise().root;
        promise.root->current = handle;
        return handle;
    }
    void await_resume() {
        if (auto error = handle.promise().error) std::rethrow_exception(error);
    }

private:
    explicit Routine(Handle handle) : handle(handle) {}
    Handle handle;
};

// co_await until([&] { return doorOpen; });
struct Until {
    std::function<Ready()> ready;
    bool await_ready() { return ready() == Ready::yes; }
    void await_suspend(Routine::Handle handle) {
        auto& root = *handle.promise().root;
        root.current = handle;
        root.ready = ready;
    }
    void await_resume() {}
};
inline Until until(std::function<bool()> holds) {
    return {[holds = std::move(holds)] { return holds() ? Ready::yes : Ready::no; }};
}

// The answer to a question. A question that is closed without an answer ends the routine that asked.
template <class T> class Answer {
public:
    void give(T value) const { *slot = std::move(value); }
    bool awaited() const { return slot.use_count() > 1; }        // asked by whoever will give it

    bool await_ready() { return false; }
    void await_suspend(Routine::Handle handle) {
        auto& root = *handle.promise().root;
        root.current = handle;
        root.ready = [this] { return *slot ? Ready::yes : slot.use_count() == 1 ? Ready::never : Ready::no; };
    }
    T await_resume() { return std::move(**slot); }

private:
    std::shared_ptr<std::optional<T>> slot = std::make_shared<std::optional<T>>();
};

// Routines of one owner: a screen, a map, a battle, the game. They end with it; one that throws ends alone.
class Routines {
public:
    void start(Routine routine);
    void tick();
    void clear() { running.clear(); }

private:
    std::list<Routine> running;
};

// Runs a routine to its end, or to where a refusal or a closed question ended it; who awaits this goes on either way.
Until attempt(Routine routine);
