#include "core/speech.hpp"
#include "game/feature.hpp"
#include "net/json_page.hpp"
#include "player.hpp"
#include "social/chat.hpp"

// Telling the operators about another player, with what that player has said in the chat as evidence.
namespace {
struct Done {
    int code;
};
NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE(Done, code)

constexpr int needsNoEvidence = 3;                      // the last of these
const Text reasons[] = {
    {"辱骂骚扰", "Insults or harassment"},
    {"广告刷屏", "Advertising or flooding"},
    {"欺诈", "Fraud"},
    {"使用外挂或其他", "Cheating or something else"},
};

struct Evidence {
    int number;
    Text line;
    bool chosen = false;
};
std::vector<Evidence> saidBy(u32 player) {
    std::vector<Evidence> found;
    auto add = [&](const Text& channel, const ChatLines& lines) {
        for (auto& line : lines)
            if (line.senderId == player && !line.privateIsSelf && line.type == ChatInfo::text) found.push_back({int(found.size()), channel + line.msg});
    };
    auto& chat = home<Chat>();
    add({"队伍：", "Team: "}, chat[ChatChannel::team]);
    add({"帮派：", "Gang: "}, chat[ChatChannel::gang]);
    add({"世界：", "World: "}, chat[ChatChannel::world]);
    add({"跨服：", "Cross-server: "}, chat[ChatChannel::servers]);
    for (auto& talk : chat.privateChatList) add({"私聊：", "Private: "}, talk.chatList);
    return found;
}

class ReportLayer : public GameBase {
public:
    ReportLayer(u32 player, const std::string& name) : userId(player), userName(name), evidence(saidBy(userId)) {
        holdsWork = true;
        elements.Plain(Text{"举报对象名称：{0}", "Name: {0}"}(userName));
        elements.Plain(Text{"举报对象ID：{0}", "ID: {0}"}(userId));
        const Text chosen{"举报原因：已选择{0}，点击选择", "Reason: {0}, click to choose"};
        auto& choices = elements.Plain([this, chosen] { return chosen(reasons[reason]); });
        for (int i = 0; i < int(std::size(reasons)); ++i) choices.Toggle(reasons[i], [this, i] { return reason == i; }, [this, i](bool) { reason = i; });
        elements.Input({"附加说明", "What Happened"}, explain);
        auto said = [](auto& row) { return (row.chosen ? Text{"已选择", "Selected "} : Text{"未选择", "Not selected "}) + row.line; };
        auto tick = [this](auto& row) {
            bool chosen = evidence[size_t(row.number)].chosen = !row.chosen;
            PlayTextSound(chosen ? Text{"已选择", "Selected"} : Text{"未选择", "Not selected"});
        };
        elements.List({"聊天证据", "Chat Evidence"}, [this]() -> auto& { return evidence; }, &Evidence::number, said, tick);
        elements.Button({"提交", "Submit"}, [this] { run(submit()); }).Enabled([this] { return !submitting; });
    }

private:
    const u32 userId;
    const std::string userName;
    int reason = 0;
    Entry explain;
    std::vector<Evidence> evidence;
    bool submitting = false;

    Routine submit() {
        auto chosen = nlohmann::ordered_json::array();
        for (auto& row : evidence)
            if (row.chosen) chosen.push_back(row.line.str());
        if (reason != needsNoEvidence && chosen.empty()) co_return Msg({"请选择聊天证据", "Choose the chat lines that show it"});
        nlohmann::ordered_json report = {{"game", 3}, {"userid", home().RoleId}, {"username", home().RoleName}, {"targetid", userId},
            {"targetname", userName}, {"serverId", home().ServerId}, {"reason", reason}, {"explain", explain.text}, {"evidence", chosen}};

        submitting = true;
        auto isHere = WhileHere();
        std::string body = report.dump(-1, ' ', false, nlohmann::json::error_handler_t::replace);
        auto page = co_await http().json("web", "game/Report/SubmitReport", body);
        submitting = false;
        int code = fromJson<Done>(page).code;
        if (!page) co_return Msg({"网络连接失败", "The connection failed"});
        if (code == 0) Msg({"举报成功，感谢您的反馈", "Reported. Thank you"});
        if (code == 1) Msg({"刚刚有人举报过此人，感谢您的反馈", "Somebody has just reported them. Thank you"});
        if (code == 2) Msg({"今日举报次数过多", "No more reports today"});
        if (isHere()) leave();
    }
};
}

void playerReport(Feature& f) {
    f.screen<ReportLayer>("Report");
    f.page("game/Report/SubmitReport", [reported = std::set<std::string>()](auto& fields) mutable {
        return nlohmann::json(Done{!reported.insert(fields["targetid"]).second}).dump();
    });
}
