#pragma once
#include "core/util/vector2_int.h"
#include "ui/foreground_manipulator.h"
#include <optional>

class FTUEObject;
class Hint;
class Pointer;

// Stands beside the Pointer of a panel and says where it goes: to a part of the screen, to a cell, or along a swap.
class FTUEPointer : public Component {
public:
    using MoveableTutorialItem = ForegroundManipulator::MoveableTutorialItem;
    ENGINE_INNER_ENUM(PointerSetting, MoveWithActiveHint, PointToTile, MoveFromOneTileToAnother)
    static constexpr float CUSTOM_ROTATION = -135;

    void Describe(Fields& fields) override;
    void OnStart() override;
    void OnDestroyed() override;

    PointerSetting MyPointerSetting = PointerSetting::MoveWithActiveHint;

    // The pointer follows this part of the screen, whatever the setting says. Invalid: it goes by the setting.
    MoveableTutorialItem ForegroundItem = MoveableTutorialItem::Invalid;

    std::optional<Vector2Int> SourceCoordinate, DestinationCoordinate;

    void SetPointerToDestination();

private:
    void OnOrientationChanged(bool isPortrait);

    Ref<FTUEObject> _associatedFtue;
    std::shared_ptr<Hint> _hintContext;
    Ref<Pointer> _tutorialPointer;
};
