#pragma once
#include "game/game.hpp"

// What must be known before, where a listener stores the answer: elements.List(…).Before(Fetch<MailList>);
template <class M> Routine Fetch() { co_await net().ask<M>(); }
template <class M> void Learn() { net().ask<M>({}, Wait::untilThere); }

// How a feature reports what it brings. What it registers lives as long as the environment.
class Feature {
public:
    // Screens are opened by name: open("Bag"). The constructor takes what open() hands over, numbers and texts. A server can open
    // them as well, unless they say `static constexpr bool isEntrance = true;`.
    template <class Screen> void screen(const std::string& name) {
        screen(name, [](auto&... values)
                   requires std::is_constructible_v<Screen, decltype(values)...>
               { return std::make_unique<Screen>(values...); });
        if constexpr (requires { Screen::isEntrance; }) screens().offered.erase(name);
    }
    // A screen that a function makes, which takes what open() hands over after
    //     void titleBook(ScreenElement& elements)                  if it adds the elements of a screen without a class,
    //     std::unique_ptr<GuildLayer> guild(int tab)               if it makes the screen,
    //     RoutineFor<std::unique_ptr<GuildLayer>> guild(int tab)   if it asks for something first. Refused, nothing opens.
    template <class Make> void screen(const std::string& name, Make make) {
        screenDoor(name, [=](const std::string& argument) mutable {
            if constexpr (handed::taken<Make, ScreenElement&> >= 0)
                return std::make_unique<ElementsLayer>([&](auto& elements) { handed::over(make, argument, elements); });
            else return handed::over(make, argument);
        });
    }
    // A screen that shows an answer: its constructor takes the Reply, and if it wants it the Request, whose members are what open()
    // handed over. Refused, nothing opens.
    template <class Screen, class M> void screen(const std::string& name) {
        screenDoor(name, [](const std::string& argument) { return answered<Screen, M>(request<typename M::Request>(argument)); });
    }
    // Other things that rooms start for each other by name, without a screen of that name. The step, which may be a routine, takes
    // what open() hands over.
    void door(const std::string& name, auto step) {
        auto opened = [step = std::move(step)](const std::string& argument) mutable {
            if constexpr (std::is_same_v<decltype(handed::over(step, argument)), Routine>) game().routines.start(handed::over(step, argument));
            else handed::over(step, argument);
        };
        once(screens().doors.emplace(name, std::move(opened)).second, "door " + name);
    }
    // What the practice world's web server answers at a path.
    void page(const std::string& path, Http::Answering answer) { once(http().pages.emplace(path, std::move(answer)).second, "page " + path); }

    // Answers and pushes: the listener stores what the Reply says, before whoever asked goes on.
    template <class M> void on(auto listener) { net().on<M>(std::move(listener)); }
    // What is asked, or done, whenever a role enters the world. The screens named show it: until it has come they ask for it
    // themselves, and what isn't known is never told as a fact.
    template <class M> void atEntry(std::initializer_list<const char*> screens = {}) {
        Practice::instance().emptyAnswer(M::id);
        atEntry(Learn<M>);
        for (auto* name : screens) beforeScreen<M>(name, false);
    }
    // What a screen asks for whenever it opens, since the server doesn't tell it by itself.
    template <class M> void beforeScreen(const std::string& name, bool always = true) { shows<M>(name, {Fetch<M>, M::id, Learn<M>, true, always}); }
    // What it shows as well, if that comes: refused, it opens all the same.
    template <class M> void besideScreen(const std::string& name, std::function<Routine()> ask = Fetch<M>) { shows<M>(name, {std::move(ask), M::id, Learn<M>}); }
    void beforeScreen(const std::string& name, std::function<Routine()> ask) { Session::instance().shown[name].push_back({std::move(ask)}); }         // refused, it opens all the same
    void atEntry(std::function<void()> step) { Session::instance().entry.push_back(std::move(step)); }
    // Refusals and lost connections of which more is to be done than saying so. True: nothing is said.
    void refused(std::function<bool(const Refused&)> step) { Session::instance().refused.push_back(std::move(step)); }
    void lost(std::function<bool(Loss)> step) { Session::instance().lost.push_back(std::move(step)); }
    void paused(std::function<void(bool isPaused)> step) { game().paused.push_back(std::move(step)); }

