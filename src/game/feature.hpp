#pragma once
#include "game/environment.hpp"

// How a feature reports what it brings. What it registers lives as long as the environment.
class Feature {
public:
    // Screens are opened by name: open("Bag"). Its constructor may take what open() hands over, a number or a text.
    template <class Screen> void screen(const std::string& name) {
        door(name, [name](const std::string& argument) {
            auto* before = screens().find(name);
            if (before && before->argument == argument) return screens().Show(*before);
            screens().add(make<Screen>(argument), name, argument);
            if (before) before->close();                // only now that the new one stands
        });
    }
    // Other things that rooms start for each other by name, without a screen of that name.
    void door(const std::string& name, std::function<void(const std::string& argument)> step) {
        screens().doors[name] = std::move(step);
    }
    // What the practice world's web server answers at a path.
    void page(const std::string& path, Http::Answering answer) { http().pages[path] = std::move(answer); }

private:
    template <class Screen> static std::unique_ptr<GameBase> make(const std::string& argument) {
        if constexpr (std::is_constructible_v<Screen, std::string>) return std::make_unique<Screen>(argument);
        else if constexpr (std::is_constructible_v<Screen, int>) return std::make_unique<Screen>(std::atoi(argument.c_str()));
        else return std::make_unique<Screen>();
    }
};

void allFeatures(Feature& feature);                     // the one list, in src/features.cpp
