#include "core/conductor.hpp"

#include "core/captions.hpp"
#include "core/prefs.hpp"
#include "core/spoken.hpp"
#include "core/tell.hpp"

#include <algorithm>
#include <cmath>

namespace {
constexpr double answering = 1;             // seconds in which words answer what the player has done
constexpr double awaiting = 0.3;            // so long the focus lets the server speak first
constexpr double soon = 1.5;                // a result that ends within that isn't cut off by the next one
constexpr double breath = 1;                // of silence, before news
constexpr double rest = 2;                  // of silence, before one hears again what one has cut off
constexpr double overdue = 2;               // a result that has waited longer comes before where one is
constexpr double enough = 0.75;             // of a sentence: whoever goes on then knows it
constexpr long most = 16;                   // lines of the chat that wait; then the oldest for many goes
constexpr double patience = 300;            // after that, news are only found in their list
double known(const Word& word) { return word.kind >= Saying::hint ? 60 : word.isGain ? 20 : 8; }       // seconds for which one knows what it is about; a hint ends with its screen

double pace(Channel channel) { return std::pow(3, (prefs().TtsSpeed(int(channel)) - 50) / 50.); }

bool isVoice(const Playing& sound) { return sound.how().voice && !sound.how().at && !sound.how().loops && !sound.over(); }

bool hasEnded(const Word& word) {
    bool isStuck = gameTime() > word.began + 3 * word.length + 5;          // an engine that hangs holds nobody up
    return word.playing ? word.playing->over() : isStuck || !platform().speaking(int(word.channel));
}
}

Said Conductor::say(Word word) {
    auto entry = std::make_shared<Word>(std::move(word));
    now = listen();
    entry->since = gameTime(), entry->after = gestures, entry->screen = now.screen;
    if (entry->kind <= Saying::where && !entry->answersNobody && gameTime() < answersUntil) entry->gesture = gestures;
    if (entry->about.empty()) entry->about = entry->text;
    if (goesOnMeanwhile) entry->since -= awaiting;      // who walks on isn't waiting for the answer
    for (auto& other : waiting)
        if (replaces(*entry, *other)) lose(*other, entry.get());
    auto isChat = [](auto& other) { return other->kind == Saying::chat && !other->text.empty(); };
    if (isChat(entry) && std::ranges::count_if(waiting, isChat) >= most)
        (*std::ranges::min_element(waiting, {}, [=](auto& other) { return std::pair(!isChat(other), other->isPersonal); }))->state = Word::lost;
    return waiting.emplace_back(std::move(entry));
}

bool Conductor::takeBack(const Said& said) {
    auto& now = spoken[size_t(said ? said->channel : Channel::common)];
    bool isWaiting = std::ranges::count(waiting, said), isNext = said && now == said && gameTime() < answersUntil && !isAnswer(*now);
    if (isWaiting || isNext) std::const_pointer_cast<Word>(said)->matters = [] { return false; };
    return isWaiting || (isNext && now->end() > gameTime() + soon);
}

void Conductor::hush() {
    for (int channel : {0, 1}) platform().hush(channel);
    for (auto& word : spoken)
        if (word && word->playing) word->playing->cut();
    for (auto& word : spoken)
        if (word) std::exchange(word, nullptr)->state = Word::lost;
    for (auto& word : waiting)
        if (word->kind < Saying::news) word->state = Word::lost;
}

void Conductor::leaves() {
    for (auto& word : waiting)
        if (word->kind == Saying::where) word->state = Word::lost;
}

void Conductor::plays(unsigned now) {
    unsigned before = std::exchange(role, now);
    if (!before || before == now) return;
    constexpr auto never = [] { return false; };
    for (auto& word : waiting) word->matters = never;
    for (auto& word : spoken)
        if (word) word->matters = never;
}

void Conductor::acts(bool isNew) {
    gestures += isNew;
    if (isNew) lastGesture = gameTime();
    goesOnMeanwhile = listen().isAwaiting;
    lastInput = gameTime(), answersUntil = lastInput + answering;
}

void Conductor::tick() {
    now = listen();
    if (now.isAwaiting && gameTime() < answersUntil) answersUntil = std::max(answersUntil, gameTime() + awaiting);
    while (beginNext()) {}
}

