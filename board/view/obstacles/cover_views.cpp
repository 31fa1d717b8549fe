/*
 * Shows what covers a cell, and the belts with their blockers and lilies. Mats, ice and vines
 * leave their layers to the base and mostly add sounds, while waypoints and belts take their look
 * from the model when they are set up. A belt picks a picture by its type and turns only its wave
 * and its arrow by the direction, both through the same table of angles. Without a model it falls
 * back to a straight wave at angle 0.
 */
#include "board/view/obstacles/cover_views.h"
#include "board/obstacles/conveyors.h"
#include "board/obstacles/layered_blocks.h"
#include "board/obstacles/waypoints.h"
#include "core/constants/sfx_names.h"
#include "effects/particle_manager.h"
#include "engine/input/picks.h"
#include "engine/render/renderer.h"
#include "services/sound_manager.h"

static const Register<WaffleView> waffle("WaffleView");
static const Register<IceView> ice("IceView");
static const Register<VineView> vine("VineView");
static const Register<GrassView> grass("GrassView");
static const Register<WaypointView> waypoint("WaypointView");
static const Register<ConveyorBlockerView> blocker("ConveyorBlockerView");
static const Register<ConveyorLilyView> lily("ConveyorLilyView");
static const Register<ConveyorView> conveyor("ConveyorView");

WayPointModel* WaypointView::MyWaypoint() const { return ModelAs<WayPointModel>(); }
ConveyorModel* ConveyorView::MyConveyorModel() const { return ModelAs<ConveyorModel>(); }

void WaffleView::destroySFX() { SoundManager::PlaySFX(SFXNames::BREAK_STONE_NEW); }
void IceView::destroySFX() { SoundManager::PlaySFX(SFXNames::BREAK_COVER); }

void VineView::Break(float delay) {
    LayeredBlockView::Break(delay);
    // Looks at Breaks after the base has run, and sounds only when none are left. The sound comes
    // with the call and doesn't wait for the delay.
    if (LayeredBlock() && LayeredBlock()->Breaks <= 0) SoundManager::PlaySFX(SFXNames::BREAK_VINE);
}

// Of a picture that points to the right.
static float AngleOf(Direction direction) {
    // Degrees around z, indexed by the number of the Direction. The order here has to follow that
    // enum, and a new direction needs an entry of its own, or the read goes past the end.
    constexpr float angles[] = {90, -90, 180, 0, 0};
    return angles[int(direction)];
}

void WaypointView::InitFromBlockModel(BlockModel& model) {
    BlockView::InitFromBlockModel(model);
    if (MyWaypoint() && _childTransform) _childTransform->SetLocalAngles({0, 0, AngleOf(MyWaypoint()->MyDirection)});
}

// ---------------------------------------------------------------------- Grass

void GrassView::InitFromBlockModel(BlockModel& model) {
    BlockView::InitFromBlockModel(model);
    SetSortingOrderByPosition();
}

void GrassView::AnimateGrassGrow() {
    if (!_childTransform) return;
    // Starts from nothing; without this the grass would already stand at full size. OutBack
    // carries it a little beyond 1 before it settles.
    SetChildScale({});
    engine::Scale(_childTransform, 1, 0.5f).With(Ease::OutBack);
    ParticleManager::Play(EffectId::GrassGrowEffect, _childTransform->Position());
}

// ---------------------------------------------------------------------- Belts

static void LetPick(SceneObject& object) {
    if (auto collider = object.Find<engine::BoxCollider>()) collider->SetEnabled(true);
}
void ConveyorBlockerView::InitFromBlockModel(BlockModel& model) {
    LayeredBlockView::InitFromBlockModel(model);
    LetPick(Object());
}
void ConveyorLilyView::InitFromBlockModel(BlockModel& model) {
    LayeredBlockView::InitFromBlockModel(model);
    LetPick(Object());
}

void ConveyorView::Describe(Fields& fields) {
    BlockView::Describe(fields);
    ENGINE_FIELDS(Arrow, StraightWave, ElbowWave);
}

void ConveyorView::InitFromBlockModel(BlockModel& model) {
    BlockView::InitFromBlockModel(model);
    setSprite();
    setWave();
    ShowDirectionArrow();
}

float ConveyorView::ShiftAngle() const {
    auto* belt = MyConveyorModel();
    return belt ? AngleOf(belt->Direction()) : 0;
}

void ConveyorView::setSprite() {
    auto* belt = MyConveyorModel();
    // Without a model the type becomes the size of the list, which fails the range check below, so
    // the picture stays as it is.
    auto type = belt ? std::size_t(belt->MyConveyorType()) : SpritesFromAtlas.size();
    if (type < SpritesFromAtlas.size() && SpritesFromAtlas[type]) SetSprite(SpritesFromAtlas[type]);
}

// The last ones turn the other way.
void ConveyorView::setWave() {
    auto* belt = MyConveyorModel();
    int type = belt ? belt->MyConveyorType() : 0;
    // Types 0 to 5 are straight and those from 6 on are elbows. Exactly one of the two waves is
    // left active, which matters when a view is set up again with another type.
    bool isElbow = type >= 6;
    if (StraightWave) StraightWave->SetActive(!isElbow);
    if (ElbowWave) ElbowWave->SetActive(isElbow);
    auto& wave = isElbow ? ElbowWave : StraightWave;
    if (!wave) return;
    wave->SetLocalAngles({0, 0, ShiftAngle()});
    // From 12 on the elbow is mirrored across its own x axis. Type 7 keeps a y scale of 1, type 13
    // gets -1, and both are turned by the same angle table.
    wave->SetLocalScale({1, type >= 12 ? -1.f : 1.f, 1});
}

void ConveyorView::ShowDirectionArrow() {
    if (!Arrow) return;
    Arrow->SetLocalAngles({0, 0, ShiftAngle()});
    // Pads and pieces cover the water. It points from one to the next.
    for (auto& sign : Arrow->FindAllBelow<engine::Sprite>()) sign->SetSortingLayer("GamePieceOver");
}
