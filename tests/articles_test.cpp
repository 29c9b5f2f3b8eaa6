#include "client.hpp"

#include <gtest/gtest.h>

TEST(Articles, AVoteReachesTheOneThatWasReadWhereverItStandsNow) {
    Client client;
    int likes = 4;
    std::string reached;
    http().pages["game/Article/GetList"] = [&](auto&) {
        auto row = [](int id, int likes) { return R"({"Id":)" + std::to_string(id) + R"(,"Title":"No. )" + std::to_string(id) + R"(","Category":1,"LikeCount":)" + std::to_string(likes) + "}"; };
        return R"({"issucceed":true,"obj":[)" + row(1, 5) + "," + row(2, likes) + "]}";
    };
    http().pages["game/Article/Get"] = [](auto&) { return R"({"code":0,"error":"Words"})"; };
    http().pages["game/Article/Like"] = http().pages["game/Article/Dislike"] = [&](auto& fields) {
        reached += fields["idArticle"];
        return R"({"error":null,"code":)" + std::to_string(likes += 3) + "}";
    };
    client.heard("open Guest\nopen WenJi\nwait 0.2\nfind The best liked\nkey Up\nfind Articles\nkey Up");
    EXPECT_TRUE(client.heard("key Right").starts_with("No. 2"));
    client.heard("key Up\nwait 0.2\nfind Like\nkey Up\nwait 0.2\nfind Dislike\nkey Up\nwait 0.2");
    EXPECT_EQ(reached, "22");
    EXPECT_TRUE(client.heard("key Down").starts_with("No. 2")) << "the focus went with it";
    EXPECT_TRUE(client.heard("key Left").starts_with("No. 2")) << "to the first place";
}
