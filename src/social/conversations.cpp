#include "social/conversations.hpp"

#include "core/store.hpp"
#include "platform/folders.hpp"
#include "platform/log.hpp"
#include "player.hpp"
#include "social/talks.pb.h"

#include <fstream>

namespace fs = std::filesystem;

namespace {
constexpr u32 seconds = 3;

struct StoredTalks {
    bool isRead = false;
};

fs::path file() { return homeFolder() / "pic" / std::to_string(home().RoleId); }

void write(const ChatInfo& line, kept::Line& to) {
    to.set_sender(line.senderId);
    to.set_name(line.senderName);
    to.mutable_time()->set_count(line.dateTime.time_since_epoch().count());
    to.mutable_time()->set_unit(seconds);
    to.set_words(line.msg);
    to.set_face(line.faceId);
    to.set_kind(line.type);
    to.set_is_own(line.privateIsSelf);
}

ChatInfo read(const kept::Line& line) {
    return {.senderId = line.sender(), .senderName = line.name(), .dateTime = std::chrono::sys_seconds(std::chrono::seconds(line.time().count())),
            .msg = line.words(), .faceId = line.face(), .type = ChatInfo::Kind(line.kind()), .privateIsSelf = line.is_own(),
            .number = ++home<Chat>().lines};
}
}

PrivateChatInfo& TalkWith(u32 player, const std::string& name, int face) {
    auto& chat = home<Chat>();
    if (auto* talk = chat.talk(player)) return *talk;
    return chat.privateChatList.emplace_front(player, name, face);
}
PrivateChatInfo& TalkWith(const ChatInfo& line) { return TalkWith(line.senderId, line.senderName, line.faceId); }

void ReadTalks() {
    if (std::exchange(home<StoredTalks>().isRead, true)) return;
    std::ifstream in(file(), std::ios::binary);
    if (!in) return;
    kept::Talks kept;
    if (!kept.ParseFromIstream(&in)) {                  // the next line would be written over it
        in.close();
        return SetAside(file());
    }
    for (auto& talk : kept.talks()) {
        auto& there = home<Chat>().privateChatList.emplace_back(talk.player(), talk.name(), talk.face());
        for (auto& line : talk.lines()) there.chatList.push_back(read(line));
    }
}

void KeepTalks() {
    kept::Talks talks;
    for (auto& [player, name, face, lines] : home<Chat>().privateChatList) {
        auto& talk = *talks.add_talks();
        talk.set_player(player);
        talk.set_name(name);
        talk.set_face(face);
        for (auto& line : lines) write(line, *talk.add_lines());
    }
    try {
        fs::create_directories(file().parent_path());
        writeWhole(file(), talks.SerializeAsString(), forOwner);
    } catch (const std::exception& error) {
        LogError(error.what());                         // what was said stays until the end of this run
    }
}