// True if there may be more in this tick: what takes no time holds nobody up.
bool Conductor::beginNext() {
    for (auto& word : spoken)
        if (word && hasEnded(*word)) std::exchange(word, nullptr)->state = Word::heard;
    bool isTalking = !speaker.expired();
    if (isTalking || isSpeaking()) lastHeard = gameTime();
    for (auto& word : waiting) {
        if (isTalking && word->isGain) word->since = gameTime();           // it doesn't grow old while he can't hear it
        if (!word->isOver() && isDead(*word)) lose(*word);
    }
    std::erase_if(waiting, [](auto& word) { return word->isOver(); });

    // Answers before what nobody has asked for; what is told and what it has brought as they came; then where one is
    auto isForMany = [](auto& word) { return word->kind == Saying::chat && !word->isPersonal; };
    auto rank = [&](auto& word) { return std::tuple(!isAnswer(*word), std::clamp(word->kind, Saying::brought, Saying::chat), isForMany(word)); };
    Entry first;
    for (auto& word : waiting)
        if (isReady(*word) && (!first || rank(word) < rank(first))) first = word;
    if (!first || !mayBegin(*first)) return false;
    bool isResult = std::ranges::any_of(spoken, [](auto& word) { return word && word->kind == Saying::brought; });
    if (isAnswer(*first) && first->kind == Saying::where && !isResult)            // who goes on and on hears what he has earned all the same
        if (auto late = std::ranges::find_if(waiting, [this](auto& word) { return isOverdue(*word); }); late != waiting.end()) first = *late;
    waiting.remove(first);
    begin(first);
    bool isTurn = first->text.empty() && !first->playing;           // whoever has waited for it begins now
    return !isTurn && !platform().speaking(int(first->channel)) && !first->playing;
}

Conductor::Ears Conductor::listen() const {
    auto now = ears();
    if (!limits.empty()) now.admits = std::min(now.admits, *limits.begin());
    return now;
}

bool Conductor::isSpeaking() const {
    return spoken[0] || spoken[1] || std::ranges::any_of(Audio::instance().playing, isVoice);
}

bool Conductor::isIdle() const {
    return !isSpeaking() && std::ranges::none_of(waiting, [this](auto& word) { return isAdmitted(*word); });
}

bool Conductor::isDead(const Word& word) const {
    bool isGone = word.isBound && word.screen != now.screen;
    double until = word.isCut ? std::max(word.since + known(word), word.began + 4) : word.since + patience;         // it may have waited long before it began
    return isGone || !word.matters() || gameTime() > until;
}

// The player hears this in its place: the same anew, what he has gone on to, or what has happened since: an answer may be untrue by then.
bool Conductor::replaces(const Word& word, const Word& before) {
    bool isSame = !word.about.empty() && word.about == before.about && word.kind <= std::max(before.kind, Saying::where);
    if (isSame || before.kind > Saying::where) return isSame;
    bool isNext = word.gesture > before.after, isResult = word.kind == Saying::brought;
    if (before.kind == Saying::where) return word.kind == Saying::where ? word.channel == before.channel : isNext;
    if (before.kind == Saying::told)                    // if nobody has asked for it, it may come later
        return isNext && !isResult && word.channel == Channel::common && (before.gesture || before.isBound);
    bool isUnasked = !word.gesture || (!isResult && word.channel == Channel::chat);        // there the other side of a game speaks
    bool isNews = isUnasked && !word.answersNobody && word.kind <= Saying::where && (isResult || word.isBound) && word.after >= before.gesture;
    return ((isNext && isResult) || isNews) && before.began && before.gesture && word.isGain >= before.isGain;
}

// May it be heard by now, if nobody speaks?
bool Conductor::isReady(const Word& word) const {
    bool isServerFirst = now.isAwaiting && word.kind >= Saying::where && gameTime() < word.since + awaiting;
    if (isServerFirst) return false;
    if (isAnswer(word) && !word.isCut) return true;
    if (!isAdmitted(word)) return false;
    bool isOfOthers = word.kind >= Saying::chat;
    double silent = gameTime() - lastHeard;
    if (word.kind == Saying::hint && !speaker.expired()) return false;         // it would be heard in his message
    if (!isOfOthers) return !word.isCut || silent >= rest;
    bool isBehind = std::ranges::any_of(waiting, [this](auto& other) { return other->isCut && other->kind < Saying::chat && isAdmitted(*other); });         // what was cut off comes first
    return !isBehind && std::min(silent, gameTime() - lastGesture) >= (word.isUrgent ? rest : breath);         // a battle has pauses between its blows
}

bool Conductor::mayBegin(const Word& word) const {
    bool isCutting = std::ranges::all_of(spoken, [&](auto& other) { return !other || mayCut(word, *other); });
    return isCutting && std::ranges::none_of(Audio::instance().playing, [&](auto& sound) {
        return isVoice(sound) && !(isAnswer(word) && sound.since() < lastInput);
    });
}

