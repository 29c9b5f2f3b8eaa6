#pragma once
#include "core/routine.hpp"
#include "core/text.hpp"
#include "platform/live.hpp"
#include "platform/web.hpp"

#include <map>

// What came of a web request.
struct Page {
    int status = 0;                                     // 200, 404 …; 0: no server answered
    std::string type = {}, text = {};                   // "text/plain"
    Text error = {};                                    // why it failed, in words for the player
    Transfer::Fault fault = Transfer::none;
    explicit operator bool() const { return error.empty(); }
};

// Web requests:
//
//     auto page = co_await http().get("notices", "driftmoor/Win/notice.txt");
//     if (!page) co_return Msg({"获取公告失败", "Failed to get notice"});
//
// `site` is the setting that holds the server's address, up to the host. Without one the practice world answers. What
// nobody waits for any more is broken off.
class Http : public Live<Http> {
public:
    using Fields = std::vector<WebField>;
    [[nodiscard]] Answer<Page> get(const std::string& site, const std::string& path, Fields fields = {}, WebTerms terms = {});
    [[nodiscard]] Answer<Page> post(const std::string& site, const std::string& path, Fields fields, WebTerms terms = {});
    [[nodiscard]] Answer<Page> upload(const std::string& site, const std::string& path, Fields fields, WebTerms terms = {});
    [[nodiscard]] Answer<Page> json(const std::string& site, const std::string& path, std::string body, WebTerms terms = {});
    [[nodiscard]] Answer<Page> whole(const std::string& site, const std::string& path, std::string body, const std::string& type, WebTerms terms = {});

    std::string address(const std::string& site, const std::string& path) const;       // empty where the practice world answers

    void pump();                                        // once a tick
    bool awaited() const;                               // an answer from outside the process

    // The practice world's: a page gets all fields by name, however they came, and gives its text. What came whole is "body".
    using Answering = std::function<std::string(std::map<std::string, std::string>& fields)>;
    std::map<std::string, Answering> pages;

private:
    struct Asked {
        std::string path;
        WebRequest request;
        Answer<Page> answer = {};
        std::shared_ptr<Transfer> transfer = {};        // none yet where the practice world answers
    };
    Web web;
    std::list<Asked> open;

    Answer<Page> ask(const std::string& site, const std::string& path, WebRequest request);
    bool settled(Asked& asked);
    std::shared_ptr<Transfer> practice(const Asked& asked);
};
inline Http& http() { return Http::instance(); }
