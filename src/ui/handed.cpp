#include "ui/handed.hpp"

#include <algorithm>

std::vector<Handed> handed::parted(const std::string& argument, int count) {
    std::vector<Handed> values;
    for (size_t from = 0; int(values.size()) < count;) {
        size_t end = int(values.size()) + 1 < count ? argument.find(gap, from) : argument.npos;
        values.push_back({argument.substr(std::min(from, argument.size()), end - from)});
        from = end == argument.npos ? end : end + 1;
    }
    return values;
}
