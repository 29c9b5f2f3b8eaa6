#include "common/unasked.hpp"
#include "core/date.hpp"
#include "core/speech.hpp"
#include "game/feature.hpp"
#include "net/json_page.hpp"
#include "player.hpp"

// Writing to the makers, and reading what customer service answers.
namespace {
// clang-format off
struct Done { int code; };
enum { isRead = 1, isAnswered = 2 };                    // what has been written, by its State
struct GuestBook { int IDNum = 0; std::string Content = {}; Ticks PubTime = {}; int State = 0; };
struct GuestBookReply { int Sayer = 0; std::string ReplyContent = {}; Ticks CreateTime = {}; };        // Sayer 1: the player
struct GuestBooks { std::vector<GuestBook> list; };
struct GuestBookReplies { std::vector<GuestBookReply> list; };
struct GuestBookCount { int CountState1 = 0, CountState2 = 0; };                               // awaits an answer, has a new one
// clang-format on
NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE(Done, code)
NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE_WITH_DEFAULT(GuestBook, IDNum, Content, PubTime, State)
NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE_WITH_DEFAULT(GuestBookReply, Sayer, ReplyContent, CreateTime)
NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE_WITH_DEFAULT(GuestBooks, list)
NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE_WITH_DEFAULT(GuestBookReplies, list)
NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE_WITH_DEFAULT(GuestBookCount, CountState1, CountState2)

constexpr int leastCharacters = 15, mostBytes = 600;
const Text tips{"写下你遇到的问题或建议，15到200字。客服的回复可以在“我的反馈”里查看。",
    "Write what went wrong or what you wish for, in 15 to 600 characters. You find the answers of customer service under My Feedback."};

Text about(const GuestBook& book) {
    return Text{"{0}{1} 创建时间：{2}，点击查看回复", "{0}{1}, sent on {2}, click to hear the answers"}(
        book.State == isAnswered ? Text{"有新回复，", "New answer, "} : Text(), book.Content, SaidTime(book.PubTime));
}
Text said(const GuestBookReply& reply) {
    return Text{"{0}：{1} 时间：{2}", "{0}: {1}, {2}"}(
        reply.Sayer == 1 ? Text{"你的反馈", "Your feedback"} : Text{"客服回复", "Customer service"}, reply.ReplyContent,
        SaidTime(reply.CreateTime));
}
std::string key(const GuestBookReply& reply) { return SaidTime(reply.CreateTime).en + reply.ReplyContent; }

// Why this can't be sent; empty if it can.
Text fault(const std::string& text) {
    if (home().RoleName.empty()) return {"登录角色后才能提交反馈", "Log in with a role first"};
    if (length(text) < leastCharacters) return {"反馈内容至少15字", "Write 15 characters at least"};
    return {};
}
Text outcome(const Page& page, int code, bool isReply) {
    if (!page) return isReply ? Text{"网络连接失败", "The connection failed"} : Text{"网络连接失败：{0}", "The connection failed: {0}"}(page.error);
    switch (code) {
        case 0: return isReply ? Text{"回复成功", "Answered"} : Text{"反馈内容已提交", "Sent. Thank you"};
        case -1: return {"今日提交次数已达上限，请明天再来", "That was the last one for today. Come back tomorrow"};
        case -2:
            return isReply ? Text{"回复内容不能为空", "Write an answer first"}
                           : Text{"提交内容不能为空", "Write something first"};
    }
    return (isReply ? Text{"{0}秒后才能继续回复", "Wait {0} second{s} before you answer again"}
                    : Text{"{0}秒后才能继续提交", "Wait {0} second{s} before you write again"})(code);
}

class FeedbackLayer : public GameBase {
public:
    FeedbackLayer() {
        holdsWork = true;
        elements.Plain(tips);
        elements.Input({"反馈内容", "Your Feedback"}, input);
        elements.Button({"提交", "Submit"}, [this] { run(submit()); }).Enabled([this] { return !submitting; });
        auto& mine = elements.Button({"我的反馈", "My Feedback"}, {}).Before([this] { return myFeedback(); });
        auto talk = mine.List("", [this]() -> auto& { return guestBookList; }, &GuestBook::IDNum, about)
                        .Before([this](const GuestBook& book) { return conversation(book); });
        talk.List({"回复", "Reply"}, [this](const GuestBook& book) { return guestBookReplyList[book.IDNum]; }, key, said, [](auto&) {});
        talk.Input({"回复内容", "Your Answer"}, replyInput);
        talk.Button({"提交回复", "Send the Answer"}, [this](const GuestBook& book) { return reply(book.IDNum); });
    }

private:
    Entry input, replyInput;
    std::vector<GuestBook> guestBookList;
    std::map<int, std::vector<GuestBookReply>> guestBookReplyList;      // of each that was opened
    bool submitting = false, isReplying = false;

