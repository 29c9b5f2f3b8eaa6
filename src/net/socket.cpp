#include "net/socket.hpp"

#include <arpa/inet.h>
#include <atomic>
#include <netdb.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/socket.h>
#include <thread>
#include <unistd.h>

namespace {
constexpr double longestConnect = 10, longestSend = 5;
constexpr std::size_t mostAtOnce = 1 << 20;

// An address by name. Asking for it is the one thing that can't be done without waiting, so it is done aside.
struct Name {
    std::atomic<bool> known = false;
    in_addr address{};                                  // 0.0.0.0: there is none

    static std::shared_ptr<Name> ask(const std::string& host) {
        auto name = std::make_shared<Name>();
        if (inet_pton(AF_INET, host.c_str(), &name->address) == 1) name->known = true;
        else std::thread([name, host] { name->find(host); }).detach();
        return name;
    }

private:
    void find(const std::string& host) {
        addrinfo wish{}, *found = nullptr;
        wish.ai_family = AF_INET;
        if (!getaddrinfo(host.c_str(), nullptr, &wish, &found)) {
            address = reinterpret_cast<sockaddr_in*>(found->ai_addr)->sin_addr;
            freeaddrinfo(found);
        }
        known = true;
    }
};

void tune(int socket) {
    int on = 1, buffer = 81'920;
    setsockopt(socket, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
    setsockopt(socket, SOL_SOCKET, SO_SNDBUF, &buffer, sizeof buffer);
    setsockopt(socket, SOL_SOCKET, SO_RCVBUF, &buffer, sizeof buffer);
}

class Socket : public Line {
public:
    explicit Socket(int accepted) : socket(accepted), connected(true) { tune(socket); }
    Socket(const std::string& host, int port) : socket(-1), port(port), name(Name::ask(host)) { goOn(); }
    ~Socket() override {
        if (socket < 0) return;
        flush();
        Bytes unread;
        fill(unread);                                   // else the other side would lose what is still on its way
        close(socket);
    }

    void send(std::span<const u8> bytes) override {
        if (!unsent()) since = now();
        out.insert(out.end(), bytes.begin(), bytes.end());
        goOn();
    }
    Loss receive(Bytes& in) override {
        goOn();
        if (connected && !loss) fill(in);
        return Loss(loss);
    }
    void finish() override {
        finishing = true;
        goOn();
    }
    std::size_t unsent() const override { return out.size() - sent; }
    double now() const override { return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count(); }
    bool isOutside() const override { return true; }

private:
    int socket, port = 0;
    std::shared_ptr<Name> name;
    bool connected = false, finishing = false;
    int loss = 0;
    Bytes out;
    std::size_t sent = 0;
    double since = now();                               // when it last went on

    void lose(Loss cause) {
        if (!loss) loss = int(cause);
    }
    void goOn() {
        if (!connected && !loss) connect();
        if (connected && !loss) flush();
    }
    void connect() {
        if (now() - since > longestConnect) return lose(Loss::unreachable);
        if (socket < 0) {
            if (!name->known) return;
            socket = ::socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
            if (socket < 0) return lose(Loss::noSocket);
            tune(socket);
            sockaddr_in to{};
            to.sin_family = AF_INET;
            to.sin_port = htons(std::uint16_t(port));
            to.sin_addr = name->address;
            if (!to.sin_addr.s_addr || (::connect(socket, reinterpret_cast<sockaddr*>(&to), sizeof to) && errno != EINPROGRESS))
                return lose(Loss::unreachable);
        }
        pollfd ready{socket, POLLOUT, 0};
        if (!poll(&ready, 1, 0)) return;
        int error = 0;
        socklen_t size = sizeof error;
        getsockopt(socket, SOL_SOCKET, SO_ERROR, &error, &size);
        if (error) return lose(Loss::unreachable);
        connected = true;
        since = now();
    }
    void flush() {
        while (unsent()) {
            auto done = ::send(socket, &out[sent], unsent(), MSG_NOSIGNAL);
            if (done <= 0) break;
            sent += std::size_t(done);
            since = now();
        }
        if (!unsent()) {
            out.clear();
            sent = 0;
            if (std::exchange(finishing, false)) shutdown(socket, SHUT_WR);
        } else if (now() - since > longestSend) lose(Loss::stuck);
    }
    void fill(Bytes& in) {
        std::size_t had = in.size();
        while (in.size() < had + mostAtOnce) {
            u8 chunk[65'536];
            auto size = recv(socket, chunk, sizeof chunk, 0);
            if (size > 0) in.insert(in.end(), chunk, chunk + size);
            else {
                if (size == 0) lose(Loss::closed);
                else if (errno != EAGAIN && errno != EINTR) lose(errno == ECONNRESET ? Loss::closed : Loss::network);
                return;
            }
        }
    }
};
}

std::unique_ptr<Line> dial(const std::string& host, int port) { return std::make_unique<Socket>(host, port); }

Listener::Listener(int port) : socket(::socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0)) {
    int on = 1;
    setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
    sockaddr_in here{};
    here.sin_family = AF_INET;
    here.sin_port = htons(std::uint16_t(port));
    here.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    if (bind(socket, reinterpret_cast<sockaddr*>(&here), sizeof here) || listen(socket, 64)) {
        close(socket);
        throw std::runtime_error("Port " + std::to_string(port) + " can't be used.");
    }
}
Listener::~Listener() { close(socket); }

int Listener::port() const {
    sockaddr_in here{};
    socklen_t size = sizeof here;
    getsockname(socket, reinterpret_cast<sockaddr*>(&here), &size);
    return ntohs(here.sin_port);
}

std::unique_ptr<Line> Listener::accept() {
    int caller = accept4(socket, nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC);
    return caller < 0 ? nullptr : std::make_unique<Socket>(caller);
}
