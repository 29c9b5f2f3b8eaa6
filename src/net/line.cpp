#include "net/line.hpp"

namespace {
struct Way {                                            // of a pipe, from one end to the other
    Bytes bytes = {};
    bool closed = false;
};
class PipeEnd : public Line {
public:
    PipeEnd(std::shared_ptr<Way> out, std::shared_ptr<Way> in) : out(std::move(out)), in(std::move(in)) {}
    ~PipeEnd() override { out->closed = true; }
    void finish() override { out->closed = true; }
    void send(std::span<const u8> bytes) override { out->bytes.insert(out->bytes.end(), bytes.begin(), bytes.end()); }
    Loss receive(Bytes& into) override {
        into.insert(into.end(), in->bytes.begin(), in->bytes.end());
        in->bytes.clear();
        return in->closed ? Loss::closed : Loss::none;
    }

private:
    std::shared_ptr<Way> out, in;
};
}

std::pair<std::unique_ptr<Line>, std::unique_ptr<Line>> joinedLines() {
    auto there = std::make_shared<Way>(), back = std::make_shared<Way>();
    return {std::make_unique<PipeEnd>(there, back), std::make_unique<PipeEnd>(back, there)};
}