    Routine submit() {
        co_await RefuseIf(fault(input.text));
        if (input.text.size() > mostBytes) co_await Refuse({"反馈内容超长", "That is too long"});
        submitting = true;
        std::string words = input.text;
        auto isHere = WhileHere();
        auto page = co_await http().post("web", "game/GuestBook/Add",
            {{"UserId", std::to_string(home().UserID)}, {"NickName", home().RoleName},
                {"Title", std::to_string(home().RoleLv) + "级" + std::to_string(home().ServerId) + "区"}, {"Content", words},
                {"GMode", "5"}, {"RoleId", std::to_string(home().RoleId)}});
        submitting = false;
        int code = fromJson<Done>(page).code;
        Msg(outcome(page, code, false));
        if (!page || code) co_return;
        input.sent(words);
        ++home().countNeedReply;
        if (isHere()) leave();
    }

    Routine myFeedback() {
        auto page = co_await http().post("web", "game/GuestBook/GetGuestBookList",
            {{"UserId", std::to_string(home().UserID)}, {"GMode1", "5"}, {"GMode2", "0"}, {"RoleId", std::to_string(home().RoleId)}});
        auto answer = fromJson<GuestBooks>(page);
        if (!page) co_await Refuse(outcome(page, 0, false));
        if (answer.list.empty()) co_await Refuse({"你没有提交过反馈", "You haven't written anything yet"});
        guestBookList = std::move(answer.list);
    }

    Routine conversation(GuestBook book) {
        auto page = co_await http().post("web", "game/GuestBook/GetGuestBookReplyList", {{"GuestBookId", std::to_string(book.IDNum)}});
        auto answer = fromJson<GuestBookReplies>(page);
        if (!page) co_await Refuse(outcome(page, 0, true));
        for (auto& listed : guestBookList)
            if (listed.IDNum == book.IDNum && listed.State == isAnswered) {
                listed.State = isRead;
                home().countNewReply = std::max(0, home().countNewReply - 1);
            }
        if (answer.list.empty()) co_await Refuse({"回复列表为空", "No answers yet"});
        auto& replies = guestBookReplyList[book.IDNum] = {{1, book.Content, book.PubTime}};
        std::ranges::move(answer.list, std::back_inserter(replies));
    }