    // The other side: what the practice world answers. It takes the Request and a Role, or a Visit where it concerns an account.
    template <class M> void practice(auto answer) {
        once(!Practice::instance().answersTo(M::id), "answer to " + std::to_string(M::id));
        Practice::instance().answer<M>(std::move(answer));
    }
    template <class M> void practice(typename M::Reply (*answer)(const typename M::Request&, Role&)) {      // among others of its name
        practice<M, decltype(answer)>(answer);
    }
    // Another one beside it, for the requests where isMeant(request, role) holds: a child is named otherwise than a pet.
    template <class M> void practice(auto isMeant, auto answer) { Practice::instance().answer<M>(isMeant, std::move(answer)); }
    // What somebody on its maps offers from a level on, three things at most: a screen, or what is done there. Who stands in the
    // table Npc from 2001 on comes to town with the first of them. What a row of the day's list leads to, Hours::exorcism, is there for
    // everybody: until it can be done, the answer says from which level on, or when.
    void offer(int npc, const Text& words, const std::string& screen, int level = 1, int row = 0) { offer({npc, words, screen, {}, level, row}); }
    void offer(int npc, const Text& words, std::function<void(Role&)> act, int level = 1, int row = 0) { offer({npc, words, {}, std::move(act), level, row}); }

private:
    template <class M> void shows(const std::string& name, Session::Shown what) {
        on<M>([](auto&) { Session::instance().told.insert(M::id); });
        Session::instance().shown[name].push_back(std::move(what));
    }
    static void once(bool isFirst, const std::string& what) {
        if (!isFirst) throw std::logic_error("two features bring the " + what);
    }
    static void offer(Offer offer) {
        auto& all = Practice::instance().offers;
        if (std::ranges::count(all, offer.npc, &Offer::npc) == 3) throw std::logic_error(std::to_string(offer.npc) + " offers three things already");
        if (!offer.screen.empty()) screens().offered.insert(offer.screen);
        all.push_back(std::move(offer));
    }
    void screenDoor(const std::string& name, auto make) {
        screens().offered.insert(name);
        door(name, [=](const std::string& argument) mutable {
            if (isOpen(name, argument)) return;
            auto missing = Session::instance().missingOn(name);
            Session::instance().renew(name);
            if constexpr (!requires { make(argument).tick(); })
                if (missing.empty()) return stand(name, argument, make(argument));
            if (auto wanted = screens().goals[name].seek(argument)) game().routines.start(standLater(name, argument, missing, make).asLongAs(std::move(wanted)));
        });
    }
    static Routine standLater(std::string name, std::string argument, std::vector<Session::Shown> missing, auto make) {
        std::vector<Until> answers;                     // to what is asked at once: a slow server is waited for once
        for (auto& each : missing) {
            bool isKnown = !each.isNeeded || Session::instance().told.contains(each.message);
            if (!isKnown) co_await each.ask();          // refused, it ends here: the player has heard why
            else if (auto answer = attempt(each.ask()); answer.ready() != Ready::yes) answers.push_back(std::move(answer));
        }
        for (auto& answer : answers) co_await answer;
        if constexpr (requires { make(argument).tick(); }) {
            auto made = co_await make(argument);
            if (!Late::is) stand(name, argument, std::move(made));
        } else if (!Late::is) stand(name, argument, make(argument));
    }
    static bool isOpen(const std::string& name, const std::string& argument) {
        auto* open = screens().find(name);
        bool same = open && open->argument == argument;
        if (same) screens().Show(*open);
        return same;
    }
    static void stand(const std::string& name, const std::string& argument, std::unique_ptr<GameBase> screen) {
        auto* before = screens().find(name);
        screens().stand(std::move(screen), name, argument);
        if (before) before->close();                    // only now that the new one stands
    }
    template <class Screen, class M> static RoutineFor<std::unique_ptr<Screen>> answered(typename M::Request asked) {
        auto reply = co_await net().ask<M>(asked);
        if constexpr (std::is_constructible_v<Screen, typename M::Reply, typename M::Request>) co_return std::make_unique<Screen>(reply, asked);
        else co_return std::make_unique<Screen>(reply);
    }
    template <class Request> static Request request(const std::string& argument) {
        Request request{};
        auto fill = [&](auto&... all) {
            auto values = handed::parted(argument, sizeof...(all));
            auto value = values.begin();
            (set(all, *value++), ...);
        };
        std::apply(fill, members(request));
        return request;
    }
    template <class Member> static void set(Member& member, const Handed& value) {
        if constexpr (std::is_convertible_v<Handed, Member>) member = static_cast<Member>(value);
    }
};

void allFeatures(Feature& feature);                     // the one list, in src/features.cpp
