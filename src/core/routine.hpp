#pragma once
#include <coroutine>
#include <exception>
#include <functional>
#include <list>
#include <memory>
#include <optional>
#include <utility>

enum class Ready { no, yes, never };        // never: what was waited for will not come, and the routine ends here

// What an answer leads to that comes after the player has given up waiting for it and gone on to something else. It is written down
// and told, but opens and closes no screen, moves no focus, asks no question and makes nobody wait. Where it has to all the same, a
// `Late anyway(false);` stands in front; it holds up to the next co_await.
class Late {
public:
    explicit Late(bool late) : before(std::exchange(is, late)) {}
    ~Late() { is = before; }
    Late(const Late&) = delete;
    static inline bool is = false;

private:
    bool before;
};

struct Expected {                                       // an answer
    static constexpr double patience = 7;               // seconds: then the player hears that none has come
    bool isServers = false;                             // else the player gives it
    bool isOverdue = false;                             // nobody counts on it any more
};

// What every routine keeps, whatever it gives in the end.
struct RoutineState {
    // A routine as whoever it awaits knows it.
    class Handle {
    public:
        template <class Promise> Handle(std::coroutine_handle<Promise> handle) : handle(handle), state(&handle.promise()) {}
        operator std::coroutine_handle<>() const { return handle; }
        RoutineState& promise() const { return *state; }

    private:
        std::coroutine_handle<> handle;
        RoutineState* state;
    };

    RoutineState* root = this;                          // the started routine that everything here runs for
    std::coroutine_handle<> caller;
    std::exception_ptr error;

    // Of the root alone
    std::coroutine_handle<> current;                    // goes on next
    std::function<Ready()> ready, wanted;               // has what it waits for come · is it still wanted
    std::weak_ptr<Expected> awaited;                    // the answer that it waits for
    bool runs = false, ends = false;                    // right now · before it runs again
    bool isLate = Late::is, isPatient = true;           // who isn't patient ends once an answer is overdue
    bool hasOutlived = false;                           // its screen, which has closed before the server's answer came

    struct Return {
        bool await_ready() noexcept { return false; }
        std::coroutine_handle<> await_suspend(Handle ended) noexcept {
            auto& state = ended.promise();
            return state.caller ? state.root->current = state.caller : std::noop_coroutine();
        }
        void await_resume() noexcept {}
    };
    std::suspend_always initial_suspend() noexcept { return {}; }
    Return final_suspend() noexcept { return {}; }
    void unhandled_exception() { error = std::current_exception(); }
};
template <class T> struct RoutineResult {
    std::optional<T> result;
    void return_value(T value) { result = std::move(value); }
    T take() { return std::move(*result); }
};
template <> struct RoutineResult<void> {
    void return_void() {}
    void take() {}
};

