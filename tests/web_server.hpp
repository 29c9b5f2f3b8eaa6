#pragma once
#include <atomic>
#include <map>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

// A web server on a free port of this machine, for tests that need a real connection. It answers one request at a time.
class WebServer {
public:
    struct Reply {
        std::string text = {}, type = "text/plain";
        int status = 200;
        std::string head = {};                          // more of it: "Location: /other\r\n"
        double after = 0;                               // seconds until it comes
        enum { whole, cut, endless } end = whole;       // cut: the connection breaks before the text is complete
    };
    explicit WebServer(std::map<std::string, Reply> pages);         // by their paths: {{"/notice.txt", {"text"}}}
    ~WebServer();

    std::string address() const { return "http://127.0.0.1:" + std::to_string(port); }
    std::string asked();                                // the last request, head and body
    void change(const std::string& path, const Reply& reply);

private:
    std::map<std::string, Reply> pages;
    int listener, port;
    std::atomic<bool> over = false;
    std::mutex mutex;
    std::string last;
    std::thread thread;

    void serve(int client);
    std::string request(int client);
    bool ready(int socket, short what, double seconds = 10);
    bool send(int client, std::string_view text);
};
