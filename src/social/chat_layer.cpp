// The chat: one list of lines for each channel, the newest first.
#include "common/voice_message.hpp"
#include "core/audio.hpp"
#include "core/conductor.hpp"
#include "core/date.hpp"
#include "core/speech.hpp"
#include "game/feature.hpp"
#include "player.hpp"
#include "social/channels.hpp"
#include "social/conversations.hpp"
#include "ui/coaching.hpp"
#include "ui/fingers.hpp"
#include "ui/input_sure.hpp"
#include "ui/typing.hpp"

#include <algorithm>
#include <map>

namespace {
constexpr ChatChannel menu[] = {ChatChannel::team, ChatChannel::gang, ChatChannel::world, ChatChannel::servers,
                                ChatChannel::personal, ChatChannel::broadcast, ChatChannel::system};

bool isOwn(const ChatInfo& line) { return line.privateIsSelf || (line.senderId && line.senderId == home().RoleId); }
PrivateChatInfo* openTalk(ChatChannel channel = ChatChannel::personal) {
    return channel == ChatChannel::personal ? home<Chat>().talk(home<Chat>().currentPrivateUserId) : nullptr;
}

// Words

Text placeOf(ChatChannel channel, const Text& chat = {}) {
    auto* talk = openTalk(channel);
    return talk ? Text{"与{0}聊天", "Chat with {0}"}(talk->senderName) : kindOf(channel).name + chat;
}

Text spoken(const ChatInfo& line, ChatChannel channel) {
    if (!line.number) return ChatRefusal(channel).empty() ? Coached({"还没有消息，按上光标写一条", "No messages yet. Press Up to write one"}) : Text{"还没有消息", "No messages yet"};
    Text words = line.msg;
    if (channel != ChatChannel::system && line.type != ChatInfo::emote)
        words = (line.senderName.empty() ? Text{"系统", "System"} : Text(line.senderName)) + WhatIsSaid(line);
    if (!prefs().IsSpeakTime) return words;
    static constexpr std::array ends{"。", "！", "？", ".", "!", "?"};
    bool hasEnded = std::ranges::any_of(ends, [&](auto& end) { return words.str().ends_with(end); });
    return words + (hasEnded ? Text("", " ") : Text{"，", ", "}) + SaidHour(line.dateTime);
}

Text spokenTalk(const PrivateChatInfo& talk) {
    return talk.senderID ? Text(talk.senderName) : Coached({"还没有私聊。遇到玩家，或听到谁说话，按上光标就能找他聊", "No private chats yet. Press Up on a player, or on what somebody has said, to talk to them"});
}

// What a line holds

void ReadVoiceMessages(const ChatInfo& line) {          // and all else that a line holds
    switch (line.type) {
        case ChatInfo::voice: open("PlayVoiceMessage", line.msg); break;
        case ChatInfo::redPacket: open("GetHongBaoMoney", line.msg); break;
        case ChatInfo::attributes: open("PlayerAttr", isOwn(line) ? home().RoleId : line.senderId); break;
        case ChatInfo::recruits: open("JoinTeam", line.senderId); break;
        case ChatInfo::battle: open("ViewShareBattle", line.msg); break;
        default: break;
    }
}

// Taking back

bool CheckWithDrawTime(const ChatInfo& line) { return platform().now() < line.dateTime + std::chrono::minutes(2); }

Routine WithDraw(ChatChannel channel, ChatInfo line) {
    if (!isOwn(line) || (line.type != ChatInfo::text && line.type != ChatInfo::voice)) co_return;
    if (channel == ChatChannel::personal) co_await Refuse({"私聊消息无法撤回", "What you say in private can't be taken back"});
    co_await CreateMakeSure({"你确定要撤回此消息吗？", "Take this message back?"});
    if (!CheckWithDrawTime(line)) co_await Refuse({"只能撤回2分钟内的消息", "Messages can be taken back within 2 minutes"});
    co_await SendChat(channel, serverTime(line.dateTime), ChatInfo::recalled);
    Msg({"消息已撤回", "The message is taken back"});
}

// Writing

struct Drafts {                                         // each stays until it is sent, and goes to whom it was written
    std::map<std::pair<ChatChannel, u32>, Entry> all = {};
};
Entry& draft() {
    auto& chat = home<Chat>();
    return home<Drafts>().all[{chat.chatChannel, chat.chatChannel == ChatChannel::personal ? chat.currentPrivateUserId : 0}];
}

Routine OnSendButtonClick() {
    auto isThere = whoPlays();
    auto& entry = draft();
    std::string words = entry.text;
    if (trimmed(words).empty()) co_await Refuse({"没有写任何内容，消息未发送", "Nothing is written, so nothing is sent"});
    auto& speech = Speech::instance();
    bool isLink = !speech.LinkStr.empty() && words.find(speech.LinkStr) != words.npos;
    co_await SendChat(home<Chat>().chatChannel, words, isLink ? ChatInfo::Kind(speech.LinkType) : ChatInfo::text);
    if (isThere()) entry.sent(words);
}

Routine OnPresetButtonClick() {
    std::vector<Option> phrases;
    for (int i = 0; i < 10; ++i) phrases.push_back({prefs().QuickSend(i).get()});
    int chosen = co_await CreateDialog({{"请选择一条预设消息", "Choose a ready phrase"}, phrases});
    std::string words = prefs().QuickSend(chosen);
    int to = co_await CreateMakeSelect(words, {{{"发送到队伍", "Send to Team"}}, {{"发送到帮派", "Send to Gang"}}, {{"发送到世界", "Send to World"}}, {{"修改预设", "Change the Phrase"}}});
    constexpr ChatChannel channels[] = {ChatChannel::team, ChatChannel::gang, ChatChannel::world};
    if (to < int(std::size(channels))) co_return co_await SendChat(channels[to], words, ChatInfo::text);
    prefs().QuickSend(chosen) = co_await CreateInputSure({{"请输入预设内容", "Write the phrase"}, {"预设内容", "The Phrase"}, {words}});
    Msg({"设置成功", "Set"});
}
}

