// The article board: what players of all servers have written, read aloud and then paragraph by paragraph.
#include "social/articles.hpp"

#include "core/digest.hpp"
#include "core/prefs.hpp"
#include "core/settings.hpp"
#include "core/speech.hpp"
#include "core/spoken.hpp"
#include "game/feature.hpp"
#include "player.hpp"

#include <algorithm>
#include <openssl/evp.h>

namespace {
const std::string idGame = "3";                           // what the service calls this one
const Text categories[] = {{"游戏攻略", "Game Guide"}, {"情感经历", "Matters of the Heart"}, {"原创故事", "Original Story"}};
const Text rules[] = {
    {"写自己的话。别人的文章，请让别人来投。", "Write in your own words. What others wrote is theirs to send."},
    {"写给耳朵：短句，少用符号，不靠图片。", "Write for the ear: short sentences, few signs, no pictures."},
    {"攻略里的数字，请先自己试过。", "Try the figures in a guide yourself first."},
    {"说事，不说人的坏话，也不写别人的电话和住处。", "Speak of things, not ill of people, and leave out where they live."},
    {"不登广告，不买卖账号。", "No advertisements, and no accounts for sale."},
    {"每人对一篇文章只能顶或踩一次，随时可以取消。", "Everybody has one vote on an article, and can take it back at any time."},
};

Text GetServerName(int zone) {
    static const struct { Text name; std::set<int> zones; } servers[] = {
        {{"一区", "Server 1"}, {1, 3, 5, 6, 7, 12}}, {{"二区", "Server 2"}, {2, 13, 15}}, {{"三区", "Server 3"}, {14, 16, 18}}, {{"四区", "Server 4"}, {17}}};
    for (auto& server : servers)
        if (server.zones.contains(zone)) return server.name;
    return {};
}
Text say(const Article& article) {
    return Text{"{0}——{1}（{2}）顶{3}踩{4} {5}", "{0}, by {1}, {2}, {3} for, {4} against, {5}"}(article.Title, article.RoleName,
        GetServerName(article.idZone), article.LikeCount, article.DislikeCount, article.CreateTime.substr(0, article.CreateTime.find('T')));
}

// Votes and new articles are signed with a word that only the game and the service know.
std::string sign(const std::string& article, const std::string& last = "") {
    std::string id = std::to_string(home().RoleId), user = std::to_string(home().UserID), zone = std::to_string(home().ServerId);
    return GetMD5WithString(settings().text("article_key") + article + id + user + home().RoleName + idGame + zone + last);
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
        auto& types = elements.Plain([this] { return Text{"选择文章类型，当前已选择", "Kind of articles, now "} + categories[type]; });
        for (int each = 0; each < int(std::size(categories)); ++each)
            types.Toggle(categories[each], [=, this] { return type == each; }, [=, this](bool) { type = each; });

        list = &elements.List({"文章", "Articles"}, [this] { return shown(); }, &Article::Id, say, [this](Article pressed) { return GetContent(pressed); });
        content = &elements.List("", [this]() -> auto& { return rows; }, &Row::number, [](auto& row) { return row.words(); },
                                 [this](auto& row) { row.press ? row.press() : focus.ExecuteCurAction(); }).Hidden();

        elements.Toggle({"按顶-踩数量排序", "The best liked first"}, [this] { return bool(byVotes); }, [this](bool on) { byVotes = on; });
        auto& read = elements.Plain({"查看规则", "View Rules"});
        for (auto& rule : rules) read.Plain(rule);
        elements.Button({"我要投稿", "Post Article"}, [this] { return AddArticle(); });
        run(GetWenJiList());
    }

private:
    struct Row { int number; Words words; ScreenElement::Step press; };
    ScreenElement *list, *content;
    std::vector<Article> all;
    std::vector<Row> rows;                              // of the one that is read: its paragraphs, and the votes
    int type = 0;
    bool liked = false, disliked = false, isAsking = false;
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
        if (!page) co_return Msg({"网络连接失败", "The connection failed"});
        if (answer.issucceed) all = std::move(answer.obj);
    }

    Routine GetContent(Article article) {
        if (std::exchange(isAsking, true)) co_return;
        auto page = co_await http().post("web", "game/Article/Get", whoAsks(article.Id));
        isAsking = false;
        auto answer = fromJson<ArticleAnswer>(page);
        if (!page) co_return Msg({"网络连接失败", "The connection failed"});
        if (screens().Top() != this || &focus.Level() != list) co_return;            // whoever has gone on isn't called back
        liked = answer.code & 1, disliked = answer.code & 2;
        rows.clear();
        auto add = [this](const Words& words, const ScreenElement::Step& press = {}) { rows.push_back({int(rows.size()), words, press}); };
        std::string whole;
        for (auto& line : split(answer.error, "\n")) {
            if (trimmed(line).empty()) continue;
            std::string words = GetRichTextString(line);
            whole += (whole.empty() ? "" : "\n") + words;
            add(words);
        }
        add([this] { return liked ? Text{"取消顶", "Take back the like"} : Text{"顶", "Like"}; }, [=, this] { return vote(article, true); });
        add([this] { return disliked ? Text{"取消踩", "Take back the dislike"} : Text{"踩", "Dislike"}; }, [=, this] { return vote(article, false); });
        focus.JumpToLayer(*content, -1, false);
        content->forget();                              // before the first paragraph
        PlayTextSound(whole);
    }

    Routine vote(Article article, bool up) {
        if (std::exchange(isAsking, true)) co_return;
        bool &mine = up ? liked : disliked, &other = up ? disliked : liked, now = !mine;
        Fields fields = whoAsks(article.Id);
        fields.insert(fields.end(),
            {{"nameRole", home().RoleName}, {up ? "like" : "dislike", now ? "True" : "False"}, {"sign", sign(std::to_string(article.Id))}});
        auto page = co_await http().post("web", up ? "game/Article/Like" : "game/Article/Dislike", fields);
        isAsking = false;
        auto answer = fromJson<ArticleAnswer>(page);
        if (!page) co_return Msg({"网络连接失败", "The connection failed"});
        if (answer.code == -1) co_return Msg({"请稍后再操作", "Try again in a moment"});
        if (answer.code == -2) co_return Msg({"重复操作", "You have done that already"});
        if (answer.code < 0) co_return Msg({"操作失败", "It failed"});
        mine = now, other = false;
        for (auto& listed : all)
            if (listed.Id == article.Id) listed.LikeCount = answer.code & 65535, listed.DislikeCount = answer.code >> 16;
        if (up) Msg(now ? Text{"已顶", "Liked"} : Text{"已取消顶", "Like taken back"});
        else Msg(now ? Text{"已踩", "Disliked"} : Text{"已取消踩", "Dislike taken back"});
    }

    // One writes on the board's own page; the service learns first who will.
    Routine AddArticle() {
        std::string site = settings().text("articles"), number = std::to_string(platform().Any(10001));
        if (site.empty()) co_await Refuse({"投稿写在文集的网页上，练习世界没有这个网页", "Articles are written on the board's web page, which the practice world doesn't have"});
        auto page = co_await http().post("web", "game/Article/Sign", {{"sign", sign("", number)}});
        if (!page) co_return Msg({"网络连接失败", "The connection failed"});
        OpenAddress(site + "Article/Add?rand=" + number + "&idGame=" + idGame + "&idZone=" + std::to_string(home().ServerId) +
                    "&idUser=" + std::to_string(home().UserID) + "&idRole=" + std::to_string(home().RoleId) +
                    "&nameRole=" + escaped(base64(home().RoleName)));
    }
};
}

void articles(Feature& f) { f.screen<WenJiLayer>("WenJi"); }
