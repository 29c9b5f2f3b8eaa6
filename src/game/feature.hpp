#pragma once
#include "game/environment.hpp"

// How a feature reports what it brings. What it registers lives as long as the environment.
class Feature {
public:
    // Screens are opened by name: open("Bag"). Its constructor may take what open() hands over, a number or a text.
    template <class Screen> void screen(const std::string& name) {
        door(name, [name](const std::string& argument) {
            if (!shown(name, argument)) stand(name, argument, make<Screen>(argument));
        });
    }
    // A screen that shows an answer: its constructor takes the Reply, and if it wants it the Request, whose first member is what
    // open() handed over. Refused, nothing opens.
    template <class Screen, class M> void screen(const std::string& name) {
        door(name, [name](const std::string& argument) {
            if (shown(name, argument)) return;
            auto asked = request<typename M::Request>(argument);
            net().ask<M>(asked, [=, coming = screens().Expect(name)](const typename M::Reply& reply) {
                if constexpr (std::is_constructible_v<Screen, typename M::Reply, typename M::Request>)
                    stand(name, argument, std::make_unique<Screen>(reply, asked));
                else stand(name, argument, std::make_unique<Screen>(reply));
            });
        });
    }
    // Other things that rooms start for each other by name, without a screen of that name.
    void door(const std::string& name, std::function<void(const std::string& argument)> step) { screens().doors[name] = std::move(step); }
    // What the practice world's web server answers at a path.
    void page(const std::string& path, Http::Answering answer) { http().pages[path] = std::move(answer); }

    // Answers and pushes: the listener stores what the Reply says, before whoever asked goes on.
    template <class M> void on(auto listener) { net().on<M>(std::move(listener)); }
    // What is asked, or done, whenever a role enters the world.
    template <class M> void atEntry() {
        Practice::instance().emptyAnswer(M::id);
        atEntry([] { net().ask<M>({}, Wait::quiet); });
    }
    void atEntry(std::function<void()> step) { Session::instance().entry.push_back(std::move(step)); }
    // Refusals and lost connections of which more is to be done than saying so. True: nothing is said.
    void refused(std::function<bool(const Refused&)> step) { Session::instance().refused.push_back(std::move(step)); }
    void lost(std::function<bool(Loss)> step) { Session::instance().lost.push_back(std::move(step)); }
    void paused(std::function<void(bool isPaused)> step) { game().paused.push_back(std::move(step)); }

    // The other side: what the practice world answers. It takes the Request and a Role, or a Visit where it concerns an account.
    template <class M> void practice(auto answer) { Practice::instance().answer<M>(std::move(answer)); }
    // What somebody on its maps offers from a level on, three things at most: a screen, or what is done there. Who stands in the
    // table Npc from 2001 on comes to town with the first of them.
    void offer(int npc, const Text& words, const std::string& screen, int level = 1) { offer({npc, words, screen, {}, level}); }
    void offer(int npc, const Text& words, std::function<void(Role&)> act, int level = 1) { offer({npc, words, {}, std::move(act), level}); }

private:
    static void offer(Offer offer) {
        auto& all = Practice::instance().offers;
        if (std::ranges::count(all, offer.npc, &Offer::npc) == 3) throw std::logic_error(std::to_string(offer.npc) + " offers three things already");
        all.push_back(std::move(offer));
    }
    static bool shown(const std::string& name, const std::string& argument) {
        auto* open = screens().find(name);
        bool same = open && open->argument == argument;
        if (same) screens().Show(*open);
        return same;
    }
    static void stand(const std::string& name, const std::string& argument, std::unique_ptr<GameBase> screen) {
        auto* before = screens().find(name);
        screens().add(std::move(screen), name, argument);
        if (before) before->close();                    // only now that the new one stands
    }
    template <class Screen> static std::unique_ptr<GameBase> make(const std::string& argument) {
        if constexpr (std::is_constructible_v<Screen, std::string>) return std::make_unique<Screen>(argument);
        else if constexpr (std::is_constructible_v<Screen, int>) return std::make_unique<Screen>(std::atoi(argument.c_str()));
        else return std::make_unique<Screen>();
    }
    template <class Request> static Request request(const std::string& argument) {
        Request request{};
        auto all = members(request);
        if constexpr (std::tuple_size_v<decltype(all)> > 0) {
            auto& first = std::get<0>(all);
            if constexpr (std::is_same_v<decltype(first), std::string&>) first = argument;
            else first = std::remove_reference_t<decltype(first)>(std::atoi(argument.c_str()));
        }
        return request;
    }
};

void allFeatures(Feature& feature);                     // the one list, in src/features.cpp
