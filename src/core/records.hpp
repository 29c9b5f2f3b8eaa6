#pragma once
#include <memory>
#include <vector>

// What somebody has, one record of each kind, there as soon as it is asked for. Features declare the kinds, and no list names
// them all: when one changes, only who uses it is compiled again.
class Records {
public:
    template <class T> T& get(auto first, const auto&... of) {          // first: what it begins as
        if (!has<T>()) {
            auto record = std::make_shared<T>(first(of...));
            if (all.size() <= std::size_t(number<T>)) all.resize(number<T> + 1);
            all[number<T>] = std::move(record);
        }
        return *static_cast<T*>(all[number<T>].get());
    }
    template <class T> bool has() const { return std::size_t(number<T>) < all.size() && all[number<T>]; }

    Records() = default;
    Records(Records&&) = default;
    Records& operator=(Records&&) = default;

private:
    static inline int kinds = 0;
    template <class T> static inline const int number = kinds++;
    std::vector<std::shared_ptr<void>> all;
};
