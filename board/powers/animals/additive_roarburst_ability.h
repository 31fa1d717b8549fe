#pragma once
#include "app/config/animals/additive_roarburst_config.h"
#include "board/rules/board_model.h"
#include "core/events/event.h"

// The power that all animals share: the special pieces that it holds fly onto the board, where each takes the place of a
// plain one. Until it ends, nobody can move. It destroys itself, and that is its end.
class AdditiveRoarburstAbility : public Component {
public:
    // -1 stands for a full meter. Otherwise it brings at least so many of the first piece, and of the second.
    void Init(std::string_view animalName, int extraAmount, int extraSecondaryAmount);

    // Comes once, also when nothing was thrown or the board goes.
    OzmEvent<> AbilityFinishedEvent;
    void OnDestroyed() override;

private:
    void Throw();
    void Fly(const Ref<SceneObject>& held, Vector3 to);
    void Land(Vector2Int cell, const BlockPtr& piece);

    Ref<BoardModel> _board;
    std::vector<BlockTypes> _output;
};
