// The article board in the practice world: what its people have written, and how they are read.
#include "game/feature.hpp"
#include "practice/role.hpp"
#include "social/articles.hpp"

#include <algorithm>

namespace {
struct Written {
    int id, category;
    Text title, author;
    int day, likes, dislikes;                           // day: of last December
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

struct Votes { std::map<int, int> given; };             // by article: 1 up, 2 down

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
        if (!article || !role) return json(ArticleAnswer{-3, ""});
        auto& given = role->get<Votes>().given;
        int before = given.contains(article->id) ? given[article->id] : 0;
        if ((fields[field] == "True") == (before == kind)) return json(ArticleAnswer{-2, ""});
        before == kind ? void(given.erase(article->id)) : void(given[article->id] = kind);
        return json(ArticleAnswer{votesOf(*article, 1) | votesOf(*article, 2) << 16, ""});
    };
}
}

void authors(Feature& f) {
    f.page("game/Article/GetList", [](auto&) {
        ArticleList list{true, {}};
        for (auto& each : board)
            list.obj.push_back({each.id, "2026-12-" + std::string(each.day < 10 ? "0" : "") + std::to_string(each.day) + "T20:00:00", each.title.str(),
                each.author.str(), 1, each.category, votesOf(each, 1), votesOf(each, 2)});
        return json(list);
    });
    f.page("game/Article/Get", [](auto& fields) {
        auto* article = find(std::atoi(fields["idArticle"].c_str()));
        if (!article) return json(ArticleAnswer{0, ""});
        Role* role = asker(fields);
        return json(ArticleAnswer{role ? role->get<Votes>().given[article->id] : 0, article->words.str()});
    });
    f.page("game/Article/Like", voted(1, "like"));
    f.page("game/Article/Dislike", voted(2, "dislike"));
    f.page("game/Article/Sign", [](auto&) { return json(ArticleAnswer{}); });
}
