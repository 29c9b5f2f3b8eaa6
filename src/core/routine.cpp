#include "core/routine.hpp"

#include "platform/log.hpp"

namespace {
bool goesOn(Routine& routine) {
    try {
        return routine.tick();
    } catch (const std::exception& error) {
        LogError(std::string("a routine ended with: ") + error.what());
    } catch (...) {
        LogError("a routine ended with an unknown error");
    }
    return false;
}
}

void Routines::start(Routine routine) {
    auto started = running.insert(running.end(), std::move(routine));
    if (!goesOn(*started)) running.erase(started);
}

void Routines::tick() {
    for (auto routine = running.begin(); routine != running.end();)
        routine = goesOn(*routine) ? std::next(routine) : running.erase(routine);
}

Until attempt(Routine routine) {
    auto inner = std::make_shared<Routine>(std::move(routine).impatient());
    return {[inner] { return goesOn(*inner) ? Ready::no : Ready::yes; }};
}
