#include "net/socket.hpp"

#include <arpa/inet.h>
#include <atomic>
#include <cstring>
#include <netdb.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/socket.h>
#include <thread>
#include <unistd.h>

namespace {
constexpr double longestConnect = 10, longestCall = 2, longestSend = 5;
constexpr std::size_t mostAtOnce = 1 << 20;

struct Address {
    sockaddr_storage to{};
    socklen_t size = 0;
};

// Where a name leads. Asking for that is the one thing that can't be done without waiting, so it is done aside.
struct Name {
    std::atomic<bool> known = false;
    std::vector<Address> addresses;                     // the likeliest first; none: there is no such name

    static std::shared_ptr<Name> ask(std::string host) {
        auto name = std::make_shared<Name>();
        if (host.starts_with('[') && host.ends_with(']')) host = host.substr(1, host.size() - 2);
        if (name->find(host, AI_NUMERICHOST)) name->known = true;
        else std::thread([name, host] { name->find(host, 0), name->known = true; }).detach();
        return name;
    }

private:
    bool find(const std::string& host, int flags) {
        addrinfo wish{}, *found = nullptr;
        wish.ai_flags = flags;
        wish.ai_socktype = SOCK_STREAM;
        if (getaddrinfo(host.c_str(), nullptr, &wish, &found)) return false;
        for (auto* each = found; each; each = each->ai_next) {
            auto& [to, size] = addresses.emplace_back();
            std::memcpy(&to, each->ai_addr, size = each->ai_addrlen);
        }
        freeaddrinfo(found);
        return true;
    }
};

void tune(int socket) {
    int on = 1, buffer = 81'920, silence = 20'000;      // milliseconds, in which the other machine hasn't taken what was sent
    setsockopt(socket, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
    setsockopt(socket, IPPROTO_TCP, TCP_USER_TIMEOUT, &silence, sizeof silence);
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
    std::size_t tried = 0;                              // of its addresses
    double called = 0;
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
    void connect() {                                    // by one address after the other
        if (now() - since > longestConnect) return lose(Loss::unreachable);
        if (!name->known) return;
        auto& all = name->addresses;
        int error = 0;
        socklen_t size = sizeof error;
        if (pollfd ready{socket, POLLOUT, 0}; socket >= 0 && poll(&ready, 1, 0)) {
            getsockopt(socket, SOL_SOCKET, SO_ERROR, &error, &size);
            if (!error) return connected = true, void(since = now());
        } else if (socket >= 0 && (tried == all.size() || now() < called + longestCall)) return;
        while (tried < all.size())
            if (call(all[tried++])) return;
        lose(socket < 0 && tried ? Loss::noSocket : Loss::unreachable);
    }
    bool call(const Address& address) {
        if (socket >= 0) close(socket);
        socket = ::socket(address.to.ss_family, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
        if (socket < 0) return false;
        tune(socket);
        auto to = address.to;
        reinterpret_cast<sockaddr_in&>(to).sin_port = htons(std::uint16_t(port));           // IPv6 has it at the same place
        called = now();
        return !::connect(socket, reinterpret_cast<sockaddr*>(&to), address.size) || errno == EINPROGRESS;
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
