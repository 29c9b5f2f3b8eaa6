#pragma once
#include "core/audio.hpp"
#include "core/speech.hpp"
#include "items/bag.hpp"
#include "social/friends.hpp"
#include "ui/dialogs.hpp"
#include "world/players.hpp"

// One thing is chosen from a list: auto friendly = co_await Pick({"好友", "Friends"}, friends, &FriendItem::id, say, nobody);
// Where there is none, that is said instead, and who asked ends there; without words for it the list opens, and is empty.
template <class Row> class PickLayer : public AskingLayer<Row> {
public:
    template <class Source> PickLayer(const Text& name, Source rows, auto key, auto say, Answer<Row> picked) : AskingLayer<Row>(picked) {
        this->elements.List(name, std::move(rows), key, say, [this](const Row& row) { this->give(row); });
    }
};

template <class Source> auto Pick(const Text& name, Source rows, auto key, auto say, const Text& none = {}) {
    using Row = typename std::remove_cvref_t<std::invoke_result_t<Source&>>::value_type;
    Answer<Row> picked;
    if (!none.empty() && rows().empty()) Msg(none);
    else screens().LoadScene<PickLayer<Row>>(name, std::move(rows), key, say, picked);
    return picked;
}

// One of a few, as answers to a question: int stone = co_await Choose(question, stones, nameOf);
template <class Thing> RoutineFor<Thing> Choose(Text question, std::vector<Thing> things, auto say) {
    Talk talk{question};
    for (auto& thing : things) talk.options.push_back({say(thing)});
    co_return things[size_t(co_await CreateDialog(talk))];
}

// Something from the bag: BagRow drug = co_await CreateSelectTool([](auto& stack) { return items[stack.ItemID].type == 5; });
RoutineFor<BagRow> CreateSelectTool(std::function<bool(const HomeBagInfoItem&)> fits, bool isForOthers = false);     // no bound ones, then
Answer<PlayerItem> CreateSelectMapPlayer();             // somebody who stands near the role
Answer<FriendItem> CreateSelectFriend();
