// Renders the recipes of content/sounds, as far as they or the code that renders them have changed.
#include "pack.hpp"
#include "synth.hpp"

#include <algorithm>
#include <atomic>
#include <fstream>
#include <malloc.h>
#include <map>
#include <mutex>
#include <sstream>
#include <thread>

namespace fs = std::filesystem;

namespace {
size_t codeVersion() {                          // of all that decides how a recipe sounds
    std::ostringstream code;
    fs::path here = fs::read_symlink("/proc/self/exe").parent_path() / fs::path(__FILE__).parent_path();        // relative to the build folder
    for (auto* file : {"acoustics.cpp", "acoustics.hpp", "instruments.cpp", "recipe.cpp", "speech.cpp", "synth.cpp"})
        code << std::ifstream(here / file).rdbuf();
    return std::hash<std::string>()(code.str());
}

struct Job {                                    // a file to make
    std::string file;                           // below the packed content
    const SoundRecipe* recipe;
    std::string name;
    bool english = false;

    size_t version(size_t code) const { return std::hash<std::string>()(std::to_string(code) + name + recipe->text); }
};

std::vector<Job> jobs(const SoundRecipes& recipes) {
    std::vector<Job> out;
    for (auto& recipe : recipes)
        for (auto& name : recipe.names) {
            if (recipe.folder.empty() || recipe.faulty) continue;
            bool lasting = recipe.music || recipe.folder.starts_with("Voice");      // what is short starts faster unpacked
            std::string file = recipe.folder + "/" + name + (lasting ? ".ogg" : ".wav");
            out.push_back({file, &recipe, name});
            if (std::ranges::any_of(recipe.layers, [](auto& layer) { return !layer.says[1].empty(); }))
                out.push_back({"English/" + file, &recipe, name, true});
        }
    std::ranges::stable_partition(out, [](auto& job) { return job.recipe->music; });        // what takes longest comes first
    return out;
}

std::map<std::string, size_t> readList(const fs::path& list) {
    std::map<std::string, size_t> out;
    std::ifstream in(list);
    size_t version = 0;
    for (std::string file; in >> version >> file;) out[file] = version;
    return out;
}

void make(const fs::path& file, const Job& job) {
    fs::create_directories(file.parent_path());
    if (!writeSound(file, renderSound(*job.recipe, job.name, job.english))) throw std::runtime_error(file.string() + " can't be written");
}
}

// Beside the sounds lies what they were made from, and under which licence.
void tellSources(Pack& pack, const SoundSources& sources, const SoundRecipes& recipes) {
    for (auto& source : sources.all()) {
        std::string text = source->package + ", " + source->licence + ". These sounds are made from its recordings:\n";
        for (auto& recipe : recipes)
            for (auto& name : recipe.names)
                if (!recipe.folder.empty() && recipe.sources.contains(source.get())) text += recipe.folder + "/" + name + "\n";
        pack.write("Licences/" + source->package + ".txt", text + "\n" + whole(source->folder / "usr/share/doc" / source->package / "copyright"));
    }
}

void packSounds(Pack& pack) {
    SoundSources sources(pack);
    if (!sources.complete) return;
    auto recipes = readRecipes(pack, sources);
    tellSources(pack, sources, recipes);
    size_t code = codeVersion();
    fs::path list = pack.out / "sounds.made";
    auto before = readList(list), made = decltype(before)();
    std::vector<Job> changed;
    for (auto& job : jobs(recipes)) {
        auto known = before.find(job.file);
        if (known != before.end() && known->second == job.version(code) && fs::exists(pack.out / job.file)) made.insert(*known);
        else changed.push_back(job);
    }

    for (int limit : {M_MMAP_THRESHOLD, M_TRIM_THRESHOLD}) mallopt(limit, 1 << 30);         // long sounds come and go by the hundred: the memory is kept
    std::mutex mutex;
    std::atomic<size_t> next = 0;
    auto work = [&] {
        for (size_t i; (i = next++) < changed.size();) {
            const Job& job = changed[i];
            std::string wrong;
            try {
                make(pack.out / job.file, job);
            } catch (const std::exception& error) {
                wrong = error.what();
            }
            std::lock_guard lock(mutex);
            if (wrong.empty()) made[job.file] = job.version(code);
            else pack.fault(job.recipe->file, job.recipe->line, job.name + ": " + wrong);
        }
    };
    std::vector<std::jthread> workers;
    for (unsigned i = 0; i < std::thread::hardware_concurrency(); ++i) workers.emplace_back(work);
    workers.clear();

    std::ofstream out(list);
    for (auto& [file, version] : made) out << version << " " << file << "\n";
    for (auto& [file, version] : before) {
        if (made.contains(file)) continue;
        if (pack.faults) out << "0 " << file << "\n";           // perhaps its recipe comes back
        else fs::remove(pack.out / file);
    }
}
