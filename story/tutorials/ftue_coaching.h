#pragma once
#include "core/constants/item_kinds.h"
#include "core/engine.h"
#include "core/util/vector2_int.h"
#include <optional>

class FTUEObject;
class Hint;

// Stands beside the FTUEObject of a panel and says what the player can touch on the board meanwhile.
class FTUEAllowInput : public Component {
public:
    ENGINE_INNER_ENUM(BoardInputSetting, AllowOnlyActiveHint, AllowCustomMoveSet, AllowAnyMove)
    void Describe(Fields& fields) override;
    void OnStart() override;

    BoardInputSetting GameBoardInputSetting = BoardInputSetting::AllowOnlyActiveHint;
    std::vector<Vector2Int> CustomAllowedMoveablePieces;

    // The one booster that can be used.
    bool IsAllowingBooster = false;
    BoosterType AllowedBooster = BoosterType::NONE;

    // The two cells of its swap.
    void SetFromHintContext(const Hint* hint);

private:
    Ref<FTUEObject> _associatedFtue;
};

// Stands beside the FTUEObject of a panel and says which move the board suggests meanwhile.
class FTUEHintDisplay : public Component {
public:
    ENGINE_INNER_ENUM(HintDisplaySetting, DefaultHintCycle, LockToFirstHintInDefaultCycle, MyCustomHint, NoHint)
    void Describe(Fields& fields) override;
    void OnStart() override;

    HintDisplaySetting MyHintDisplaySetting = HintDisplaySetting::DefaultHintCycle;
    float DelayDuration = 0;

    // The panel's own hint: the swap, and the pieces that match with the one that moves.
    std::optional<Vector2Int> SourceCoordinate, DestinationCoordinate;
    std::vector<Vector2Int> CustomMatchCoordinates;

    // None unless both cells of the swap are known.
    std::shared_ptr<Hint> ToHint() const;

private:
    Ref<FTUEObject> _associatedFtue;
};
