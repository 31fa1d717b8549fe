/*
 * Draws a ribbon along a chain of animated locator objects. OnCreated gathers the locators, the
 * animator and the mesh view. StartTendrilAnimation scales the object to the wanted length and
 * starts the animation, and from then on OnLateUpdate rebuilds the mesh from the places of the
 * locators. RetractTendril triggers the way back and then destroys the object.
 */
#include "effects/tendril_effect.h"
#include "core/log/log.h"
#include "engine/animation/animator.h"
#include "engine/render/mesh.h"
#include <cmath>

static const Register<TendrilEffect> registered("TendrilEffect");

void TendrilEffect::Describe(Fields& fields) {
    ENGINE_FIELDS(AnimationRoot, WidthAlongTendril, TaperScale, StartColor, ColorOverLifetime, VOffset, VTile);
}

void TendrilEffect::OnCreated() {
    if (!AnimationRoot) return Log::Error(this, "Animation root node not found");
    for (auto& child : AnimationRoot->Children())
        if (child->Name().starts_with("tendrilLocator")) _locators.push_back(child);
    _animator = AnimationRoot->Find<engine::Animator>();
    if (!_animator) Log::Warning(this, "No animator found on node " + AnimationRoot->Name());
    _view = Object().Find<engine::MeshView>();
    if (!_view) Log::Error(this, "Mesh Renderer not found on " + Object().Name());
}

void TendrilEffect::StartTendrilAnimation(float length, float duration, float) {
    if (duration >= 0) {
        _life = 0;
        engine::Schedule->Value(&Object(), 0.f, 1.f, duration, [this](float life) { _life = life; });
    }
    if (length <= 0) return Log::Error(this, "Attempting to create a tendril with an invalid length {0}", length);
    if (_locators.empty()) Log::Warning(this, "Could not create rainbow tendril geometry. Locator nodes not found");
    // A length of 25 gives a scale of 2.5. _isPlaying is set only after this, so OnLateUpdate can
    // divide by the scale.
    _scale = length / 10;
    Object().SetLocalScale(_scale);
    if (!AnimationRoot || !_animator) return;
    AnimationRoot->SetActive(true);
    _animator->Play("Reach");
    _isPlaying = true;
}

void TendrilEffect::RetractTendril(float delay, float animationDuration) {
    engine::After(&Object(), delay, [this, animationDuration] {
        if (_animator) _animator->SetTrigger("Retract");
        engine::After(&Object(), animationDuration, [this] { engine::Destroy(&Object()); });
    });
}

Color TendrilEffect::ColorNow() const {
    if (_life < 0 || ColorOverLifetime.empty()) return StartColor;
    // With three colours and a life of 0.75 this is 1.5, halfway between the second and the third.
    // At a life of 1 both indices are the last one.
    float at = _life * float(ColorOverLifetime.size() - 1);
    auto first = std::size_t(at), second = std::min(first + 1, ColorOverLifetime.size() - 1);
    Color color = engine::Lerp(ColorOverLifetime[first], ColorOverLifetime[second], at - float(first));
    return {color.r * StartColor.r, color.g * StartColor.g, color.b * StartColor.b, color.a * StartColor.a};
}

// Lays the ribbon along the chain anew. Its width doesn't grow with its length.
void TendrilEffect::OnLateUpdate() {
    if (!_isPlaying || !_view || _locators.size() < 2) return;
    auto& mesh = _view->OwnMesh();
    mesh.Positions.clear();
    mesh.Uvs.clear();
    mesh.Triangles.resize(1);
    mesh.Triangles[0].clear();
    auto intoTheMesh = Inverse(Object().Rotation());
    // Only the fraction of a picture length is kept, worked out in double, so that it stays exact
    // as the game time grows. At speed 5 after 7 seconds, 1.75 becomes 0.75.
    float count = float(_locators.size()),
          scroll = float(std::fmod(engine::Time->GameTime() * double(_scrollSpeed) / 20, 1));
    for (std::size_t i = 0; i < _locators.size(); i++) {
        if (!_locators[i]) return;
        // Dividing by the scale cancels the object's own scale, which would widen a longer ribbon.
        float share = float(i) / count, half = WidthAlongTendril.At(share) * TaperScale / 2 / _scale;
        Vector3 place = _locators[i]->LocalPosition();
        Vector3 side = intoTheMesh * (_locators[i]->Rotation() * Vector3(half, 0));
        float v = VOffset + VTile * share - scroll;
        mesh.Positions.insert(mesh.Positions.end(), {place - side, place + side});
        mesh.Uvs.insert(mesh.Uvs.end(), {Vector2(0, v), Vector2(1, v)});
        // Each locator adds two corners, so the second one has 2 and 3, and its triangles are 0,
        // 1, 3 and 0, 3, 2.
        int now = int(i) * 2;
        if (i > 0)
            mesh.Triangles[0].insert(mesh.Triangles[0].end(), {now - 2, now - 1, now + 1, now - 2, now + 1, now});
    }
    mesh.Changed();
    _view->SetTint(ColorNow());
}
