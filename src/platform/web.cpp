/*
 * Fetches and sends over HTTP with libcurl without holding up the caller. send() sets up a
 * transfer and returns it at once; the data moves only in pump(), which has to be called again and
 * again. While it runs, receive() fills in text and status, and at the end pump() sets the fault,
 * the type and, last, that it is over. All transfers of a Web share one multi handle, and letting
 * go of a transfer cancels it.
 */
#include "platform/web.hpp"

#include <arpa/inet.h>
#include <chrono>
#include <curl/curl.h>

namespace {
// Curl holds bare pointers to this object, so it must stay where it is until its handle is out of
// the multi handle. It shares that one, which therefore outlives the last transfer.
struct Running : Transfer {
    std::shared_ptr<void> transfers;
    CURL* curl = curl_easy_init();
    curl_slist* head = nullptr;
    curl_mime* form = nullptr;
    size_t room = 0;                        // bytes that may still come
    size_t* came = nullptr;                 // since the pump began, with all others

    // The order counts: the handle leaves the multi handle before it is cleaned up, and form and
    // headers go last because curl uses them until then.
    ~Running() {
        curl_multi_remove_handle(transfers.get(), curl);
        curl_easy_cleanup(curl);
        curl_mime_free(form);
        curl_slist_free_all(head);
    }
    // T must be the very type curl writes for this question, such as long for the response code; a
    // smaller one would be overrun.
    template <class T> T info(CURLINFO what) {
        T value{};
        curl_easy_getinfo(curl, what, &value);
        return value;
    }
};

size_t receive(char* piece, size_t, size_t count, void* to) {
    auto& running = *static_cast<Running*>(to);
    // Taking fewer bytes than offered makes curl stop with CURLE_WRITE_ERROR, which fault()
    // reports as tooLong. With room for 100, a piece of 150 is refused whole. The unnamed size is
    // always 1, so count is in bytes.
    if (count > running.room) return 0;
    running.room -= count;
    *running.came += count;
    running.status = int(running.info<long>(CURLINFO_RESPONSE_CODE));
    running.text.append(piece, count);
    return count;
}

Transfer::Fault fault(CURLcode result) {
    switch (result) {
        case CURLE_OK: return Transfer::none;
        case CURLE_OPERATION_TIMEDOUT: return Transfer::slow;
        case CURLE_WRITE_ERROR: return Transfer::tooLong;
        case CURLE_PEER_FAILED_VERIFICATION: return Transfer::untrusted;
        default: return Transfer::failed;
    }
}

struct Server {
    bool https = false, here = false;       // here: on this machine
};

Server server(const std::string& address) {
    std::unique_ptr<CURLU, decltype(&curl_url_cleanup)> url(curl_url(), curl_url_cleanup);
    // An address that curl can't read counts as neither https nor local, so send() refuses it for
    // a secret request.
    if (curl_url_set(url.get(), CURLUPART_URL, address.c_str(), 0)) return {};
    auto part = [&](CURLUPart which) {
        char* text = nullptr;
        curl_url_get(url.get(), which, &text, 0);
        std::string copy = text ? text : "";
        curl_free(text);
        return copy;
    };
    std::string host = part(CURLUPART_HOST);
    in_addr number{};
    bool loopback = inet_pton(AF_INET, host.c_str(), &number) == 1 && ntohl(number.s_addr) >> 24 == 127;
    return {part(CURLUPART_SCHEME) == "https", loopback || host == "localhost" || host == "[::1]"};
}

std::string joined(const std::vector<WebField>& fields) {       // "name=value&name=value"
    std::string text;
    // Both sides are escaped, so a "&" or "=" within a value can't begin another field.
    for (auto& field : fields) text += (text.empty() ? "" : "&") + escaped(field.name) + "=" + escaped(field.value);
    return text;
}

void compose(Running& running, const WebRequest& request) {
    CURL* curl = running.curl;
    std::string address = request.address;
    auto post = [&](const std::string& body) {
        // The size has to come first: curl copies that many bytes in the next call, and would
        // otherwise stop at a zero byte. The copy is needed because a joined body is gone after
        // this statement.
        curl_easy_setopt(curl, CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(body.size()));
        curl_easy_setopt(curl, CURLOPT_COPYPOSTFIELDS, body.data());
    };
    switch (request.kind) {
        case WebRequest::get:
            if (!request.fields.empty()) address += "?" + joined(request.fields);
            break;
        case WebRequest::form: post(joined(request.fields)); break;
        case WebRequest::whole:
            // Curl doesn't copy the list; the transfer keeps it until its end.
            running.head = curl_slist_append(nullptr, ("Content-Type: " + request.type).c_str());
            curl_easy_setopt(curl, CURLOPT_HTTPHEADER, running.head);
            post(request.body);
            break;
        case WebRequest::upload:
            running.form = curl_mime_init(curl);
            for (auto& field : request.fields) {
                auto* part = curl_mime_addpart(running.form);
                curl_mime_name(part, field.name.c_str());
                curl_mime_data(part, field.value.data(), field.value.size());
                if (!field.file.empty()) curl_mime_filename(part, field.file.c_str());
                if (!field.type.empty()) curl_mime_type(part, field.type.c_str());
            }
            curl_easy_setopt(curl, CURLOPT_MIMEPOST, running.form);
    }
    curl_easy_setopt(curl, CURLOPT_URL, address.c_str());
}

void limit(Running& running, const WebTerms& terms, Server server) {
    CURL* curl = running.curl;
    running.room = terms.bytes;
    curl_easy_setopt(curl, CURLOPT_CONNECTTIMEOUT_MS, long(terms.seconds * 1000));
    // In pieces there is no limit for the whole, only for silence: under one byte a second for
    // that long ends it. Curl counts this in whole seconds and takes 0 as no limit, so 0.5 becomes
    // 1.
    if (terms.pieces) {
        curl_easy_setopt(curl, CURLOPT_LOW_SPEED_LIMIT, 1L);
        curl_easy_setopt(curl, CURLOPT_LOW_SPEED_TIME, std::max(1L, long(terms.seconds)));
    } else curl_easy_setopt(curl, CURLOPT_TIMEOUT_MS, long(terms.seconds * 1000));
    curl_easy_setopt(curl, CURLOPT_BUFFERSIZE, 4096L);           // it reads a hundred of them before others have their turn
    curl_easy_setopt(curl, CURLOPT_QUICK_EXIT, 1L);              // never waits for a name server that doesn't answer

    curl_easy_setopt(curl, CURLOPT_PROTOCOLS_STR, "http,https");
    // What began with https can't be led on to plain http. A secret request follows no redirection
    // at all, as that could take it to another server.
    curl_easy_setopt(curl, CURLOPT_REDIR_PROTOCOLS_STR, server.https ? "https" : "http,https");
    curl_easy_setopt(curl, CURLOPT_FOLLOWLOCATION, terms.secret ? 0L : 1L);
    curl_easy_setopt(curl, CURLOPT_MAXREDIRS, 5L);
    // To curl an empty name means no proxy, while leaving the option out would let the environment
    // choose.
    if (server.here) curl_easy_setopt(curl, CURLOPT_PROXY, "");          // whatever the environment names
}
}