bool Conductor::isOverdue(const Word& word) const {
    return word.kind == Saying::brought && !word.isCut && !isAnswer(word) && gameTime() > word.since + overdue;
}

bool Conductor::mayCut(const Word& word, const Word& other) const {
    bool hasGoneOn = !isAnswer(other) && other.began < lastInput;           // the player, since the other has begun
    if (isAnswer(word) && hasGoneOn) {
        bool isNearlyOver = other.kind <= Saying::brought && other.end() <= gameTime() + soon;
        return word.kind != Saying::brought || !isNearlyOver;
    }
    if (word.kind == Saying::where) return other.kind == Saying::where && other.channel == word.channel;         // he has moved on
    if (word.kind >= Saying::hint) return false;        // there is time for that when he has heard the others
    Saying kept = isAnswer(word) ? Saying::brought : Saying::where;         // the last kind that only he cuts off
    return other.kind > std::max(word.kind, kept);
}

void Conductor::begin(const Entry& word) {
    bool isCutting = spoken[0] || spoken[1], interrupts = isCutting || (word->channel == Channel::common && word->kind <= Saying::where);
    for (auto& other : spoken)
        if (other) cut(std::exchange(other, nullptr), *word);
    word->began = gameTime();
    if (word->began > word->since + known(*word)) miss(*word);         // nobody knows any more what that was about
    if (!word->isSeen && word->channel == Channel::chat) Captions::instance().show(word->text);
    if (!word->recording.empty()) word->playing = PlayAudio(word->recording, {.voice = true});
    bool isRecorded = word->playing && IsHeard(*word->playing);
    if (!isRecorded) word->playing.reset();
    bool isHeard = isRecorded || (!word->text.empty() && Speech::instance().speak(word->channel, interrupts, word->text, word->isCopied));
    word->state = isHeard ? Word::speaks : Word::heard;
    word->length = isRecorded ? word->playing->length() : ReadingTime(word->text) / pace(word->channel);
    if (isHeard) spoken[size_t(word->channel)] = word;
    bool isSilent = isRecorded || (!isHeard && prefs().GestureEnable);     // no voice takes the place of the one that speaks
    if (isCutting && isSilent)
        for (int channel : {0, 1}) platform().hush(channel);
}

void Conductor::cut(const Entry& word, const Word& by) {
    if (word->playing) word->playing->cut(), word->playing.reset();
    bool isKnown = word->isCut || gameTime() > word->began + enough * word->length;
    if (isKnown) return void(word->state = Word::lost);
    auto next = std::ranges::find_if(waiting, [&](auto& each) { return replaces(*each, *word); });
    if (replaces(by, *word) || !word->matters()) return lose(*word, &by);
    if (next != waiting.end()) return lose(*word, next->get());
    word->state = Word::waits;
    word->isCut = word->kind != Saying::where || word->began < lastInput;         // else where he is has only made room for what he has done
    word->isCopied = false, word->isSeen = true;
    if (word->isGain) word->since = gameTime();          // what he does next takes a while
    waiting.push_front(word);
}

void Conductor::lose(Word& word, const Word* to) {
    word.state = Word::lost;
    bool isToldAnew = to && to->about == word.about;
    if (!isToldAnew) miss(word);
}
void Conductor::miss(const Word& word) const {
    if (word.kind == Saying::brought && !word.text.empty() && word.matters()) missed(word);
}

Said Say(const Text& text, Saying kind, Channel channel) {
    return text.empty() ? nullptr : conductor().say({.text = text.str(), .kind = kind, .channel = channel, .isBound = kind == Saying::told || kind == Saying::hint || kind == Saying::where});
}
std::string WithoutFigures(const Text& text) {
    std::string words = ForTheVoice(text.str());
    std::erase_if(words, [](unsigned char c) { return std::isdigit(c); });
    return words;
}
Said Msg(const Text& text, Word how) {
    if (text.empty()) return nullptr;
    Msg(text, false);
    if (how.text.empty()) how.text = ForTheVoice(text.str());
    how.channel = Channel::chat, how.isSeen = true;
    return conductor().say(std::move(how));
}
Said MsgLatest(const Text& text, std::string about) { return Msg(text, {.about = about.empty() ? WithoutFigures(text) : std::move(about)}); }
Said Turn(Saying kind) { return conductor().say({.text = "", .kind = kind}); }
