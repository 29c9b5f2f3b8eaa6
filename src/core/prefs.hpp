#pragma once
#include "core/secrets.hpp"
#include "core/store.hpp"
#include "platform/live.hpp"

// Everything the player has set, kept in prefs.json. A default lives here only, until a value is first set.
struct GamePrefs : Live<GamePrefs> {
    enum class System { english, chinese, traditional };        // the machine's language, which the first start follows
    GamePrefs(const std::filesystem::path& home, System system);

    Store store;
    Secrets secrets;                                            // saved passwords

    // Language and speech
    Pref<bool> IsUseEnglish, IsUseTraditional;
    Pref<bool> TextReplacement{store, "TextReplacement", true};
    Pref<bool> IsDetail{store, "IsDetail", false};
    // Of each speech channel: no engine is the usual one; the others go from 0 to 100, the pitch from −10 to 10
    Pref<std::string> TtsEngine(int channel) { return {store, "TtsEngine" + std::to_string(channel), ""}; }
    Pref<int> TtsVolume(int channel) { return {store, "TtsVolume" + std::to_string(channel), 100}; }
    Pref<int> TtsPitch(int channel) { return {store, "TtsPitch" + std::to_string(channel), 0}; }
    Pref<int> TtsSpeed(int channel) { return {store, "TtsSpeed" + std::to_string(channel), 50}; }

    // Gestures and typing
    Pref<bool> GestureEnable{store, "GestureEnable", true};
    Pref<bool> IsTouchTts{store, "IsTouchTts", false};
    Pref<float> TouchTime{store, "TouchTime", 0.5f};

    // Sound
    Pref<float> MusicVolume{store, "MusicVolume", 0.2f};
    Pref<float> SoundVolume{store, "SoundVolume", 0.7f};
    Pref<float> VoiceVolume{store, "VoiceVolume", 0.8f};
    Pref<float> VoiceMsgVolume{store, "VoiceMsgVolume", 0.8f};
    Pref<int> AudioMode{store, "AudioMode", 1};                 // 1 stereo, 2 mono, 3 surround, 4 surround encoded in stereo
    Pref<bool> MuteAllSound{store, "MuteAllSound", false};
    Pref<bool> CustomBgm{store, "CustomBgm", true};
    Pref<bool> SkipWineVoice{store, "SkipWineVoice", false};    // the drinking game's calls aren't heard

    // Picture
    Pref<bool> GraphicsEnable{store, "GraphicsEnable", false};
    Pref<bool> IsFullScreen{store, "IsFullScreen", false};
    Pref<bool> IsFarCamera{store, "IsFarCamera", false};
    Pref<int> Quality{store, "Quality", 2};                     // 1 high, 2 middle, 3 low
    Pref<int> Resolution{store, "Resolution", 1};               // 1 1280 × 720, 2 1120 × 630, 3 960 × 540
    Pref<int> WindowWidth{store, "WindowWidth", 0}, WindowHeight{store, "WindowHeight", 0};     // as the player left it; 0: as above

    // Walking
    Pref<bool> IsPetFollow{store, "IsPetFollow", false};
    Pref<bool> IsSpeakPos{store, "IsSpeakPos", false};
    Pref<bool> IsSpeakRegion{store, "IsSpeakRegion", true};
    Pref<bool> IsSpeakDir{store, "IsSpeakDir", true};
    Pref<bool> IsSpeakForward{store, "IsSpeakForward", true};
    Pref<bool> IsLockDir{store, "IsLockDir", false};
    Pref<int> IsHidePlayer{store, "IsHidePlayer", 0};           // 0 nobody, 1 all but the team, 2 all but the captain, 3 all, 4 the team
    Pref<bool> isBanMountEffect{store, "isBanMountEffect", false};

    // Battle
    Pref<bool> IsBattleDamage{store, "IsBattleDamage", false};
    Pref<bool> IsAutoSpeak{store, "IsAutoSpeak", false};
    Pref<bool> IsMultiTargetSound{store, "IsMultiTargetSound", false};
    Pref<bool> IsShowRealName{store, "IsShowRealName", true};
    Pref<bool> IsShowBuffDes{store, "IsShowBuffDes", true};

    // Chat: a sound for a new message, its text read aloud, a voice message played
    Pref<bool> IsPrivateSpeak{store, "IsPrivateSpeak", true}, IsPrivatePlay{store, "IsPrivatePlay", true};
    Pref<bool> IsMapTips{store, "IsMapTips", false}, IsMapSpeak{store, "IsMapSpeak", false}, IsMapPlay{store, "IsMapPlay", false};
    Pref<bool> IsTeamTips{store, "IsTeamTips", true}, IsTeamSpeak{store, "IsTeamSpeak", true}, IsTeamPlay{store, "IsTeamPlay", true};
    Pref<bool> IsFactionTips{store, "IsFactionTips", true}, IsFactionSpeak{store, "IsFactionSpeak", false},
        IsFactionPlay{store, "IsFactionPlay", false};
    Pref<bool> IsWorldTips{store, "IsWorldTips", false}, IsWorldSpeak{store, "IsWorldSpeak", false},
        IsWorldPlay{store, "IsWorldPlay", false};
    Pref<bool> IsSpeakTime{store, "IsSpeakTime", true};
    Pref<bool> IsSubMsgCount{store, "IsSubMsgCount", false};    // a channel keeps 15 messages instead of 50
    Pref<bool> IsTeamApplyAsk{store, "IsTeamApplyAsk", false};

    // Connection
    Pref<std::string> Account{store, "Account", ""};            // names that have logged in here, the newest first: ";a;b"
    Pref<std::string> ServerName{store, "ServerName", ""};

    // Is the bank password remembered, and since when? It stands among the secrets, as "Spwd" with the account's number
    Pref<bool> SpwdSave(std::uint32_t user) { return {store, "SpwdSave" + std::to_string(user), false}; }
    Pref<double> SpwdTime(std::uint32_t user) { return {store, "SpwdTime" + std::to_string(user), 0}; }

    // The ten phrases of the quick chat
    Pref<std::string> QuickSend(int index) { return {store, "QuickSend" + std::to_string(index), "hello"}; }
};
inline GamePrefs& prefs() { return GamePrefs::instance(); }
