#pragma once
#include "ui/screens.hpp"
#include "world/world.hpp"

// The screen of one who stands in the world, with doors to everything else. Each group of elements has a function of its own.
class MyWorldLayer : public GameBase {
public:
    MyWorldLayer();
    void Init() override;
    void UpdateAlways() override;

private:
    World world;
    ScreenElement* list = nullptr;              // of people to walk to

    Routine begin();
    void people();
    void beacon();
    void hands();                               // keys and gestures that walk and turn

    std::optional<Wish> wish();                 // what they ask of the role now
    int moveDir = 0;                            // the direction in which a finger was held last
};
