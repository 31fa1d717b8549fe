#pragma once
#include "board/view/pool_object.h"

namespace engine {
class Label;
class Material;
enum class MaskMode;
}

// Shows a picture on the board. The sprite of its template is only the pattern of the one that is seen. That one stands
// two objects below, so that several things can move it at once: the object itself travels over the board, "localPos"
// is squashed and knocked about, and "childPos" takes all other animations.
// What the template has below itself are parts of the picture: they hang on the seen one, are sorted and fade with it, and
// each use begins with those that the template shows.
class SpriteObject : public PoolObject {
public:
    void PoolSpawnInit() override;

    void SetSprite(std::shared_ptr<engine::Picture> picture);
    void SetSpriteColor(Color color);
    void SetSpriteMaterial(const std::shared_ptr<engine::Material>& material);
    void SetSpriteMaskInteraction(engine::MaskMode mode);

    // Written to the value "_Type" of the picture, which a material may read.
    void EnableShaderKeyword(float type);

    // The depth follows at the next change of the layer, or with RefreshZDepth.
    virtual void SetSpriteSortingOrder(int order);
    int GetSpriteSortingOrder() const;

    virtual void SetSpriteSortingLayer(std::string_view layer);

    // Back to that of the template.
    virtual void ResetSpriteSortingLayer();
    std::string GetSpriteSortingLayer() const;

    void RefreshZDepth();

    // Puts the particles of an effect to the depth of their layers.
    static void SortEffectZDepth(const Ref<SceneObject>& effect);

    virtual void SetChildScale(Vector3 scale);
    float GetAlpha() const;
    virtual void SetAlpha(float alpha);

    // White, by a share from 0 to 1.
    void SetFlash(float share);

    // The first children of what GetChildTransform answers.
    int PartCount() const { return int(_parts.size()); }

    const Ref<engine::Sprite>& GetSpriteRenderer() const { return _childSprite; }
    const Ref<SceneObject>& GetChildTransform() const { return _childTransform; }

protected:
    Ref<SceneObject> _localTransform, _childTransform;
    Ref<engine::Sprite> _childSprite;
    Ref<engine::Label> _textMesh;

private:
    void MakeNodes();
    void TakePattern();
    void ResetParts();

    struct Part {
        Ref<SceneObject> object;
        bool isShown;
    };
    std::vector<Part> _parts;

    // Of all parts, with their order above that of the picture.
    struct PartSprite {
        Ref<engine::Sprite> sprite;
        int order;
    };
    std::vector<PartSprite> _partSprites;
};