class ChatLayer : public GameBase {
public:
    ChatLayer() : GameBase(2) {
        headline = {"聊天", "Chat"};
        upper.root.Button({"写消息", "Write"}, [this] { InputMessages(); });
        upper.root.Button({"发送", "Send"}, OnSendButtonClick).When([] { return !draft().text.empty(); });
        for (auto channel : menu) {
            lists[size_t(channel)] = channel == ChatChannel::personal ? &talks() : &lines(channel, [channel]() -> auto& { return home<Chat>()[channel]; });
            auto& place = upper.root.Plain(kindOf(channel).name, [this, channel] { choose(channel); });
            place.on = [channel] { return home<Chat>().chatChannel == channel; };
            place.answersLater = true;
        }
        talk = &lines(ChatChannel::personal, []() -> auto& { return openTalk() ? openTalk()->chatList : home<Chat>()[ChatChannel::personal]; });
        upper.root.Button({"预设消息", "Ready Phrases"}, OnPresetButtonClick);
        upper.root.Plain([] { return IsRecordingVoice() ? Text{"松开发送", "Release to Send"} : Text{"按住说话", "Hold to Talk"}; }, [] {
            IsRecordingVoice() ? open("StopRecordVoice", true) : open("StartRecordVoice", home<Chat>().chatChannel);
        });
        gestures();
        addVoiceMessages(keys, touches, [] { return home<Chat>().chatChannel; });
        for (auto [key, door] : {std::pair{"Ctrl+F3", "IsJoinTeamVoice"}, {"Ctrl+F4", "IsOpenTeamVoiceMic"}})
            keys[key] = [door = door] {
                PlayAudio("Sound/System/switch");
                open(door);
            };
    }
    bool isShown = false;                               // again: whoever shows it says what is new there
    void Init() override { PlayAudio(finishSound); }
    void ComeBack() override {
        if (!std::exchange(isShown, false)) GameBase::ComeBack();
    }

    void show(ChatChannel channel, const Text& place) {
        home<Chat>().chatChannel = channel;
        settle();
        PlayTextSound(place + Text{"，", ", "} + focus.Words());
    }
    void settle() {                                     // on the lines of the channel that is on the screen
        auto channel = home<Chat>().chatChannel;
        auto& list = openTalk(channel) ? *talk : *lists[size_t(channel)];
        focus.JumpToLayer(list, -1, false);
        list.from = nullptr;                            // another list doesn't lead here
        AreFound(channel, home<Chat>().currentPrivateUserId);
    }
    void teach() {                                      // the first times one hears how to go on, until one has done so
        if (taught >= knows || Fingers::instance().isMouse) return;         // whoever points at things sees them
        taught = taught + 1;
        Text how = Fingers::instance().areUsed ? Text{"两指左右滑动换频道，两指上滑写消息", "Slide two fingers left or right to change the channel, up to write"}
                                               : Text{"Ctrl加左右光标换频道，Ctrl加上光标写消息", "Control with Left or Right changes the channel, Control with Up writes"};
        conductor().say({.text = how.str(), .kind = Saying::hint, .channel = Channel::chat, .isBound = true, .matters = [turns = turns] { return !*turns && !Typing::instance(); }});
    }
    void InputMessages() {
        auto channel = home<Chat>().chatChannel;
        bool isTalk = channel == ChatChannel::personal;
        if (isTalk && !openTalk()) return Msg(ChatRefusal(channel));
        draft().ended = [] { game().routines.start(OnSendButtonClick()); };
        Typing::instance().begin(draft(), placeOf(channel), isTalk ? Text{"与{0}聊天，请输入聊天消息", "Write to {0}"}(openTalk()->senderName) : Text{"请输入聊天消息", "Write your message"});
    }

private:
    static constexpr int knows = 3;
    Pref<int> taught{prefs().store, "ChatTaught", 0};
    const std::shared_ptr<bool> turns = std::make_shared<bool>();           // from channel to channel
    std::array<ScreenElement*, 7> lists;
    ScreenElement* talk;                                // what was said with one player

