#pragma once
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

struct WebField {
    std::string name, value;
    std::string file = {}, type = {};       // an uploaded file has a name and a type, "image/png"
};

// What holds for one request.
struct WebTerms {
    double seconds = 30;                    // for the whole answer; where it comes in pieces, for a silence
    size_t bytes = 4 << 20;                 // longer answers are broken off
    bool secret = false;                    // only leaves over https or to this machine, and follows no redirection
    std::function<void(std::string_view)> pieces = {};      // takes a found page as it comes; its text stays empty
};

struct WebRequest {
    enum Kind { get, form, upload, whole } kind = get;           // how the fields travel
    std::vector<WebField> fields = {};
    WebTerms terms = {};
    std::string body = {}, type = {};       // whole: a text of this type in place of the fields
    std::string address = {};
};

// What has come so far.
struct Transfer {
    enum Fault { none, failed, slow, tooLong, untrusted, insecure };
    int status = 0;                         // 200, 404 …; 0: no server answered
    std::string type = {}, text = {};       // "text/plain"
    Fault fault = none;
    bool over = false;
};

// Requests to web servers, which go on while pump() is called.
class Web {
public:
    std::shared_ptr<Transfer> send(const WebRequest& request);     // whoever drops it ends it
    void pump();                                                   // takes 2 ms at most, and no more than can be dealt with in a tick

private:
    static constexpr size_t atOnce = 500'000;                      // bytes
    size_t came = 0;
    std::shared_ptr<void> transfers;
};

std::string escaped(const std::string& text);           // as a part of an address