    Routine reply(int book) {
        co_await RefuseIf(fault(replyInput.text));
        if (std::exchange(isReplying, true)) co_return;
        std::string words = replyInput.text;
        auto page = co_await http().post("web", "game/GuestBook/GuestBookAddReply", {{"GuestBookId", std::to_string(book)}, {"ReplyContent", words}});
        isReplying = false;
        int code = fromJson<Done>(page).code;
        Msg(outcome(page, code, true));
        if (!page || code) co_return;
        replyInput.sent(words);
        ++home().countNeedReply;
    }
};

// While feedback awaits an answer, the service is asked for it. Each entry into the world begins anew.
Routine watch(std::shared_ptr<int> entries) {
    auto isNewest = [=, mine = ++*entries] { return *entries == mine; };
    for (double pause = 60; isNewest(); co_await wait(pause)) {
        pause = 60;
        if (!home().countNeedReply) continue;
        auto page = co_await http().post("web", "game/GuestBook/GetGuestBookCount",
            {{"UserId", std::to_string(home().UserID)}, {"RoleId", std::to_string(home().RoleId)}, {"GMode", "5"}});
        auto count = fromJson<GuestBookCount>(page);
        pause = page ? 300 : 30;
        if (!page || !isNewest()) continue;
        if (count.CountState2 > 0 && count.CountState2 != home().countNewReply)
            Mention(Text{"您有{0}条新的意见反馈回复", "Customer service has answered, {0} new"}(count.CountState2), {},
                [told = count.CountState2] { return home().countNewReply == told; });         // else he has read one
        home().countNewReply = count.CountState2;
        home().countNeedReply = count.CountState1;
    }
}

const Text practiceAnswer{"谢谢你的来信。这里是练习世界，没有人会读到它；在正式的服务器上，客服会在这里回答你。",
    "Thank you for writing. This is the practice world, where nobody reads it; on a real server, customer service answers you here."};

// The practice world's customer service answers after a minute.
class CustomerService {
public:
    void hear(int id, const std::string& text, const std::string& role = {}) {          // of a new talk or one that goes on
        Ticks now = RightNow();
        if (!talks.contains(id)) talks[id] = {role, {id, text, now, 0}, {}, {}};
        else talks[id].replies.push_back({1, text, now});
        talks[id].answerAt = now + std::chrono::minutes(1);
    }
    struct Talk {
        std::string role;                               // who has written
        GuestBook book;
        std::vector<GuestBookReply> replies;
        std::optional<Ticks> answerAt;
    };
    std::map<int, Talk, std::greater<>>& now() {
        for (auto& [id, talk] : talks) {
            if (!talk.answerAt || *talk.answerAt > platform().now()) continue;
            talk.replies.push_back({2, practiceAnswer.str(), *talk.answerAt});
            talk.answerAt.reset();
            talk.book.State = isAnswered;
        }
        return talks;
    }

private:
    std::map<int, Talk, std::greater<>> talks;          // the newest first
};
std::string json(const auto& answer) { return nlohmann::json(answer).dump(); }
}

void feedback(Feature& f) {
    f.screen<FeedbackLayer>("Feedback");
    f.atEntry([entries = std::make_shared<int>()] { runForRole(watch(entries)); });

    auto service = std::make_shared<CustomerService>();
    f.page("game/GuestBook/Add", [service](auto& fields) {
        service->hear(int(service->now().size()) + 1, fields["Content"], fields["RoleId"]);
        return json(Done{0});
    });
    f.page("game/GuestBook/GuestBookAddReply", [service](auto& fields) {
        service->hear(std::atoi(fields["GuestBookId"].c_str()), fields["ReplyContent"]);
        return json(Done{0});
    });
    f.page("game/GuestBook/GetGuestBookList", [service](auto& fields) {
        GuestBooks books;
        for (auto& [id, talk] : service->now())
            if (talk.role == fields["RoleId"]) books.list.push_back(talk.book);
        return json(books);
    });
    f.page("game/GuestBook/GetGuestBookReplyList", [service](auto& fields) {
        auto& talk = service->now()[std::atoi(fields["GuestBookId"].c_str())];
        talk.book.State = isRead;
        return json(GuestBookReplies{talk.replies});
    });
    f.page("game/GuestBook/GetGuestBookCount", [service](auto& fields) {
        GuestBookCount count{0, 0};
        for (auto& [id, talk] : service->now()) {
            if (talk.role != fields["RoleId"]) continue;
            count.CountState1 += talk.answerAt.has_value();
            count.CountState2 += talk.book.State == isAnswered;
        }
        return json(count);
    });
}
