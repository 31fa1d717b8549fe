#pragma once
#include "core/engine.h"

namespace engine {
class Material;
class Mesh;
class SpriteMask;
class Texture;
}

// Covers what lies outside the area of a large board with the picture of the background, so that pieces come and go
// behind it. It fades out towards the cells. Pieces and cells show only inside its SpriteMask.
class BoardMaskView : public Component {
public:
    void Describe(Fields& fields) override;
    void OnDestroyed() override;

    // Around an area: its lower left corner in the world, and its width and height.
    void CreateBoardMask(Vector3 position, Vector3 scale, float delay);

    // Whether it is still to come, since the picture of the background is being drawn.
    bool IsComing() const { return _isComing; }

    // The same without a soft edge.
    void CreateExternalBorderMask(Vector3 position, Vector3 scale);

    // Until the masks are made anew.
    void SetTint(Color color);

    std::shared_ptr<engine::Material> BoardMaskFeatherMaterial, BoardMaskOpaqueMaterial;
    Ref<engine::SpriteMask> SpriteMask;

private:
    // One of the two frames, with a material of its own.
    struct Frame {
        Ref<SceneObject> holder;
        std::shared_ptr<engine::Material> material;
    };
    using Corners = std::array<Vector2, 4>;

    void TakeBackground();
    void PlaceSpriteMask(Vector2 playAreaMin, Vector2 playAreaScale);
    void CreateFeatherMesh(float borderWidth, Vector2 playAreaMin, Vector2 playAreaScale);
    void CreateOpaqueMesh(Vector2 playAreaMin, Vector2 playAreaScale);
    Frame MakeFrame(const char* name, const engine::Material& from, const Corners& outer, const Corners& inner);
    static void Delete(Frame& frame);

    std::shared_ptr<engine::Texture> _backgroundTexture;
    Vector3 _backgroundMin, _backgroundMax;
    Frame _feather, _opaque;
    bool _isComing = false;
};
