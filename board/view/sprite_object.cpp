/*
 * Shows a picture through a copy of the template's sprite, which hangs on a node of its own below
 * the object. At each spawn the template's sprite is switched off, the nodes are made if there are
 * none yet, and the look, the parts and the transforms are set back. From then on the setters
 * write to the copy, and order, layer, mask, alpha and flash are passed on to the sprites of the
 * parts as well. The z of the copy is worked out from its layer and its order.
 */
#include "board/view/sprite_object.h"
#include "board/view/board_scene.h"
#include "engine/render/particles.h"
#include "engine/render/text/label.h"

static const Register<SpriteObject> registered("SpriteObject");

void SpriteObject::PoolSpawnInit() {
    PoolObject::PoolSpawnInit();
    if (_parentSprite) {
        _parentSprite->SetEnabled(false);
        // The nodes and the lists of parts outlive a use, so they aren't made again while
        // _childTransform is there.
        if (!_childTransform) MakeNodes();
        TakePattern();
        ResetParts();
        for (auto& node : {_localTransform, _childTransform}) {
            // For childPos this also clears the z that RefreshZDepth wrote. It stays 0 until the
            // layer is set again or RefreshZDepth is called.
            node->SetLocalPosition({});
            node->SetLocalRotation({});
            node->SetLocalScale(1);
        }
    }
    // Looked for before SetAlpha, so that a label found now becomes opaque too.
    if (!_textMesh && _childTransform) _textMesh = _childTransform->Find<engine::Label>();
    SetAlpha(1);
}

// A template may have brought them along.
void SpriteObject::MakeNodes() {
    // Listed before the loop below moves the parts away from the object.
    auto parts = Object().Children();
    _localTransform = Object().Child("localPos");
    if (!_localTransform) _localTransform = Object().AddChild("localPos");
    _childTransform = _localTransform->Child("childPos");
    if (!_childTransform) {
        _childTransform = _localTransform->AddChild("childPos");
        _childTransform->SetTag(Object().Tag());
        _childTransform->SetLayer(Object().Layer());
    }
    _childSprite = _childTransform->Find<engine::Sprite>();
    if (!_childSprite) _childSprite = _childTransform->Add<engine::Sprite>();
    for (auto& part : parts) {
        // A localPos that came with the template is among the children too. It holds childPos, so
        // it can't be hung below it.
        if (part == _localTransform) continue;
        part->SetParent(_childTransform, Keep::LocalValues);
        // What is active at this moment counts as the template's state, to which ResetParts
        // returns at each spawn.
        _parts.push_back({part, part->Active()});
        // Hidden sprites are listed as well, since their part may be shown later. The order is
        // kept as a distance: with the pattern at 5 and a part at 7 it is 2, and
        // SetSpriteSortingOrder(10) then puts the part at 12.
        for (auto& sprite : part->FindAllBelow<engine::Sprite>(Self::Include, Hidden::Include))
            _partSprites.push_back({sprite, sprite->SortingOrder() - _parentSprite->SortingOrder()});
    }
}

void SpriteObject::ResetParts() {
    for (auto& part : _parts)
        if (part.object) part.object->SetActive(part.isShown);
    // SetFlash doesn't write to the pattern, so the value read here ends a flash that the last use
    // left behind.
    SetFlash(_parentSprite->Value("Flash"));
}

void SpriteObject::TakePattern() {
    _childSprite->SetImage(_parentSprite->Image());
    _childSprite->SetSharedMaterial(_parentSprite->SharedMaterial());
    _childSprite->SetTint(_parentSprite->Tint());
    // Named with their class, these two calls run the versions below even where a derived class
    // overrides them.
    SpriteObject::SetSpriteSortingLayer(_parentSprite->SortingLayer());
    SpriteObject::SetSpriteSortingOrder(_parentSprite->SortingOrder());
    _childSprite->FlipX = _parentSprite->FlipX;
    _childSprite->FlipY = _parentSprite->FlipY;
    _childSprite->SetEnabled(true);
    SetSpriteMaskInteraction(engine::MaskMode::Inside);
}