// Something that takes time. It runs on the main thread and goes on in a later tick. One that gives a value is awaited:
//     RoutineFor<int> price(Good good) { …; co_return coins; }
template <class T> class [[nodiscard]] RoutineFor {
public:
    struct promise_type : RoutineState, RoutineResult<T> {
        RoutineFor get_return_object() { return RoutineFor(std::coroutine_handle<promise_type>::from_promise(*this)); }
    };
    using Handle = RoutineState::Handle;

    RoutineFor(RoutineFor&& other) noexcept : handle(std::exchange(other.handle, {})) {}
    RoutineFor& operator=(RoutineFor&&) = delete;
    ~RoutineFor() {
        Late kept(Late::is);                            // one that lies in it would bring back what held when it began
        if (handle) handle.destroy();
    }

    bool tick() {                                       // false when it is over; throws what the routine threw
        auto& state = handle.promise();
        Ready wanted = state.ends ? Ready::never : state.wanted ? state.wanted() : Ready::no;
        if (wanted == Ready::never) {
            if (auto answer = state.awaited.lock()) answer->isOverdue = true;
            return false;
        }
        state.runs = true;                              // also while it asks: what it attempts runs then
        Ready ready = state.ready ? state.ready() : Ready::yes;
        if (state.ends || ready != Ready::yes) return state.runs = false, !state.ends && ready == Ready::no;
        state.ready = nullptr, state.awaited.reset();
        Late late(state.isLate && wanted != Ready::yes);
        (state.current ? state.current : handle).resume();
        state.runs = false;
        if (handle.done()) await_resume();
        return !handle.done();
    }
    RoutineFor impatient() && {                         // nothing that it does is worth a late answer
        handle.promise().isPatient = false;
        return std::move(*this);
    }
    RoutineFor asLongAs(std::function<Ready()> wanted) && {         // yes: whoever waits for it is never too late; never: it ends
        handle.promise().wanted = std::move(wanted);
        return std::move(*this);
    }
    bool end() {                                        // false if it runs right now: then it ends where it next waits
        handle.promise().ends = true;
        return !handle.promise().runs;
    }
    bool outlives() {                                   // its screen: what comes of a question to the server is told all the same
        auto& state = handle.promise();
        auto answer = state.awaited.lock();
        bool onlyLeads = bool(state.wanted);            // to where the player isn't any more
        if (answer && answer->isServers && !onlyLeads) state.isLate = state.hasOutlived = true;
        return state.hasOutlived;
    }

    // Awaited by another routine, which goes on when this one has ended.
    bool await_ready() const { return false; }
    std::coroutine_handle<> await_suspend(Handle caller) {
        auto& state = handle.promise();
        state.caller = caller;
        state.root = caller.promise().root;
        return state.root->current = handle;
    }
    T await_resume() {
        if (auto error = handle.promise().error) std::rethrow_exception(error);
        return handle.promise().take();
    }

private:
    explicit RoutineFor(std::coroutine_handle<promise_type> handle) : handle(handle) {}
    std::coroutine_handle<promise_type> handle;
};
using Routine = RoutineFor<void>;

// A routine that keeps what it was made with as long as it runs: what a lambda has captured, the row that was pressed.
template <class Act, class... Given> auto held(Act act, Given... given) -> std::invoke_result_t<Act&, const Given&...> {
    co_return co_await std::invoke(act, std::as_const(given)...);
}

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
inline Until never() { return {[] { return Ready::never; }}; }          // co_await never(): the routine ends here
inline Until until(std::function<bool()> holds) {
    return {[holds = std::move(holds)] { return holds() ? Ready::yes : Ready::no; }};
}

// The answer to a question. A question that is closed without an answer ends the routine that asked.
template <class T> class Answer {
public:
    void give(T value) const {
        slot->isLate = Late::is;
        slot->value = std::move(value);
    }
    bool awaited() const { return slot.use_count() > 1; }        // asked by whoever will give it
    std::shared_ptr<Expected> expected() const { return slot; }

    bool await_ready() { return false; }
    void await_suspend(Routine::Handle handle) {
        auto& root = *handle.promise().root;
        root.current = handle;
        root.awaited = slot;
        root.ready = [this, &root] {
            root.isLate |= slot->isLate;
            if (slot->value) return Ready::yes;
            return slot.use_count() == 1 || (slot->isOverdue && !root.isPatient) ? Ready::never : Ready::no;
        };
    }
    T await_resume() { return std::move(*slot->value); }

private:
    struct Slot : Expected {
        std::optional<T> value = {};
        bool isLate = false;
    };
    std::shared_ptr<Slot> slot = std::make_shared<Slot>();
};

// Routines of one owner: a screen, a map, a battle, the game. They end with it, but for those that outlive a screen; one that throws ends alone.
class Routines {
public:
    void start(Routine routine);
    void tick();
    void clear() {                                      // one of them may ask for it
        running.remove_if([](auto& routine) { return routine.end(); });
    }
    bool outlive() {                                    // their screen, which has closed: true if one of them does
        running.remove_if([](auto& routine) { return !routine.outlives(); });
        return !running.empty();
    }

private:
    std::list<Routine> running;
};

// Runs a routine to its end, or to where a refusal or a closed question ended it; who awaits this goes on either way.
Until attempt(Routine routine);
template <class T> Until attempt(Answer<T> answer) {
    return attempt([](Answer<T> answer) -> Routine { co_await answer; }(std::move(answer)));
}
