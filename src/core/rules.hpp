#pragma once
#include <filesystem>
#include <string>
#include <unordered_map>
#include <vector>

// What the player wants speech to say instead: "a=b" for a whole text, where {names} stand for anything, "a>b" for parts of it.
// English words match alone and in any case. A line that is no rule is passed over.
class ReplacementRules {
public:
    void add(const std::string& line);
    std::string apply(std::string text) const;

private:
    struct Rule {
        std::string from, to;
        std::vector<std::string> names = {}, between = {};          // {names}, and what stands around them
        bool word = false;
    };
    class Table {                                       // in order; a later rule takes the place of one for the same text
    public:
        std::vector<Rule> rules;
        void put(Rule rule);
        const Rule* find(const std::string& from) const;

    private:
        std::unordered_map<std::string, size_t> places;
    };
    Table whole, parts;
};

// The player's file of rules, localization.txt. It is read once, at the start.
class Localization {
public:
    Localization(const std::filesystem::path& documents, const std::filesystem::path& home);       // where the first can't be used: home
    std::string apply(const std::string& text, bool traditional) const { return (traditional ? inTraditional : rules).apply(text); }

    std::filesystem::path file;
    bool readable = true;                               // all of it; where nothing is, the usual rules hold
    static std::string usual();                         // what the file begins with

private:
    ReplacementRules rules, inTraditional;
    void add(const std::string& content);
    bool load(const std::filesystem::path& folder);
};