    ScreenElement& lines(ChatChannel channel, auto all) {
        static const ChatLines none(1);
        auto rows = [all]() -> const ChatLines& { return all().empty() ? none : all(); };
        return elements.List(kindOf(channel).name, rows, &ChatInfo::number, [channel](auto& line) { return spoken(line, channel); },
                             [this, channel](auto& line) { press(channel, line); }).Hidden();
    }
    ScreenElement& talks() {
        static const std::deque<PrivateChatInfo> none(1);
        auto rows = []() -> const std::deque<PrivateChatInfo>& { return home<Chat>().privateChatList.empty() ? none : home<Chat>().privateChatList; };
        return elements.List({"私聊频道聊天会话", "Private Chats"}, rows, &PrivateChatInfo::senderID, spokenTalk, [this](auto& with) {
            home<Chat>().currentPrivateUserId = with.senderID;
            talk->forget();
            if (with.senderID) show(ChatChannel::personal, placeOf(ChatChannel::personal));
            else focus.ExecuteCurAction();
        }).Hidden();
    }

    void press(ChatChannel channel, const ChatInfo& line) {
        if (!line.number) return ChatRefusal(channel).empty() ? InputMessages() : focus.ExecuteCurAction();
        if (isOwn(line) || !line.senderId) return focus.ExecuteCurAction();
        open("ReqRoleInfo", line.senderId, 0, channel == ChatChannel::servers ? line.senderName : "");         // 0: not somebody on the map
    }

    // The line on which the focus is
    void here(auto act) {
        auto channel = home<Chat>().chatChannel;
        bool isTalk = &focus.Level() == talk;
        if (channel == ChatChannel::personal && !isTalk) return;
        auto& all = isTalk ? openTalk()->chatList : home<Chat>()[channel];
        int row = focus.Level().focusedRow();
        if (row < 0) focus.ExecuteCurAction();          // another line has taken its place: it is heard first
        else if (row < int(all.size())) act(channel, ChatInfo(all[size_t(row)]));
    }
    void read() {
        here([](ChatChannel, const ChatInfo& line) { ReadVoiceMessages(line); });
    }
    void takeBack() {
        here([this](ChatChannel channel, const ChatInfo& line) { run(WithDraw(channel, line)); });
    }

    void turn(int by) {
        *turns = true;
        PlayAudio(by > 0 ? "Sound/System/right_select" : "Sound/System/left_select");
        int now = int(std::ranges::find(menu, home<Chat>().chatChannel) - menu) + by;
        if (now < 0 || now >= int(std::size(menu))) PlayAudio("Sound/System/edge");
        choose(menu[std::clamp(now, 0, int(std::size(menu)) - 1)]);
    }
    void choose(ChatChannel channel) {
        show(channel, (openTalk(channel) ? Text{"私聊频道，正在", "Private Channel, "} : Text()) + placeOf(channel));
    }
    void back() {
        PlayAudio("Sound/System/back");
        if (home<Chat>().chatChannel != ChatChannel::personal || !std::exchange(home<Chat>().currentPrivateUserId, 0)) return leave();
        show(ChatChannel::personal, placeOf(ChatChannel::personal));
    }

    void gestures() {
        operations[Back] = [this] { back(); };
        operations[TwoFingersLeft] = [this] { turn(-1); };
        operations[TwoFingersRight] = [this] { turn(+1); };
        operations[TwoFingersUp] = [this] { InputMessages(); };
        operations[TwoFingersDown] = keys["F1"] = [this] {
            PlayAudio("Sound/System/click");
            run(OnPresetButtonClick());
        };
        for (int operation = FingerLeftII; operation <= ThreeFingersDownII; ++operation)           // both halves of the screen do the same
            operations[GestureOperation(operation)] = [this, operation] { Operate(inPartI(GestureOperation(operation))); };
        keys["Space"] = touches[TouchInput::code(1, TouchInput::ClickThree)] = [this] { read(); };
        keys["Delete"] = touches[TouchInput::code(2, TouchInput::ClickThree)] = [this] { takeBack(); };
    }
};

namespace {
ChatLayer& ShowChatLayer() {
    auto* chat = screens().GetSceneLayerController<ChatLayer>();
    if (!chat) return static_cast<ChatLayer&>(screens().add(std::make_unique<ChatLayer>(), "ChatKq"));
    chat->isShown = true;
    screens().Show(*chat);
    return *chat;
}

void openChat() {
    auto channel = home<Chat>().chatChannel;
    auto& layer = ShowChatLayer();
    layer.show(channel, placeOf(channel, {"聊天", " Chat"}));
    layer.teach();
}
}

void AddPrivateChat(u32 player, const std::string& name, int face) {
    TalkWith(player, name, face);
    home<Chat>().currentPrivateUserId = player;
    home<Chat>().chatChannel = ChatChannel::personal;
    auto& layer = ShowChatLayer();
    layer.settle();
    layer.InputMessages();
}

void chatScreen(Feature& f) {
    f.door("ChatKq", openChat);
    f.door("AddPrivateChat", AddPrivateChat);
}
