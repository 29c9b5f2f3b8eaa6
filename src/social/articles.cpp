// The article board: what players of all servers have written, read aloud and then paragraph by paragraph.
#include "core/digest.hpp"
#include "core/prefs.hpp"
#include "core/settings.hpp"
#include "core/speech.hpp"
#include "core/spoken.hpp"
#include "game/feature.hpp"
#include "net/json_page.hpp"
#include "player.hpp"
#include "practice/role.hpp"

#include <algorithm>
#include <openssl/evp.h>

namespace {
struct Article {
    int Id = 0;
    std::string CreateTime, Title, RoleName;
    int idZone = 0, Category = 0, LikeCount = 0, DislikeCount = 0;
    NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Article, Id, CreateTime, Title, RoleName, idZone, Category, LikeCount, DislikeCount)
};
struct ArticleList {
    bool issucceed = false;
    std::vector<Article> obj;
    NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(ArticleList, issucceed, obj)
};
struct Done {
    int code = 0;
    std::string error;
    NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Done, code, error)
};

const std::string idGame = "3";                           // what the service calls this one
const Text categories[] = {{"游戏攻略", "Game Guide"}, {"情感经历", "Emotional Experience"}, {"原创故事", "Original Story"}};
const Text rules[] = {
    {"写自己的话。别人的文章，请让别人来投。", "Write in your own words. What others wrote is theirs to send."},
    {"写给耳朵：短句，少用符号，不靠图片。", "Write for the ear: short sentences, few signs, no pictures."},
    {"攻略里的数字，请先自己试过。", "Try the figures in a guide yourself first."},
    {"说事，不说人的坏话，也不写别人的电话和住处。", "Speak of things, not ill of people, and leave out where they live."},
    {"不登广告，不买卖账号。", "No advertisements, and no accounts for sale."},
    {"每人对一篇文章只能顶或踩一次，随时可以取消。", "Everybody has one vote on an article, and can take it back at any time."},
};

Text GetServerName(int zone) {
    static const struct {
        Text name;
        std::set<int> zones;
    } servers[] = {{{"一区", "Server 1"}, {1, 3, 5, 6, 7, 12}}, {{"二区", "Server 2"}, {2, 13, 15}}, {{"三区", "Server 3"}, {14, 16, 18}},
        {{"四区", "Server 4"}, {17}}};
    for (auto& server : servers)
        if (server.zones.contains(zone)) return server.name;
    return {};
}
Text say(const Article& article) {
    return Text{"{0}——{1}（{2}）顶{3}踩{4} {5}", "{0} - {1} ({2}) Up:{3} Down:{4} {5}"}(article.Title, article.RoleName,
        GetServerName(article.idZone), article.LikeCount, article.DislikeCount, article.CreateTime.substr(0, article.CreateTime.find('T')));
}

// Votes and new articles are signed with a word that only the game and the service know.
std::string sign(const std::string& article, const std::string& last = "") {
    std::string id = std::to_string(home().RoleId), user = std::to_string(home().UserID), zone = std::to_string(home().ServerId);
    std::string who = article.empty() ? id + user : article + id + user;
    return GetMD5WithString(settings().text("article_key") + who + home().RoleName + idGame + zone + last);
}
std::string base64(const std::string& bytes) {
    std::string text((bytes.size() + 2) / 3 * 4 + 1, 0);
    text.resize(EVP_EncodeBlock(reinterpret_cast<u8*>(text.data()), reinterpret_cast<const u8*>(bytes.data()), int(bytes.size())));
    return text;
}

using Fields = std::vector<WebField>;
Fields whoAsks(int article) {
    return {{"idArticle", std::to_string(article)}, {"idGame", idGame}, {"idZone", std::to_string(home().ServerId)},
        {"idUser", std::to_string(home().UserID)}, {"idRole", std::to_string(home().RoleId)}};
}

class WenJiLayer : public GameBase {
public:
    WenJiLayer() {
        auto& types = elements.Plain(
            [this] { return Text{"选择文章类型，当前已选择", "Select article type, currently selected "} + categories[type]; });
        for (int each = 0; each < int(std::size(categories)); ++each)
            types.Toggle(categories[each], [=, this] { return type == each; }, [=, this](bool) { type = each; });

        auto article = elements.List(
                                   {"文章", "Articles"}, [this] { return shown(); }, &Article::Id, say)
                           .Before([this](const Article& pressed) { return GetContent(pressed); });
        article.Plain([this] { return whole; });
        article.List(
            {"段落", "Paragraphs"}, [this]() -> auto& { return paragraphs; }, &Paragraph::number, &Paragraph::words,
            [](auto& line) { PlayTextSound(line.words); });
        article.Button([this] { return liked ? Text{"取消顶", "Cancel Upvote"} : Text{"顶", "Upvote"}; },
            [this](const Article& now) { return vote(now, true); });
        article.Button([this] { return disliked ? Text{"取消踩", "Cancel Downvote"} : Text{"踩", "Downvote"}; },
            [this](const Article& now) { return vote(now, false); });

        elements.Toggle(
            {"按顶-踩数量排序", "Sort by Upvote-Downvote count"}, [this] { return bool(byVotes); }, [this](bool on) { byVotes = on; });
        auto& read = elements.Plain({"查看规则", "View Rules"});
        for (auto& rule : rules) read.Plain(rule);
        elements.Button({"我要投稿", "Post Article"}, [this] { return AddArticle(); });
        run(GetWenJiList());
    }

private:
    struct Paragraph {
        int number;
        std::string words;
    };
    std::vector<Article> all;
    std::vector<Paragraph> paragraphs;                  // of the one that is read
    std::string whole;
    int type = 0;
    bool liked = false, disliked = false, isGeting = false;
    Pref<bool> byVotes{prefs().store, "ArticleOrder", false};

