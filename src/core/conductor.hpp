#pragma once
#include "core/audio.hpp"
#include "core/speech.hpp"

#include <array>
#include <limits>
#include <list>
#include <memory>
#include <set>

// Something that is to be heard, and what has become of it.
struct Word {
    std::string text = {};                              // none: whoever waits for his turn begins something himself
    Saying kind = Saying::brought;
    Channel channel = Channel::common;
    std::string recording = {};                         // says it, unless it can't be heard
    bool isBound = false;                               // to the screen that the player is on: under another one it is worth nothing
    bool isCopied = true, isSeen = false;               // kept for those who copy · it is on the picture already
    bool isUrgent = false;                              // comes in any silence, also in a battle's
    bool isPersonal = false;                            // what somebody wants of the player alone: before what is for many
    bool answersNobody = false;                         // however soon after a key it comes, as a blow in a battle
    bool isGain = false;                                // what he has won, or finds nowhere else: only another one ends it, and cut off, it comes again also after he has pressed on for a while
    std::string about = {};                             // of what is told about one thing only the newest counts; else the words themselves
    std::function<bool()> matters = [] { return true; };

    enum { waits, speaks, heard, lost } state = waits;
    bool isOver() const { return state >= heard; }
    double end() const { return isOver() ? 0 : state == speaks ? began + length : std::numeric_limits<double>::infinity(); }         // about when

    // The conductor's own
    long gesture = 0, after = 0, screen = 0;            // of the player, which it answers: 0 if nobody has asked · the last before it came · where
    double since = 0, began = 0, length = 0;
    bool isCut = false;                                 // by the player: he hears it once more
    std::optional<Playing> playing = {};
};
using Said = std::shared_ptr<const Word>;

// Who speaks when. Nobody follows two voices, so whatever is to be heard waits here, and at the end of a tick the best of it begins.
// 1. What the player has asked for comes at once: the answer, what it has brought, then where he is. All else comes in silence, as it happened,
//    but first what somebody wants of him alone.
// 2. A key takes nothing away, only the words that it brings do: an answer ends older answers, a result the older one that has begun;
//    but only a gain ends a gain.
// 3. What was cut off is told once more, from its beginning, as soon as it is silent; later than some seconds it is old, and stands in the chat.
// 4. Results and what others say are his; all else ends with the screen, the question or the game that it belongs to.
// 5. Of the same words, and of what is about the same thing, only the newest waits.
class Conductor : public Live<Conductor> {
public:
    Said say(Word word);
    bool takeBack(const Said& said);                    // unless it is over, or would be before what is said now
    void hush();                                        // the player wants none of it
    void leaves();                                      // he is led on: where he was is worth nothing
    void plays(unsigned role);                          // he: what another one was told isn't told again

    void acts(bool isNew = true);                       // the player; not new: a key or a finger that is still down
    void tick();

    bool isSpeaking() const;                            // a voice, or a recorded one at the player's ear
    bool isIdle() const;                                // and nothing more comes before the player does something
    bool admits(Saying kind) const { return kind <= listen().admits; }          // unasked

    struct Ears {                                       // the player's
        long screen = 0;
        Saying admits = Saying::news;                   // the last kind that may come unasked
        bool isAwaiting = false;                        // an answer of the server
    };
    std::function<Ears()> ears = [] { return Ears(); };
    std::multiset<Saying> limits;
    std::weak_ptr<void> speaker;                        // the player himself: as long as it lives, it isn't silent
    std::function<void(const Word&)> missed = [](auto&) {};         // a result that the player doesn't hear to its end, or too late: tests listen

private:
    using Entry = std::shared_ptr<Word>;
    std::list<Entry> waiting;                           // in order of arrival
    std::array<Entry, 2> spoken;                        // by channel
    Ears now;
    long gestures = 0;                                  // of the player, so far
    unsigned role = 0;                                  // that he played last
    bool goesOnMeanwhile = false;                       // while the server's answer to something else is awaited
    double lastGesture = -10, lastInput = -10, lastHeard = 0;          // input: also a key that is still down
    double answersUntil = 0;                            // what comes before that answers the last gesture

    Ears listen() const;
    bool isAnswer(const Word& word) const { return word.gesture && word.gesture == gestures; }          // to the last one
    bool isOverdue(const Word& word) const;
    bool isDead(const Word& word) const;
    static bool replaces(const Word& word, const Word& before);
    bool isAdmitted(const Word& word) const { return word.isBound || word.isUrgent || word.kind <= now.admits; }
    bool isReady(const Word& word) const;
    bool mayCut(const Word& word, const Word& other) const;
    bool mayBegin(const Word& word) const;
    bool beginNext();
    void begin(const Entry& word);
    void cut(const Entry& word, const Word& by);
    void lose(Word& word, const Word* to = nullptr);    // to another one, else to time
    void miss(const Word& word) const;
};
inline Conductor& conductor() { return Conductor::instance(); }

// As long as one lives, nothing beyond this kind comes unasked. A game's screen says whileOpen<Undisturbed>().
struct Undisturbed {
    explicit Undisturbed(Saying last = Saying::where) : last(conductor().limits.insert(last)) {}
    ~Undisturbed() { conductor().limits.erase(last); }
    Undisturbed(const Undisturbed&) = delete;

private:
    std::multiset<Saying>::iterator last;
};

Said Say(const Text& text, Saying kind, Channel channel = Channel::common);
Said Msg(const Text& text, Word how);                   // the same message, and how it is said: Msg(words, {.recording = "Voice/Wine/guli"})
std::string WithoutFigures(const Text& text);           // what it is about
Said MsgLatest(const Text& text, std::string about = {});              // as Msg, for a level or a balance: who raises it five times hears the last
inline auto within(double seconds) {                    // .matters = within(3): later it is of no use
    return [end = gameTime() + seconds] { return gameTime() < end; };
}
Said Turn(Saying kind);                                 // for what isn't words: heard as soon as that may begin
inline Until Heard(Said said) {                         // co_await Heard(Say(words, Saying::told));
    return until([said = std::move(said)] { return !said || said->isOver(); });
}
