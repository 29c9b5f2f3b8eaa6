#include "core/chance.hpp"

#include "platform/platform.hpp"

#include <map>

namespace {
unsigned luck = 0;                                      // of this game; a script's is always the same
std::map<std::string, Chance, std::less<>> chains;      // by file
}

Chance::Chance(std::string_view name) {
    std::seed_seq seed(name.begin(), name.end());
    chain.seed(seed);
    chain.seed(unsigned(chain()) ^ luck);
}

int Any(int n, std::source_location caller) {
    std::string_view file = caller.file_name();
    file.remove_prefix(file.rfind('/') + 1);
    auto own = chains.find(file);
    if (own == chains.end()) own = chains.emplace(file, Chance(file)).first;
    return own->second.Any(n);
}

void BeginChance() {
    chains.clear();
    luck = unsigned(platform().Any(std::numeric_limits<int>::max()));
}
