#pragma once
#include "client.hpp"
#include "practice/newcomer.hpp"

#include <nlohmann/json.hpp>

// Somebody who keeps to no screen, and sends whatever he likes. What he asks gives why it is refused, or nothing.
using Ask = std::function<std::string()>;
struct Visitor {
    std::unique_ptr<Line> line = practice().call();
    Role& role = *practice().visits.back().role;
    Frames in;
    i32 serial = 0;

    Ask ask(int message, Fields fields = {}) {          // by its number, where only the feature's file knows it
        return [=, this] {
            line->send(written(RequestFrame{++serial, message, fields}, practice().visits.back().signKey));
            practice().pump();
            line->receive(in.in);
            std::string why;                            // none answers, too, where there is nothing to say
            while (auto frame = in.next())
                if (auto reply = readReply(*frame); reply.serial == serial) why = reply.description;
            return why;
        };
    }
    template <class M> Ask ask(const typename M::Request& request = {}) { return ask(M::id, written(request)); }
    Ask claim(i32 reward) {
        Writer<Lengths::groups> out;
        out(reward);
        return ask(1815, {false, std::move(out.out)});
    }
    Ask offer(int npc, std::string_view words) {        // what somebody on the maps offers
        return [=, this]() -> std::string {
            try {
                std::ranges::find_if(practice().offers, [&](auto& offer) { return offer.npc == npc && offer.words.zh == words; })->act(role);
                return "";
            } catch (const Refusal& no) {
                return no.why.str();
            }
        };
    }
};

inline Fields named(std::string_view text) { return {true, Bytes(text.begin(), text.end())}; }

inline nlohmann::json all(Role& role) {                        // that it has, and what is known of it
    nlohmann::json kept;
    keep(Shelf(false, &kept), role);
    return kept;
}
inline nlohmann::json uncounted(nlohmann::json all) {          // but for how often it has asked
    all.erase("limits");
    return all;
}
inline bool isAsBefore(const nlohmann::json& now, const nlohmann::json& before) {           // but for records that were only looked up
    for (auto& [name, record] : before.items())
        if (now.value(name, nlohmann::json()) != record) return false;
    return true;
}
