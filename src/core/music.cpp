#include "core/music.hpp"

#include "core/prefs.hpp"
#include "core/text.hpp"
#include "platform/folders.hpp"
#include "platform/log.hpp"
#include "platform/platform.hpp"
#include "platform/sound_file.hpp"

#include <map>

namespace fs = std::filesystem;

namespace {
constexpr double shortest = 0.5, longest = 3600;        // seconds; what is outside was never meant as music

// Places without music of their own
const std::map<std::string, std::string> aliases = {
    {"jiayuan1", "m7"}, {"jiayuan2", "changlefang"}, {"huodong", "m8_1"}, {"binghuozhange", "qishatan"}, {"guijing", "mianhunzhidi"}, {"Fuben7", "Fuben1"},
    {"zuduibiwu", "m11"}, {"zhengqijue", "m11"}, {"yunchouweiwo", "m11"}, {"wushentan", "m11"}, {"zhanshendian", "m11"}, {"danrenbiwu", "m11"},
};

// 说明.txt in the folder of the player's own pieces, which tells their names
constexpr const char* explanation[] = {
    "在此目录下放入背景音乐文件可替换游戏中播放的游戏背景音乐，支持wav和ogg格式，建议使用wav格式，播放更加流畅",
    "Login=登录", "Fight1=战斗1", "Fight2=战斗2", "Fight3=战斗3", "Fight4=战斗4", "Fight5=战斗5", "Fight6=战斗6",
    "m1=玉虚山", "m2=月华林", "m3=潮音湖", "m4=火云山", "m5=无尘洞", "m7=落雪冰原", "m8=惊鸿岭", "m8_1=惊鸿岭寻找五行精元", "m9=烈焰谷", "m10=望月岛", "m11=战场", "m101=帮派",
    "jiayuan=家园草地", "jiayuan1=家园雪地", "jiayuan2=家园城镇",
    "Fuben1=凝光台", "Fuben2=迷情境", "Fuben3=一线天", "Fuben4=八门仙阵", "Fuben5=鬼塔求生", "Fuben6=宠物探险", "Fuben7=天机阁",
    "zhucheng=主城", "changlefang=长乐坊", "guanxingtai=观星台", "huashitang=话事堂", "huashitanghouyuan=话事堂后院", "huitianying=回天营", "huixinyuan=慧心院",
    "liuyizhidi=流溢之地", "mianhunzhidi=眠魂之地", "ningguangtai=凝光台外", "qishatan=七杀坛", "qishatan=食日台", "tonglingzhiye=通灵之野", "tongxintai=同心台",
    "wenchangge=文昌阁", "xianmenghudi=仙盟驻地", "yanwuchang=演武场", "yingyoulindi=影幽林地", "yinyuetai=饮月台", "yuezhaolin=月照林",
};

void explain(const fs::path& folder) {
    std::string text;
    for (auto* line : explanation) text += (text.empty() ? "" : "\r\n") + std::string(line);
    std::error_code failed;
    fs::create_directories(folder, failed);
    try {
        if (!fs::exists(folder / "说明.txt")) writeWhole(folder / "说明.txt", text);
    } catch (const std::exception&) {       // the game goes on without
    }
}
}

Music::Music(fs::path own) : folder(std::move(own)) { explain(folder); }

fs::path Music::ownFile(const std::string& name) {
    std::error_code missing;
    for (auto* ending : {".wav", ".ogg"})
        for (auto& entry : fs::directory_iterator(folder, missing)) {
            auto& file = entry.path();
            if (lower(file.filename()) != lower(name) + ending || !entry.is_regular_file(missing)) continue;
            if (double length = soundLength(file); length >= shortest && length <= longest) return file;
            if (unplayable.insert(file).second) LogError("can't play the music " + file.string());
        }
    return {};
}

std::optional<Music::Piece> Music::find(const std::string& name) {
    if (auto file = prefs().CustomBgm ? ownFile(name) : fs::path(); !file.empty()) return Piece{name, file};
    auto alias = aliases.find(name);
    auto& ours = alias == aliases.end() ? name : alias->second;
    auto file = recordingOf(contentFolder(), "Music/" + ours, {});
    return file ? std::optional(Piece{ours, *file}) : std::nullopt;
}

void Music::tick() {
    bool other = wanted.name != current.name, quiet = pauses > 0;
    if (sounds && (other || quiet)) {
        fade(level - 1);
        if (level > 0) return;
        sounds = false;
        if (quiet) return platform().pauseMusic(true);
    }
    if (other && (!quiet || wanted.name.empty())) {
        current = wanted;
        sounds = !current.name.empty();
        level = full;
        platform().music(current.name, current.file);
    } else if (!quiet && !current.name.empty() && level < full) {       // a pause ends as slowly as it began
        fade(level + 1);
        if (level == full && !std::exchange(sounds, true)) platform().pauseMusic(false);
    }
}

void Music::fade(int to) { platform().fadeMusic(float(level = to) / full); }

void Music::hurry() {
    level = pauses > 0 ? 1 : full - 1;
    tick();
}

void PlayBgMusic(const std::string& name) {
    auto& music = Music::instance();
    if (auto piece = music.find(name)) music.wanted = *piece;
}
void StopBgMusic() { Music::instance().wanted = {}; }
std::string GetBgMusicName() { return Music::instance().wanted.name; }

PauseBgMusic::PauseBgMusic(bool gradual) : gradual(gradual) {
    ++Music::instance().pauses;
    if (!gradual) Music::instance().hurry();
}
PauseBgMusic::~PauseBgMusic() {
    --Music::instance().pauses;
    if (!gradual) Music::instance().hurry();
}

Story::Story() { ++Music::instance().stories; }
Story::~Story() { --Music::instance().stories; }
bool IsPlayStory() { return Music::instance().stories > 0; }
