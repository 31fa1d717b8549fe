#pragma once
#include "board/view/obstacles/container_views.h"

class AdjacentBuilderModel;
class EffectController;
namespace engine {
class Emitter;
}

// A snail that sleeps on a piece. Also the base of the clouds.
class ObstacleCarrierView : public ContainerView {};

// Three layers of cloud that circle around their place. The visible picture of the view itself is the heart of the cloud,
// which is tinted by how many hits are left.
class CloudView : public ObstacleCarrierView {
public:
    void Describe(Fields& fields) override;
    void InitFromBlockModel(BlockModel& model) override;
    void Break(float delay) override;
    void OnDisabled() override;
    void OnDespawned() override;
    void SetSpriteForBreaks(bool animate) override;
    void SetSpriteSortingLayer(std::string_view layer) override;
    void SetAlpha(float alpha) override;

    // In turns from layer to layer, in turns a second, and in cells. A frequency of 0 leaves them where they are.
    void OscillateClouds(float cascadeDelay, float frequency, float amp);

    Ref<engine::Sprite> CloudLayerFront, CloudLayerMid, CloudLayerBack;

    // For each hit that is left. Empty: the one of the template.
    std::vector<std::shared_ptr<engine::Picture>> FrontPictures;

    Ref<EffectController> DefaultEffect;
    float CloudOscillateAmp = 0.1f, CloudOscillateFrequency = 1, CloudCascadeDelay = 0.1f;

protected:
    bool HasLayers() const { return CloudLayerFront && CloudLayerMid && CloudLayerBack; }

private:
    void StopClouds();

    // What falls out of them.
    std::vector<Ref<engine::Emitter>> _snow;
};

// Walks, and leaves snow behind.
class ObstacleBuilderView : public CloudView {
public:
    // Lays one more layer of snow.
    void ShowBuilding();
};

// Goes dark in three steps, and then snows on its neighbours.
class AdjacentBuilderView : public ObstacleBuilderView {
public:
    void Describe(Fields& fields) override;
    void InitFromBlockModel(BlockModel& model) override;
    AdjacentBuilderModel* MyAdjacentBuilder() const;

    // How it looks while so many turns are left.
    struct State {
        std::shared_ptr<engine::Picture> Front, Mid, Back;
        Ref<EffectController> Effect;
        float OscillateAmp = 0.1f, OscillateFrequency = 1, CascadeDelay = 0.1f, Scale = 1;
        void Describe(Fields& fields);
    };
    State Light, Medium, Dark;
    Ref<EffectController> TransitionEffect, ActivateEffect;

protected:
    void RegisterForEvents() override;

private:
    void onTicksChanged(float delay);
    void OnBuildAdjacentIce();
    void ResetStateEffects();
    void ShowState(float seconds);
    void CreateAdjacentTileEffects() const;
};

// Dashes along a line.
class ZoomCloudView : public CloudView {
protected:
    void RegisterForEvents() override;

private:
    void zoom(TileModel* tm);
};
