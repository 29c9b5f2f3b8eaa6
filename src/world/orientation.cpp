#include "world/orientation.hpp"

#include "core/conductor.hpp"
#include "core/prefs.hpp"
#include "core/speech.hpp"
#include "player.hpp"
#include "world/world.hpp"

#include <cmath>

namespace {
const Text dirStrs[16] = {
    {"北", "North"}, {"东北", "Northeast"}, {"东", "East"}, {"东南", "Southeast"},
    {"南", "South"}, {"西南", "Southwest"}, {"西", "West"}, {"西北", "Northwest"},
    {"北偏东", "North by East"}, {"东偏北", "East by North"}, {"东偏南", "East by South"}, {"南偏东", "South by East"},
    {"南偏西", "South by West"}, {"西偏南", "West by South"}, {"西偏北", "West by North"}, {"北偏西", "North by West"},
};
int cone(float heading) {                               // 0 to 7: one of the eight, 8 to 15: between them
    int nearest = int(std::lround(heading / 45));
    return std::abs(heading - float(nearest) * 45) < 5 ? nearest % 8 : 8 + int(heading / 45);
}
}

const Text moveStrs[8] = {
    {"前", "Front"}, {"右前", "Right Front"}, {"右", "Right"}, {"右后", "Right Rear"},
    {"后", "Rear"}, {"左后", "Left Rear"}, {"左", "Left"}, {"左前", "Left Front"},
};

Text GetDirectionTts(bool isDirect) {
    int now = cone(home().heading);
    int& said = world().role.roleAngle;
    if (!isDirect && (!prefs().IsSpeakDir || now == said || now >= 8)) return {};
    if (now < 8) said = now;
    return dirStrs[now];
}

namespace {
Text away(const Text& name, int units) { return Text{"{0}{1}米", "{0}, {1} meter{s}"}(name, units); }
const Text then{"", ", "};
}

Text whereIs(const Text& name, Place at) {
    int units = int(distance(home().at, at));
    return units < 1 ? Text{"就在{0}旁边", "right beside you: {0}"}(name) : away(name, units) + then + dirStrs[cone(headingTo(home().at, at))];
}

namespace {
void say(bool isHeading, bool isAhead) {
    Text line, direction = isHeading ? GetDirectionTts(true) : Text();
    if (auto ahead = isAhead ? world().map.ahead(home().at, home().heading) : std::nullopt) line = away(ahead->name, ahead->distance);
    Say(line.empty() || direction.empty() ? line + direction : line + then + direction, Saying::where);
}
}

void PlayForwardName() { say(true, true); }
void SayTurned() { say(prefs().IsSpeakDir, prefs().IsSpeakForward); }

Text position() {
    Text region = home().region.empty() ? Text() : home().region + then;
    return region + Text{"{0} ， {1}", "{0}, {1}"}(int(home().at.x), int(home().at.z));
}

void CopyPosition() {
    PlayTextSound(position());
    if (CopyToClipboard(position().str())) PlayTextSound({"复制", "Copied"});
}