std::shared_ptr<Transfer> Web::send(const WebRequest& request) {
    Server to = server(request.address);
    // Refused before anything is sent; the caller gets a transfer that is already over. Plain http
    // will do only on this machine.
    if (request.terms.secret && !to.https && !to.here)
        return std::make_shared<Transfer>(Transfer{.fault = Transfer::insecure, .over = true});

    if (!transfers) transfers = {curl_multi_init(), curl_multi_cleanup};
    auto running = std::make_shared<Running>();
    running->transfers = transfers;
    running->came = &came;
    compose(*running, request);
    limit(*running, request.terms, to);
    curl_easy_setopt(running->curl, CURLOPT_WRITEFUNCTION, receive);
    curl_easy_setopt(running->curl, CURLOPT_WRITEDATA, running.get());
    curl_easy_setopt(running->curl, CURLOPT_PRIVATE, running.get());
    curl_multi_add_handle(transfers.get(), running->curl);
    return running;
}

void Web::pump() {
    using namespace std::chrono;
    if (!transfers) return;
    int running = 0, ready = 0;
    auto end = steady_clock::now() + 2ms;
    came = 0;
    do {
        curl_multi_perform(transfers.get(), &running);
        // With a time of 0 this only asks whether more is ready. The loop ends when nothing is,
        // when enough bytes came or after 2 ms; the limits are tested between rounds, so a round
        // may overshoot them.
        curl_multi_wait(transfers.get(), nullptr, 0, 0, &ready);
    } while (ready && came < atOnce && steady_clock::now() < end);

    for (int left = 0; auto* message = curl_multi_info_read(transfers.get(), &left);) {
        Running* ended = nullptr;
        // The way back from curl's handle to the transfer that send() stored with it.
        curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &ended);
        ended->fault = fault(message->data.result);
        ended->status = int(ended->info<long>(CURLINFO_RESPONSE_CODE));
        // Cuts off the parameters: "text/html; charset=utf-8" becomes "text/html". The pointer is
        // null without such a header, and its text belongs to curl, so it is copied.
        if (auto* type = ended->info<char*>(CURLINFO_CONTENT_TYPE)) ended->type = std::string(type, std::strcspn(type, "; "));
        ended->over = true;
    }
}

// "a b&c" becomes "a%20b%26c". If curl can't do it, the result is empty.
std::string escaped(const std::string& text) {
    char* safe = curl_easy_escape(nullptr, text.data(), int(text.size()));
    std::string copy = safe ? safe : "";
    curl_free(safe);
    return copy;
}
