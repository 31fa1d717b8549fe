#pragma once
#include "core/engine.h"

class BlanketModel;
namespace engine {
class Label;
class Picture;
class Sprite;
}

// A blanket over a rectangle of cells, with a sign that says how many pieces of a kind it still wants. Then it rolls up.
class BlanketView : public Component {
public:
    void Describe(Fields& fields) override;
    void OnDestroyed() override;
    void InitFromBlanketModel(std::shared_ptr<BlanketModel> blanket);

    // The piece that is wanted, and how many of it.
    Ref<engine::Sprite> GoalIcon;
    Ref<engine::Label> GoalText;

    // What holds both.
    Ref<SceneObject> Sign;

    // The cloth. Each cell gets a copy of its piece.
    Ref<SceneObject> MainTransform;
    Ref<engine::Sprite> PieceClone;

    // Only what lies inside of it can be seen. It moves down while the blanket rolls up.
    Ref<SceneObject> MaskTransform;

    std::shared_ptr<engine::Picture> TopLeft, TopRight, TopEdge, BottomLeft, BottomRight, BottomEdge, RightEdge,
        LeftEdge, Center;

private:
    void handleCollectingGoal(float delay);
    void handleRemovingBlanket(float delay);
    void setPositionAndScale();
    const std::shared_ptr<engine::Picture>& PictureAt(int column, int row) const;
    void setProgress();
    void animateOut();
    void Roll(float rollDuration);
    void End();

    std::shared_ptr<BlanketModel> _blanket;
    int _numLeft = 0;
};
