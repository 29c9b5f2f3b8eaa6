#include "social/conversations.hpp"

#include "core/store.hpp"
#include "net/record.hpp"
#include "platform/folders.hpp"
#include "platform/log.hpp"
#include "player.hpp"

#include <algorithm>
#include <fstream>
#include <map>

namespace fs = std::filesystem;

namespace {
constexpr u32 seconds = 3;

fs::path file() { return homeFolder() / "pic" / std::to_string(home().RoleId); }

// As they are kept from run to run
struct StoredTime { i64 twice = 0; u32 unit = seconds; };          // twice the seconds since 1970
struct StoredLine { u32 sender = 0; std::string name = {}; StoredTime time = {}; std::string words = {}; i32 face = 0; u32 kind = 0; bool isOwn = false; };
struct StoredTalk { u32 player = 0; std::vector<StoredLine> lines = {}; std::string name = {}; i32 face = 0; };        // the newest line first
struct Stored { std::vector<StoredTalk> talks = {}; };
void fields(auto& io, StoredTime& time) { io(1, time.twice, 2, time.unit); }
void fields(auto& io, StoredLine& line) { io(1, line.sender, 2, line.name, 3, line.time, 4, line.words, 5, line.face, 6, line.kind, 7, line.isOwn); }
void fields(auto& io, StoredTalk& talk) { io(1, talk.player, 2, talk.lines, 3, talk.name, 4, talk.face); }
void fields(auto& io, Stored& stored) { io(1, stored.talks); }

struct StoredTalks {
    bool isRead = false;
    std::map<u32, StoredTalk> earlier = {};             // of other runs, until somebody goes on with them
};

StoredLine asStored(const ChatInfo& line) {
    return {line.senderId, line.senderName, {2 * line.dateTime.time_since_epoch().count()}, line.msg, line.faceId, line.type, line.privateIsSelf};
}
ChatInfo asTold(const StoredLine& line) {
    return {.senderId = line.sender, .senderName = line.name, .dateTime = std::chrono::sys_seconds(std::chrono::seconds(line.time.twice / 2)),
            .msg = line.words, .faceId = line.face, .type = ChatInfo::Kind(line.kind), .privateIsSelf = line.isOwn, .number = ++home<Chat>().lines};
}
}

PrivateChatInfo& TalkWith(u32 player, const std::string& name, int face) {
    auto& chat = home<Chat>();
    if (auto* talk = chat.talk(player)) return *talk;
    if (chat.privateChatList.empty()) chat.currentPrivateUserId = player;
    auto& talk = chat.privateChatList.emplace_front(player, name, face);
    if (auto earlier = home<StoredTalks>().earlier.extract(player)) std::ranges::transform(earlier.mapped().lines, std::back_inserter(talk.chatList), asTold);
    return talk;
}
PrivateChatInfo& TalkWith(const ChatInfo& line) { return TalkWith(line.senderId, line.senderName, line.faceId); }

void ReadTalks() {
    if (std::exchange(home<StoredTalks>().isRead, true)) return;
    std::ifstream in(file(), std::ios::binary);
    if (!in) return;
    std::string kept(std::istreambuf_iterator<char>(in), {});
    try {
        for (auto& talk : fromRecord<Stored>(kept).talks) home<StoredTalks>().earlier[talk.player] = talk;
    } catch (const Malformed&) {                        // the next line would be written over it
        in.close();
        SetAside(file());
    }
}

void KeepTalks() {
    Stored stored;
    for (auto& [player, name, face, lines] : home<Chat>().privateChatList) {
        auto& talk = stored.talks.emplace_back(player, std::vector<StoredLine>(), name, face);
        std::ranges::transform(lines, std::back_inserter(talk.lines), asStored);
    }
    for (auto& [player, talk] : home<StoredTalks>().earlier) stored.talks.push_back(talk);
    try {
        fs::create_directories(file().parent_path());
        writeWhole(file(), recordOf(stored), forOwner);
    } catch (const std::exception& error) {
        LogError(error.what());                         // what was said stays until the end of this run
    }
}
