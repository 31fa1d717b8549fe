/*
 * Shows two kinds of markers on the board: pits and the places where pieces come in. The view of a
 * pit shares its model and changes its picture whenever the state does, until it is despawned. The
 * view of a spawner reads its model once, when it is set up, and doesn't follow later changes.
 */
#include "board/view/obstacles/marker_views.h"
#include "app/game/game_manager.h"
#include "board/level/spawner_model.h"
#include "board/model/board_game.h"
#include "engine/render/layers.h"
#include "engine/render/renderer.h"
#include "engine/render/text/label.h"

static const Register<PitfallView> pitfall("PitfallView");
static const Register<SpawnerView> spawner("SpawnerView");

void PitfallView::Describe(Fields& fields) {
    SpriteObject::Describe(fields);
    ENGINE_FIELDS(TrapSetSprite, OpenSprite, ClosedSprite);
}

void PitfallView::InitFromPitfallModel(std::shared_ptr<PitfallModel> pitfall) {
    _pitfall = std::move(pitfall);
    _pitfall->PitStateChanged.Register(this, &PitfallView::onChange);
    // The event tells of changes, so the state that the pit has already is drawn by hand.
    onChange(_pitfall->MyState());
}

void PitfallView::onChange(PitfallModel::PitState state) {
    switch (state) {
    case PitfallModel::PitState::TRAP_SET: return SetSprite(TrapSetSprite);
    case PitfallModel::PitState::OPEN: return SetSprite(OpenSprite);
    case PitfallModel::PitState::CLOSED: return SetSprite(ClosedSprite);
    }
}

void PitfallView::OnDespawned() {
    // The event is reached through _pitfall, so the listener must be removed before the pointer is
    // dropped.
    if (_pitfall) _pitfall->PitStateChanged.UnRegister(this, &PitfallView::onChange);
    _pitfall = nullptr;
    SpriteObject::OnDespawned();
}

void SpawnerView::InitFromSpawnerModel(const SpawnerModel& spawner) {
    Object().SetTag("spawner");
    Object().SetLayerBelow(engine::Layers->Object("Editor"));
    // As long as the game manager isn't initialized this counts as editing, and the board game
    // isn't asked.
    bool isEditing = !GameManager->Initialized() || IBoardGame::Get().IsLevelEditorActive();
    if (_childSprite) _childSprite->SetEnabled(isEditing);
    // Its picture points down.
    if (_childTransform) _childTransform->SetLocalAngles({0, 0, float(spawner.MyLocation) - 90});
    auto text = Object().FindBelow<engine::Label>(Self::Skip, Hidden::Include);
    if (!text) return;
    // Most are the usual one.
    bool isNamed = !spawner.Name.empty() && spawner.Name != "default";
    // An empty name is fine here: substr from 0 gives an empty text, and the label is then hidden.
    text->SetText(spawner.Name.substr(0, 1));
    text->Object().SetActive(isEditing && isNamed);
}
