/*
 * Shows a nest in the menus of the collection event, with pieces of a stage's goal in it.
 * BringNest does the work: it spawns the prefab under the menu's "GoalTypes" object and gives the
 * goal's picture to the pieces in the heap that is asked for. The component and the two menu steps
 * differ in whose goal and which heap they pass.
 */
#include "events/collection/collection_nest.h"
#include "board/view/block_pictures.h"
#include "core/constants/menus.h"
#include "core/util/objects.h"
#include "effects/effect_controller.h"
#include "engine/animation/animator.h"
#include "engine/render/renderer.h"
#include "events/collection/collection_event.h"
#include "services/assets/asset_loader.h"

static const Register<CollectionEventRewards1> rewards("CollectionEventRewards1");
static const engine::Register<ActionNestTalk> nestTalk("ActionNestTalk");
static const engine::Register<ActionSuperSized> superSized("ActionSuperSized");

void BringNest(const Ref<SceneObject>& menu, const CollectionGoal& goal, const char* pieces,
               std::function<void()> whenThere) {
    // Without the object or a picture nothing is spawned, and whenThere isn't called.
    auto place = CGUtil::FindChildRecursive(menu, "GoalTypes");
    auto picture = place ? LevelEditorUtil::GetSpriteForBlockType(goal.Name) : nullptr;
    if (!picture) return;
    // pieces is captured as a bare pointer, so the text must outlive the callback, as a literal
    // does.
    AssetLoader::Spawn<AssetLoader>(menu, "PfNest.prefab", [=](Ref<SceneObject> nest) {
        if (!nest || !place) return;
        nest->SetParent(place);
        CGUtil::ResetTransformLocal(nest);
        CGUtil::SetLayerAll(nest, "UI");
        if (auto animator = nest->FindBelow<engine::Animator>(Self::Include)) animator->Play("Idle");
        // Runs before the heap is looked up, so it is called for an empty nest too.
        if (whenThere) whenThere();
        auto heap = pieces ? CGUtil::FindChildRecursive(nest, pieces) : nullptr;
        if (!heap) return;
        heap->SetActive(true);
        for (auto& piece : CGUtil::GetChildren(heap))
            if (auto sprite = piece->Find<engine::Sprite>()) sprite->SetImage(picture);
    });
}

void CollectionEventRewards1::Describe(Fields& fields) { ENGINE_FIELDS(Ripples); }
void CollectionEventRewards1::Init(const CollectionTier& tier) {
    BringNest(&Object(), tier.Goal, "FewGamePieces", [this] {
        if (Ripples) Ripples->PlayEffect();
    });
}

void ActionNestTalk::OnEnter() {
    ActionMenu::OnEnter();
    if (HasOpened() && _menuGO) BringNest(_menuGO, _goal, "FewGamePieces");
}

ActionSuperSized::ActionSuperSized() : ActionMenu(GameConst::Menu_CollectionEventOutro_2, GameStateGroup::WORLD) {}
bool ActionSuperSized::IsWanted() {
    auto event = CollectionEvent::Get();
    return event && event->Upsold;
}
void ActionSuperSized::OnEnter() {
    ActionMenu::OnEnter();
    auto event = CollectionEvent::Get();
    // Takes the last stage by position, because GetActiveTier gives null once all stages are full.
    if (HasOpened() && _menuGO && event) BringNest(_menuGO, event->Tiers().back().Goal, "ManyGamePieces");
}
