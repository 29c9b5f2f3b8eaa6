#include "web_server.hpp"

#include <arpa/inet.h>
#include <chrono>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

WebServer::WebServer(std::map<std::string, Reply> replies) : pages(std::move(replies)), listener(socket(AF_INET, SOCK_STREAM, 0)) {
    sockaddr_in place{.sin_family = AF_INET, .sin_port = 0, .sin_addr = {htonl(INADDR_LOOPBACK)}, .sin_zero = {}};
    socklen_t size = sizeof place;
    auto* address = reinterpret_cast<sockaddr*>(&place);
    if (bind(listener, address, size) || listen(listener, 8) || getsockname(listener, address, &size))
        throw std::runtime_error("the test's web server can't start");
    port = ntohs(place.sin_port);
    thread = std::thread([this] {
        while (!over)
            if (ready(listener, POLLIN)) {
                int client = accept(listener, nullptr, nullptr);
                serve(client);
                close(client);
            }
    });
}

WebServer::~WebServer() {
    over = true;
    thread.join();
    close(listener);
}

std::string WebServer::asked() {
    std::lock_guard lock(mutex);
    return last;
}

void WebServer::change(const std::string& path, const Reply& reply) {
    std::lock_guard lock(mutex);
    pages[path] = reply;
}

void WebServer::serve(int client) {
    std::string asked = request(client);
    size_t path = asked.find(' ') + 1;
    Reply reply{.status = 404};
    {
        std::lock_guard lock(mutex);
        auto page = pages.find(asked.substr(path, asked.find_first_of("? ", path) - path));
        if (page != pages.end()) reply = page->second;
        last = std::move(asked);
    }
    if (reply.after && ready(client, POLLIN, reply.after)) return;                 // whoever asked has gone
    std::string head = "HTTP/1.1 " + std::to_string(reply.status) + " Answer\r\nConnection: close\r\n" + reply.head;
    if (reply.end != Reply::endless) head += "Content-Length: " + std::to_string(reply.text.size() + (reply.end == Reply::cut)) + "\r\n";
    bool open = send(client, head + "Content-Type: " + reply.type + "\r\n\r\n" + reply.text);
    while (open && reply.end == Reply::endless) open = send(client, reply.text);
}

std::string WebServer::request(int client) {
    std::string text;
    size_t whole = std::string::npos;
    for (char piece[4096]; text.size() < whole && ready(client, POLLIN);) {
        ssize_t count = recv(client, piece, sizeof piece, 0);
        if (count <= 0) break;
        text.append(piece, size_t(count));
        size_t head = text.find("\r\n\r\n"), length = text.find("Content-Length: ");
        if (head != text.npos) whole = head + 4 + (length < head ? std::stoul(text.substr(length + 16)) : 0);
    }
    return text;
}

bool WebServer::ready(int socket, short what, double seconds) {
    using namespace std::chrono;
    for (auto end = steady_clock::now() + duration<double>(seconds); !over && steady_clock::now() < end;)
        if (pollfd one{socket, what, 0}; poll(&one, 1, 10) > 0) return true;
    return false;
}

bool WebServer::send(int client, std::string_view text) {
    while (!text.empty()) {
        if (!ready(client, POLLOUT)) return false;
        ssize_t count = ::send(client, text.data(), text.size(), MSG_DONTWAIT | MSG_NOSIGNAL);
        if (count < 0) return false;
        text.remove_prefix(size_t(count));
    }
    return true;
}
