// Voice messages: spoken as long as a key or a finger is held, kept by a web server, and played one after the other.
#include "core/audio.hpp"
#include "core/conductor.hpp"
#include "core/digest.hpp"
#include "core/music.hpp"
#include "core/quieter.hpp"
#include "core/settings.hpp"
#include "core/speech.hpp"
#include "game/feature.hpp"
#include "platform/folders.hpp"
#include "platform/microphone.hpp"
#include "player.hpp"
#include "social/channels.hpp"
#include "ui/keyboard.hpp"

#include <fstream>

namespace fs = std::filesystem;

namespace {
constexpr double shortest = 1, longest = 30;            // seconds
constexpr size_t largest = 1 << 20;                     // bytes
constexpr int played = 900;                             // the sound of a message

fs::path folder() { return homeFolder() / "Voice"; }

struct Recording {                                      // that goes on
    double since = gameTime();
    std::optional<bool> isSent = {};                    // how it ends
};
struct VoiceMessages { std::weak_ptr<Recording> recording; };

// Speaking

// The setting "microphone" names a sound file that is heard in place of one.
bool listen() { return !settings().text("microphone").empty() || (Microphone::exists() && Microphone::instance().listen()); }
Samples heard(double seconds) {
    auto file = settings().text("microphone");
    if (file.empty()) return Microphone::instance().heard();
    auto all = readSound(file).value_or(Samples());
    all.data.resize(std::min(all.data.size(), size_t(seconds * all.rate) * size_t(all.channels)));
    return all;
}

std::string packed(const Samples& words) {
    auto file = folder() / "audio.opus";
    fs::create_directories(folder());
    if (!writeSound(file, words)) return {};
    std::ifstream in(file, std::ios::binary);
    return {std::istreambuf_iterator(in), {}};
}

Routine send(ChatChannel channel, u32 player, Samples words) {
    std::string clip = packed(words);
    if (clip.empty()) co_await Refuse({"录音失败", "Nothing was recorded"});
    auto page = co_await http().whole("voice", "", clip, "audio/ogg");
    if (!page || page.text.empty()) co_await Refuse({"上传语音失败", "The voice message couldn't be sent"});
    co_await SendChat(channel, page.text, ChatInfo::voice, player);
}

std::string heldKey() {
    for (std::string key : {"F2", "Ctrl+F2", "Alt+F2"})
        if (Keyboard::instance().isHeld(key)) return key;
    return {};
}

Routine record(ChatChannel channel, u32 player) {       // where it goes is settled now
    auto isThere = whoPlays();
    auto now = std::make_shared<Recording>();
    home<VoiceMessages>().recording = now;
    Samples words;
    double length = 0;
    {
        Quieter quieter(1 / 3.f);
        if (!listen()) co_return Msg({"录音失败", "Nothing was recorded"});
        PlayAudio("Sound/Game/VoiceMsg_StartRecording");
        conductor().speaker = now, Turn(Saying::told);
        auto key = heldKey();
        auto isLifted = [key] { return !key.empty() && !Keyboard::instance().isHeld(key); };
        co_await until([=] { return !isThere() || now->isSent || isLifted() || gameTime() >= now->since + longest; });
        length = gameTime() - now->since;
        words = heard(length);
    }
    if (!isThere()) co_return;
    bool isShort = length < shortest, isSent = now->isSent.value_or(true);
    if (isSent && isShort) Msg({"录音时间过短", "That was too short"});
    if (length >= longest) Msg({"录音超时", "Half a minute is the most"});
    isSent = isSent && !isShort;
    PlayAudio(isSent ? "Sound/Game/VoiceMsg_EndRecording" : "Sound/Game/VoiceMsg_CancelRecording");
    if (isSent) runForRole(send(channel, player, std::move(words)));
}

void StartRecordVoice(ChatChannel channel) {
    if (home<VoiceMessages>().recording.lock()) return;
    if (channel == ChatChannel::broadcast) return Msg({"广播频道无法发送消息", "Nobody can speak in the Broadcast Channel"});
    if (auto why = ChatRefusal(channel); !why.empty()) return Msg(why);
    game().routines.start(record(channel, home<Chat>().currentPrivateUserId));
}
void StopRecordVoice(bool isSent) {
    if (auto now = home<VoiceMessages>().recording.lock()) now->isSent = isSent;
}

// Listening

// Each is fetched once in a run.
RoutineFor<fs::path> fetched(std::string clip) {
    auto file = folder() / (GetMD5WithString(clip) + ".opus");
    if (fs::exists(file)) co_return file;
    auto page = co_await http().get("voice", escaped(clip), {}, {.bytes = largest});
    if (!page || page.text.empty()) co_return fs::path();
    fs::create_directories(folder());
    std::ofstream(file, std::ios::binary) << page.text;
    co_return file;
}

// What others send is played one after the other; what the player asks for at once, in place of the one that plays.
Routine play(std::string clip, Word when) {
    auto isThere = whoPlays();
    bool isAsked = when.kind == Saying::told;
    if (isAsked) StopAudio(played);
    auto file = co_await fetched(clip);
    auto turn = conductor().say(when);
    co_await Heard(turn);
    if (!isThere() || turn->state == Word::lost) co_return;
    if (file.empty() || !soundLength(file)) {
        if (isAsked) Msg({"这条语音消息无法播放", "This voice message can't be played"});
        co_return;
    }
    PauseBgMusic quiet;
    Quieter quieter(0.5f);
    auto message = PlayAudio("", {.voice = true, .id = played, .recording = file});
    co_await until([=] { return message.over() || prefs().MuteAllSound; });
    if (prefs().MuteAllSound) message.cut();            // else its end would be heard once the player has sounds again
    if (co_await message) co_return;
    PlayAudio("Sound/Game/VoiceMsg_PlayEnd");
}

// Escape takes back what is being said. What is being played falls silent with all other speech.
void hearEscape(std::function<void()>& escape) {
    escape = [usual = escape] {
        if (IsRecordingVoice()) return StopRecordVoice(false);
        StopAudio(played);
        usual();
    };
}

// The practice world's server keeps what is said to it as long as the program runs.
void store(Feature& f) {
    f.page("", [clips = 0](auto& fields) mutable {
        std::string id = "clip" + std::to_string(++clips);
        http().pages[id] = [clip = fields["body"]](auto&) { return clip; };
        return id;
    });
}
}

bool IsRecordingVoice() { return !home<VoiceMessages>().recording.expired(); }

void PlayVoiceMessage(const std::string& clip, Word turn) {
    if (!prefs().MuteAllSound) game().routines.start(play(clip, std::move(turn)));
}

void voiceMessages(Feature& f) {
    std::error_code failed;
    fs::remove_all(folder(), failed);
    hearEscape(Keyboard::instance().escape);
    f.door("StartRecordVoice", StartRecordVoice);
    f.door("StopRecordVoice", StopRecordVoice);
    f.door("PlayVoiceMessage", [](const std::string& clip) { PlayVoiceMessage(clip, {.kind = Saying::told}); });
    store(f);
}
