// On two evenings a week the melody stone sings half a phrase, and whoever stands there sings its next note.
#include "town/stone_song.hpp"

#include "common/daily.hpp"
#include "common/hours.hpp"
#include "core/chance.hpp"
#include "games/melody_stone.hpp"
#include "practice/practice.hpp"
#include "town/inhabitants.hpp"

namespace {
const Text higher{"高一个音", "A higher one"}, lower{"低一个音", "A lower one"}, same{"还是这个音", "The same again"};
const struct { int sound; Text next, wrong, alsoWrong; } songs[] = {
    {71, higher, lower, same}, {72, lower, higher, same}, {73, higher, lower, same}, {74, lower, higher, same}, {75, same, higher, lower}, {76, same, higher, lower}};
}

void SingWithStone(Role& role) {
    if (!IsStoneSinging()) throw Refusal{Text{"石头现在不唱，{0}再来", "The stone doesn't sing now. It does {0}"}(HoursOf(Hours::melodyStone))};
    if (TimesToday(role, Hours::melodyStone)) throw Refusal{{"今晚的那半句，你已经接上了", "You have finished tonight's phrase"}};
    auto& [sound, next, wrong, alsoWrong] = songs[size_t(Any(int(std::size(songs))))];
    AskByEar(role, singingStone, {sound, {"下一个音呢？", "And the next note?"}, next, wrong, alsoWrong}, [](Role& singer, bool isRight) {
        if (!isRight) return AskInTown(singer, singingStone, {"石头停了一下，又起了一句。", "The stone stops, and begins another one."}, {{{"再听", "Listen"}, SingWithStone}, {{"不唱了", "Leave it"}}});
        AskInTown(singer, singingStone, {"接上了。整个林子跟着哼了一遍。", "That's it. The whole wood hums it once more."});
        PayForNote(singer);
    });
}
