#include "net/frame.hpp"
#include "net/records.hpp"

// Whatever bytes arrive, at the client or at the server: they are understood or malformed, and nothing else happens.
namespace {
struct Effect {
    u8 place;
    std::string words;
    Run<i16, u8> states;
};
struct Round {
    u8 kind;
    Ticks time;
    Rows<Effect, u8> effects;
    Rows<Rows<Effect>> rounds;
    Bytes record;
    std::chrono::sys_seconds until = {};
    void wire(auto& io) {
        io(kind, time, effects, rounds);
        if (kind == 10) io(record, until);
    }
};
struct Named {
    std::string text;
    i64 number;
    bool on;
    static constexpr Keys keys{"Text", "Number", "Number"};
};

void each(std::span<const u8> bytes, auto take) {
    try {
        Frames frames;
        frames.in.assign(bytes.begin(), bytes.end());
        while (auto frame = frames.next()) take(*frame);
    } catch (const Malformed&) {}
}
}

extern "C" int LLVMFuzzerTestOneInput(const u8* data, std::size_t size) {
    each({data, size}, [](auto frame) {
        auto reply = readReply(frame);
        if (reply.id == TryRecords::id) read<TryRecords::Reply>(reply.body);
        else if (auto round = read<Round>(reply.body); read<Round>(body(round)).effects.size() != round.effects.size()) std::abort();
    });
    each({data, size}, [](auto frame) {
        auto request = readRequest(frame, "key");
        if (request.fields.named) read<Named>(request.fields);
        else read<Effect>(request.fields);
    });
    return 0;
}
