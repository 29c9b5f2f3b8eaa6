#include "core/music.hpp"

#include "core/prefs.hpp"
#include "core/text.hpp"
#include "platform/folders.hpp"
#include "platform/log.hpp"
#include "platform/platform.hpp"
#include "platform/sound_file.hpp"

#include <map>
#include <span>

namespace fs = std::filesystem;

namespace {
constexpr double shortest = 0.5, longest = 3600;        // seconds; what is outside was never meant as music

// Places without music of their own
const std::map<std::string, std::string> aliases = {
    {"jiayuan1", "m7"}, {"jiayuan2", "changlefang"}, {"huodong", "m8_1"}, {"binghuozhange", "qishatan"}, {"guijing", "mianhunzhidi"}, {"Fuben7", "Fuben1"},
    {"zuduibiwu", "m11"}, {"zhengqijue", "m11"}, {"yunchouweiwo", "m11"}, {"wushentan", "m11"}, {"zhanshendian", "m11"}, {"danrenbiwu", "m11"},
};

// What tells the names of the player's own pieces, in their folder: 说明.txt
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
// Names.txt
constexpr const char* names[] = {
    "A WAV or OGG file in this folder with one of these names replaces the game's music there. WAV plays more smoothly.",
    "Login=Login", "Fight1=Battle 1", "Fight2=Battle 2", "Fight3=Battle 3", "Fight4=Battle 4", "Fight5=Battle 5", "Fight6=Battle 6",
    "m1=Yuxu Mountain", "m2=Yuehua Forest", "m3=Chaoyin Lake", "m4=Huoyun Mountain", "m5=Wuchen Cave", "m7=Snowfield", "m8=Jinghong Ridge",
    "m8_1=Jinghong Ridge, looking for essences", "m9=Flame Valley", "m10=Moon Island", "m11=Battlefield", "m101=Gang Land",
    "jiayuan=Home on the grass", "jiayuan1=Home in the snow", "jiayuan2=Home in town",
    "Fuben1=Ningguang Terrace", "Fuben2=Realm of Longing", "Fuben3=Sliver of Sky", "Fuben4=Eight Gates", "Fuben5=Ghost Tower", "Fuben6=Pet Adventure", "Fuben7=Pavilion of Secrets",
    "zhucheng=Main City", "changlefang=Changle Lane", "guanxingtai=Stargazers' Terrace", "huashitang=Council Hall", "huashitanghouyuan=Garden behind the Council Hall",
    "huitianying=Skyward Camp", "huixinyuan=Court of the Quiet Heart", "liuyizhidi=Land that Overflows", "mianhunzhidi=Land of Sleeping Souls",
    "ningguangtai=Outside Ningguang Terrace", "qishatan=Altar of the Seven Slayings, Sun-Eater Terrace", "tonglingzhiye=Field of Spirits", "tongxintai=Terrace of One Heart",
    "wenchangge=Scholars' Pavilion", "xianmenghudi=Alliance Court", "yanwuchang=Training Ground", "yingyoulindi=Shadow Wood", "yinyuetai=Moonlit Cup Terrace", "yuezhaolin=Moonlit Grove",
};

void explain(const fs::path& file, std::span<const char* const> lines) {
    std::string text;
    for (auto* line : lines) text += (text.empty() ? "" : "\r\n") + std::string(line);
    try {
        if (!fs::exists(file)) writeWhole(file, text);
    } catch (const std::exception&) {       // the game goes on without
    }
}
}

Music::Music(fs::path own) : folder(std::move(own)) {
    std::error_code failed;
    fs::create_directories(folder, failed);
    explain(folder / "说明.txt", explanation);
    explain(folder / "Names.txt", names);
}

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