    std::vector<Article> shown() {
        std::vector<Article> rows;
        std::ranges::copy_if(all, std::back_inserter(rows), [this](auto& article) { return article.Category == type + 1; });
        if (byVotes) std::ranges::stable_sort(rows, std::greater(), [](auto& article) { return article.LikeCount - article.DislikeCount; });
        return rows;
    }

    Routine GetWenJiList() {
        auto page = co_await http().post("web", "game/Article/GetList", {{"idGame", idGame}});
        auto answer = fromJson<ArticleList>(page);
        if (!page) co_return Msg({"网络连接失败", "Network connection failed"});
        if (answer.issucceed) all = std::move(answer.obj);
    }

    Routine GetContent(Article article) {
        auto page = co_await http().post("web", "game/Article/Get", whoAsks(article.Id));
        auto answer = fromJson<Done>(page);
        if (!page) co_await Refuse({"网络连接失败", "Network connection failed"});
        liked = answer.code & 1, disliked = answer.code & 2;
        paragraphs.clear();
        whole.clear();
        for (auto& line : split(answer.error, "\n"))
            if (!trimmed(line).empty())
                paragraphs.push_back({int(paragraphs.size()), GetRichTextString(line)}),
                    whole += (whole.empty() ? "" : "\n") + paragraphs.back().words;
    }

    Routine vote(Article article, bool up) {
        if (std::exchange(isGeting, true)) co_return;
        bool &mine = up ? liked : disliked, &other = up ? disliked : liked, now = !mine;
        Fields fields = whoAsks(article.Id);
        fields.insert(fields.end(),
            {{"nameRole", home().RoleName}, {up ? "like" : "dislike", now ? "True" : "False"}, {"sign", sign(std::to_string(article.Id))}});
        auto page = co_await http().post("web", up ? "game/Article/Like" : "game/Article/Dislike", fields);
        isGeting = false;
        auto answer = fromJson<Done>(page);
        if (!page) co_return Msg({"网络连接失败", "Network connection failed"});
        if (answer.code == -1) co_return Msg({"请稍后再操作", "Please try again later"});
        if (answer.code == -2) co_return Msg({"重复操作", "Repeated operation"});
        if (answer.code < 0) co_return Msg({"操作失败", "Operation failed"});
        mine = now, other = false;
        for (auto& listed : all)
            if (listed.Id == article.Id) listed.LikeCount = answer.code & 65535, listed.DislikeCount = answer.code >> 16;
        static const Text said[2][2] = {
            {{"已取消踩", "Downvote cancelled"}, {"已踩", "Downvoted"}}, {{"已取消顶", "Upvote cancelled"}, {"已顶", "Upvoted"}}};
        Msg(said[up][now]);
    }

    // One writes on the board's own page; the service learns first who will.
    Routine AddArticle() {
        std::string site = settings().text("articles"), number = std::to_string(platform().Any(10001));
        if (site.empty()) co_await Refuse({"投稿写在文集的网页上，练习世界没有这个网页", "Articles are written on the board's web page, which the practice world doesn't have"});
        auto page = co_await http().post("web", "game/Article/Sign", {{"sign", sign("", number)}});
        if (!page) co_return Msg({"网络连接失败", "Network connection failed"});
        OpenAddress(site + "Article/Add?rand=" + number + "&idGame=" + idGame + "&idZone=" + std::to_string(home().ServerId) +
                    "&idUser=" + std::to_string(home().UserID) + "&idRole=" + std::to_string(home().RoleId) +
                    "&nameRole=" + escaped(base64(home().RoleName)));
    }
};

// What the practice world's people have written

