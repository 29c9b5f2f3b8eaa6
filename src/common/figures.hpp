#pragma once
#include "ui/list.hpp"

// The lines of a sheet as data: label and values, and what the figure is good for on demand.
//     const Figure<HomePet> figures[] = {{{"血气{0}，上限{1}", "HP {0}, max {1}"}, {&HomePet::hp, &HomePet::maxHp}}, …};
//     AddFigures(pet, figures);                       in the details of a row
//     AddFigures(elements, figures, home<Purse>);      of what the function gives
template <class Of> struct Figure {
    struct Value : std::function<Text(const Of&)> {     // a member, or a function that gives a number or a text
        template <std::invocable<const Of&> Ask>
        Value(Ask ask) : std::function<Text(const Of&)>([ask](const Of& of) { return Text("{0}")(std::invoke(ask, of)); }) {}
    };
    Text words;
    std::vector<Value> values;
    Text detail = {};
    std::function<bool(const Of&)> shown = {};
    std::function<Routine(Of)> act = {};                // what pressing it does; without values it is a button

    Text operator()(const Of& of) const {
        std::vector<Text> all;
        for (auto& value : values) all.push_back(value(of));
        return words(all);
    }
};

template <class Of, std::size_t N> void AddFigures(const RowElement<Of>& to, const Figure<Of> (&figures)[N]) {
    for (auto& figure : figures) {
        auto added = figure.act && figure.values.empty() ? to.Button(figure.words, figure.act) : figure.act ? to.Plain(figure, figure.act) : to.Plain(figure);
        if (!figure.detail.empty()) added.Detail(figure.detail);
        if (figure.shown) added.When(figure.shown);
    }
}
template <class Of, std::size_t N> void AddFigures(ScreenElement& to, const Figure<Of> (&figures)[N], auto of) {
    for (auto& figure : figures) {
        auto& added = to.Plain([figure, of] { return figure(of()); });
        if (!figure.detail.empty()) added.Detail(figure.detail);
        if (figure.shown) added.When([shown = figure.shown, of] { return shown(of()); });
    }
}
