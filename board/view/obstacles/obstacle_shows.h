#pragma once
#include "core/engine.h"
#include <functional>

class BoardView;
namespace engine {
class Label;
}

// Goes through what no level shows by itself: hints at hidden goals, and the tools of those who make levels. It stands
// beside an ObstacleSheet, whose board it uses:
//     ./play --scene ObstacleShows
class ObstacleShows : public Component {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;
    void OnDestroyed() override;

    // Says what is shown.
    Ref<engine::Label> Title;

private:
    struct Show {
        const char* title;
        float seconds;
        std::function<void()> begin;
    };
    std::vector<Show> MakeShows();
    void Next();
    void StepThroughLayers();
    void FreeBird();

    Ref<BoardView> _view;
    std::vector<Show> _shows;
    std::size_t _next = 0;
};
