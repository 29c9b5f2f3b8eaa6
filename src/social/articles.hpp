#pragma once
#include "net/json_page.hpp"

// What the article board's service answers.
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
struct ArticleAnswer {
    int code = 0;
    std::string error;
    NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(ArticleAnswer, code, error)
};
