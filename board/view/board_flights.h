#pragma once
#include "core/engine.h"
#include <functional>
#include <string_view>

// Lifts things off the board and flies them: to another cell, or to the counter of a goal. Places are in the world, times
// in seconds. Nothing waits for a flight, and one whose object is destroyed on its way just never arrives.
//     BoardView::FlyBlockToGoal("red", tile->Object().Position(), BoardScene::GetGoalPos(BlockTypes::MATCH), 1, 12);
class BoardFlights {
public:
    // Added to both ends of a flight, so that it passes in front of everything else.
    static constexpr Vector3 FlyingBlockOffset{0, 0, -115};

    // On arrival the object goes if it shall, back to its pool if it is a piece. The callback comes last. It may outlive
    // whoever asked, so it holds handles only. A linear flight follows the curve of the configuration.
    static void FlyBlockOnBoard(const Ref<SceneObject>& flyingBlock, Vector3 startPos, Vector3 endPos, float endScale,
                                float duration, Ease ease, std::function<void()> cb, bool destroyOnArrival);

    // Something new that flies, by its name. None for an unknown one.
    static Ref<SceneObject> FlyBlockOnBoard(std::string_view blockName, Vector3 startPos, Vector3 endPos,
                                            float endScale, float duration, Ease ease, std::function<void()> cb,
                                            bool destroyOnArrival);

    // A copy of a piece that the player has collected. Later ones get a higher order, and lie above those before.
    static void FlyBlockToGoal(std::string_view blockName, Vector3 startPos, Vector3 endPos, float duration,
                               int goalSortingOrder);

    // A token for one or two more moves, to their counter.
    static void FlyPlusMovesOnBoard(std::string_view blockName, Vector3 startPos, const Ref<SceneObject>& counter);

private:
    static void FlyGamepieceToGoal(std::string_view blockName, Vector3 startPos, Vector3 endPos, float duration,
                                   int goalSortingOrder);
    static void FlyShadowToGoal(std::string_view blockName, Vector3 startPos, Vector3 endPos, float duration);
    static void FlyParakeetToGoal(std::string_view blockName, Vector3 startPos, Vector3 endPos, float duration,
                                  int goalSortingOrder);
    static void FlyFruitBasketCanToGoal(std::string_view blockName, Vector3 startPos, Vector3 endPos, float duration,
                                        int goalSortingOrder);
    static void GoalFly(const Ref<SceneObject>& flyingBlock, float duration, Vector3 startPos, Vector3 endPos,
                        float yAmount, bool spin, float delay);
};
