#include "core/prefs.hpp"

GamePrefs::GamePrefs(const std::filesystem::path& home, System system)
    : store(home / "prefs.json"), secrets(store, home / "prefs.key"), IsUseEnglish(store, "IsUseEnglish", system == System::english),
      IsUseTraditional(store, "IsUseTraditional", system == System::traditional) {}
