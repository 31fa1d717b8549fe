#pragma once
#include "core/util/vector2_int.h"
#include "story/tutorials/scrim.h"
#include "ui/foreground_manipulator.h"

class FTUEObject;
class Hint;

// Stands beside the Scrim of a panel and says what it leaves light: the move that the board suggests, or cells that the
// template names. Without any cell all is dark. It can also have a part of the screen lifted above the dark.
class FTUEScrim : public Component {
public:
    using MoveableTutorialItem = ForegroundManipulator::MoveableTutorialItem;
    using ScrimMask = Scrim::ScrimMask;
    using Cells = std::vector<Vector2Int>;
    ENGINE_INNER_ENUM(ScrimSetting, ScrimActiveHint, ScrimCustomMask)

    void Describe(Fields& fields) override;
    void OnStart() override;
    void OnDestroyed() override;

    ScrimSetting MyScrimSetting = ScrimSetting::ScrimActiveHint;

    // The first two are lit as a rectangle around their cells, of the third each cell alone.
    Cells CustomMaskCoordinates1, CustomMaskCoordinates2, CustomMaskCoordinatesExtra;

    MoveableTutorialItem ForegroundItem = MoveableTutorialItem::Invalid;

    void SetScrimToHint(const Hint& hint);
    void SetScrimToCustomCoordinates();

    static ScrimMask MapHintToScrimMask(const Hint& hint);
    static ScrimMask MapCoordinatesToScrimMask(const Cells& first, const Cells& second, const Cells& extra);

    // Left, bottom, right and top.
    static engine::Vector4 FitRectToCoordinates(const Cells& cells);

private:
    void StopListening();
    void OnTutorialEnded(float fadeSeconds);
    void OnOrientationChanged(bool isPortrait);

    Ref<FTUEObject> _associatedFtue;
    Ref<Scrim> _scrim;
    std::shared_ptr<Hint> _hintContext;
};