void SpriteObject::SetSprite(std::shared_ptr<engine::Picture> picture) {
    if (_childSprite) _childSprite->SetImage(std::move(picture));
}
void SpriteObject::SetSpriteColor(Color color) {
    if (_childSprite) _childSprite->SetTint(color);
}
void SpriteObject::SetSpriteMaterial(const std::shared_ptr<engine::Material>& material) {
    if (_childSprite) _childSprite->SetSharedMaterial(material);
}
void SpriteObject::SetSpriteMaskInteraction(engine::MaskMode mode) {
    if (!_childSprite) return;
    _childSprite->Masking = BoardScene::GetSpriteMaskInteraction(mode);
    for (auto& part : _partSprites)
        if (part.sprite) part.sprite->Masking = _childSprite->Masking;
}
void SpriteObject::EnableShaderKeyword(float type) {
    if (_childSprite) _childSprite->SetValue("_Type", type);
}

void SpriteObject::SetSpriteSortingOrder(int order) {
    if (_childSprite) _childSprite->SetSortingOrder(order);
    for (auto& part : _partSprites)
        if (part.sprite) part.sprite->SetSortingOrder(order + part.order);
}
int SpriteObject::GetSpriteSortingOrder() const { return _childSprite ? _childSprite->SortingOrder() : 0; }

void SpriteObject::SetSpriteSortingLayer(std::string_view layer) {
    if (!_childSprite) return;
    _childSprite->SetSortingLayer(layer);
    for (auto& part : _partSprites)
        if (part.sprite) part.sprite->SetSortingLayer(layer);
    // Takes the order as it is now. An order set after the layer leaves z unchanged until the next
    // refresh.
    RefreshZDepth();
}
void SpriteObject::ResetSpriteSortingLayer() {
    if (_parentSprite) SetSpriteSortingLayer(_parentSprite->SortingLayer());
}
std::string SpriteObject::GetSpriteSortingLayer() const {
    return _childSprite ? _childSprite->SortingLayer() : "GamePiece";
}

static float DepthOf(const engine::Renderer& renderer) {
    // Each step of the order lowers z by 0.4. With a layer offset of 3, order 5 gives 3 - 2 = 1
    // and order 6 gives 0.6.
    return BoardScene::GetSpriteLayerOffset(renderer.SortingLayer()) - 0.4f * float(renderer.SortingOrder());
}

void SpriteObject::RefreshZDepth() {
    // A picture that is switched off keeps its old z.
    if (!_childSprite || !_childSprite->Enabled()) return;
    Vector3 place = _childTransform->LocalPosition();
    place.z = DepthOf(*_childSprite);
    _childTransform->SetLocalPosition(place);
}

void SpriteObject::SortEffectZDepth(const Ref<SceneObject>& effect) {
    if (!effect) return;
    for (auto& emitter : effect->FindAllBelow<engine::Emitter>(Self::Include, Hidden::Include)) {
        // The world position, not the local one as in RefreshZDepth: emitters may lie at different
        // depths below the effect, and what counts is where they end up.
        Vector3 place = emitter->Object().Position();
        place.z = DepthOf(*emitter);
        emitter->Object().SetPosition(place);
    }
}

void SpriteObject::SetChildScale(Vector3 scale) {
    if (_childTransform) _childTransform->SetLocalScale(scale);
}
float SpriteObject::GetAlpha() const { return _childSprite ? _childSprite->Alpha() : 0; }
void SpriteObject::SetAlpha(float alpha) {
    if (_childSprite) _childSprite->SetAlpha(alpha);
    if (_textMesh) _textMesh->SetAlpha(alpha);
    // The parts take the value as it is, not as a share of an alpha of their own.
    for (auto& part : _partSprites)
        if (part.sprite) part.sprite->SetAlpha(alpha);
}

void SpriteObject::SetFlash(float share) {
    if (_childSprite) _childSprite->SetValue("Flash", share);
    for (auto& part : _partSprites)
        if (part.sprite) part.sprite->SetValue("Flash", share);
}
