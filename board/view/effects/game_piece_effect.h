#pragma once
#include "effects/effect_controller.h"

class SpriteMeshTexture;
namespace engine {
class Animator;
class Picture;
class Sprite;
}

// Shows a piece that is no longer on the board while it works. Its animator has the states "Start", "Activate" and
// "End".
class GamePieceEffectController : public EffectController {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;
    void SetGamePieceSprite(const std::shared_ptr<engine::Picture>& picture);
    void PlayAnimation(int layer, std::string_view stateName);
    void PlayStartAnimation() { PlayAnimation(0, "Start"); }
    void PlayActivateAnimaion() { PlayAnimation(0, "Activate"); }
    void PlayEndAnimation() { PlayAnimation(0, "End"); }
    void StopEffect() override;
    void DestroyEffect(float delay);

    // Seconds until the present round of the state is over. 0 in any other state.
    float getRemainingPlayBackTime(int layer, std::string_view stateName) const;

    // The piece, as a picture or on a mesh.
    Ref<engine::Sprite> GamePieceSprite;
    Ref<SpriteMeshTexture> GamePieceMesh;

private:
    Ref<engine::Animator> _myAnimator;
};