struct Written {
    int id, category;
    Text title, author;
    int day, likes, dislikes;                           // of the month
    Text words;
};
const Written board[] = {
    {1, 1, {"听音辨位的三个习惯", "Three habits for finding your way"}, {"叶满笺", "Ye Manjian"}, 3, 41, 2,
        {"第一，进一个地方先站三秒。喷泉、铁锤、旗子，都会告诉你它们在哪边。\n第二，走直线。歪着走，声音跟着你转，你就数不清了。\n第三，撞了墙别急着退，沿着它走，墙总有尽头。",
            "First: wherever you come in, stand still for three seconds. Fountain, hammer and banner tell you where they are.\nSecond: walk straight. If you drift, all sounds turn with you, and you lose count.\nThird: when you meet a wall, don't step back. Follow it. Every wall ends somewhere."}},
    {2, 1, {"头十级，钱该花在哪里", "Where your first coins should go"}, {"袁九九", "Yuan Jiujiu"}, 8, 33, 4,
        {"我算过。金创药先买五份，够你打一天。\n剩下的学本门的第一招，它比什么都省药。\n别换金币，现在没有地方花。",
            "I have added it up. Buy five salves first: they last a day of fights.\nSpend the rest on your own school's first skill. It saves more salve than it costs.\nDon't change anything for gold; nobody takes it yet."}},
    {3, 2, {"我在雁回帮迷路的那个晚上", "The night I was lost among the Wild Geese"}, {"崔千山", "Cui Qianshan"}, 11, 27, 1,
        {"那天晚上下线的人太多，山上只剩我和虫子。\n我喊了一声，有人用笛子回了我。他也迷路了。\n后来我们天天一起迷路。",
            "So many had gone to bed that only the crickets and I were left on the mountain.\nI called. Somebody answered on a flute. He was lost as well.\nWe have been getting lost together ever since."}},
    {4, 2, {"师父说过的一句话", "Something my master said"}, {"宋砚", "Song Yan"}, 14, 22, 0,
        {"他从不说我下错了棋，只问：你听见了吗？\n有一天我自己说，刚才那步，我没有听。他就再也没有问过。",
            "He never told me that a move was wrong. He only asked: did you hear it?\nOne day I said by myself: that one, I didn't listen. He never asked again."}},
    {5, 3, {"借声音的人", "The man who borrowed voices"}, {"叶满笺", "Ye Manjian"}, 17, 38, 3,
        {"渡口有个人，专门借别人的声音。借你的咳嗽，借她的笑。\n他还的时候总多还一点：一句晚安，一声小心脚下。\n有一天他自己没有声音了。整条街的人，一人还了他一个字。",
            "At the ferry lived a man who borrowed voices: your cough, her laugh.\nHe always gave back a little more: a good night, a mind the step.\nOne day he had no voice of his own left. The whole street came, and each gave him back one word."}},
};
std::string textOf(const Written& article) { return article.words.str(); }

struct Votes {
    std::map<int, int> given;
};             // by article: 1 up, 2 down

const Written* find(int id) {
    auto found = std::ranges::find(board, id, &Written::id);
    return found == std::end(board) ? nullptr : found;
}
int votesOf(const Written& article, int kind) {
    int count = kind == 1 ? article.likes : article.dislikes;
    for (auto& [id, role] : practice().roles)
        if (auto& given = role.get<Votes>().given; given.contains(article.id)) count += given.at(article.id) == kind;
    return count;
}
Role* asker(std::map<std::string, std::string>& fields) {
    auto found = practice().roles.find(u32(std::atoi(fields["idRole"].c_str())));
    return found == practice().roles.end() ? nullptr : &found->second;
}
std::string json(const auto& answer) { return nlohmann::json(answer).dump(); }

auto voted(int kind, const std::string& field) {
    return [=](std::map<std::string, std::string>& fields) {
        auto* article = find(std::atoi(fields["idArticle"].c_str()));
        auto* role = asker(fields);
        if (!article || !role) return json(Done{-3, ""});
        auto& given = role->get<Votes>().given;
        int before = given.contains(article->id) ? given[article->id] : 0;
        if ((fields[field] == "True") == (before == kind)) return json(Done{-2, ""});
        before == kind ? void(given.erase(article->id)) : void(given[article->id] = kind);
        return json(Done{votesOf(*article, 1) | votesOf(*article, 2) << 16, ""});
    };
}
}

void articles(Feature& f) {
    f.screen<WenJiLayer>("WenJi");
    f.page("game/Article/GetList", [](auto&) {
        ArticleList list{true, {}};
        for (auto& each : board)
            list.obj.push_back(
                {each.id, Text("2026-12-{0}T20:00:00")(each.day < 10 ? "0" + std::to_string(each.day) : std::to_string(each.day)).en,
                    each.title.str(), each.author.str(), 1, each.category, votesOf(each, 1), votesOf(each, 2)});
        return json(list);
    });
    f.page("game/Article/Get", [](auto& fields) {
        auto* article = find(std::atoi(fields["idArticle"].c_str()));
        if (!article) return json(Done{0, ""});
        Role* role = asker(fields);
        return json(Done{role ? role->get<Votes>().given[article->id] : 0, textOf(*article)});
    });
    f.page("game/Article/Like", voted(1, "like"));
    f.page("game/Article/Dislike", voted(2, "dislike"));
    f.page("game/Article/Sign", [](auto&) { return json(Done{}); });
}
