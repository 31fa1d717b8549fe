#pragma once
#include "core/engine.h"

namespace engine {
class Material;
class Mesh;
class SpriteMask;
class Texture;
}

// Keeps the picture on a mask where the background shows it, while the board's camera moves and rolls.
class BoardMaskUVController : public Component {
public:
    // A copy that only its mask has.
    std::shared_ptr<engine::Material> material;

    // The corners of the background in the world.
    void Init(Vector3 backgroundMin, Vector3 backgroundMax);
    void OnUpdate() override;

private:
    void SetOffsetAndCenter(Vector3 offset);
    void SetRotationMatrix(float angle);

    Vector3 _startPosition, _lastPosition, _backgroundMin, _backgroundMax;
    float _lastAngle = 0;
};

// Covers what lies outside the area of a large board with the picture of the background, so that pieces come and go
// behind it. It fades out towards the cells. Pieces and cells show only inside its SpriteMask.
class BoardMaskView : public Component {
public:
    void Describe(Fields& fields) override;
    void OnDestroyed() override;

    // Around an area: its lower left corner in the world, and its width and height.
    void CreateBoardMask(Vector3 position, Vector3 scale, float delay);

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
};
