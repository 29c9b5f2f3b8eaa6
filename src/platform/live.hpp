#pragma once
#include <stdexcept>
#include <utility>

// A service of which one is alive at a time. It registers itself, so nobody hands it on.
template <class T> class Live {
public:
    Live(const Live&) = delete;
    Live& operator=(const Live&) = delete;

    static T& instance() {
        if (!alive) throw std::logic_error("a service was asked for that is not alive");
        return static_cast<T&>(*alive);
    }
    static bool exists() { return alive; }

protected:
    Live() : before(std::exchange(alive, this)) {}
    ~Live() {                       // the newest one stays, whichever ends first
        Live** newer = &alive;
        while (*newer != this) newer = &(*newer)->before;
        *newer = before;
    }

private:
    static inline Live* alive = nullptr;
    Live* before;
};
