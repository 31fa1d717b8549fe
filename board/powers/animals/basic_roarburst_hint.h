#pragma once
#include "app/config/roarburst_visual_config.h"
#include "core/engine.h"
#include "engine/render/renderer.h"
#include <functional>

// Shows which cells an animal's power would reach, while the player holds the animal: they glow, and the rest of the board
// lies in the dark. AnimalPower begins and ends it; the templates lie in content/RoarburstAbilities.
class BasicRoarburstHint : public Component {
public:
    // Of a board of full size, from its lower left corner.
    static constexpr int Size = 9;

    void Describe(Fields& fields) override;

    // The cells lie over those of the area in play.
    void Init();

    // It fades out, and destroys itself.
    virtual void EndHint();

    // Of a cell that isn't reached, and of one that is.
    std::shared_ptr<engine::Picture> DarkSprite, HighlightSprite;

    // What darkens the surroundings of the cells.
    std::vector<Ref<engine::Sprite>> DarkBackgroundAssets;

protected:
    // What most hints are: the reached cells glow up and down until it ends.
    void ShowReach(const std::function<bool(Vector2Int cell)>& isReached);
    void ShowAreas(const std::vector<RoarburstBreak>& areas);

    virtual void StartHint() {}
    Ref<engine::Sprite> CreateSprite(bool highlight, Vector3 position);

    // From darkness 0 to that of a board in the background.
    void FadeIn();
    void Darken(float share);
    static float DarkAlpha();

    static void SetSpritesAlpha(const std::vector<Ref<engine::Sprite>>& sprites, float alpha);

    std::vector<Ref<engine::Sprite>> _highlightTiles, _darkTiles;

private:
    // How dark it is now.
    float _darkness = 0;
};
