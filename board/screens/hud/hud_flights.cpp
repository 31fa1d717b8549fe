// What flies to its counter, to the buttons of boosters and to the animal.
#include "app/config/config_sections.h"
#include "app/config/game_config.h"
#include "board/powers/boosters/booster_controller.h"
#include "board/screens/hud/goal_tracker_view.h"
#include "board/screens/hud/goals_panel.h"
#include "board/screens/hud/hud_effects.h"
#include "board/screens/hud/moves_view.h"
#include "board/screens/in_game_menu_controller.h"
#include "effects/booster_icon_effect.h"
#include "effects/particle_manager.h"
#include "engine/render/text/label.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"

// ---------------------------------------------------------------------- Moves

void InGameMenuController::OnAnimalBoosterMovesCounter() {
    if (MovesPanelLandscape && MovesPanelLandscape->StandardMovesUI)
        ShowHudEffect(EffectId::BoosterMovesCounterEffect, *MovesPanelLandscape->StandardMovesUI);
}

void InGameMenuController::PlayMovesFlyEffect(Vector3 sourcePos) {
    if (!MovesPanelLandscape) return;
    // The effect starts at the source and is moved to where the label is at this moment. Without a
    // label it plays where it started.
    auto effect = ParticleManager::Play(EffectId::AddMovesEffect, sourcePos, {}, 3, &Object());
    if (effect && MovesPanelLandscape->MovesLabel)
        engine::Move(&effect->Object(), MovesPanelLandscape->MovesLabel->Object().Position(), 0.6f)
            .With(Ease::InOutQuad);
}

Ref<SceneObject> InGameMenuController::GetMovesCounter() const {
    // Callers have to expect an empty reference when the panel or its label is absent.
    if (!MovesPanelLandscape || !MovesPanelLandscape->MovesLabel) return {};
    return &MovesPanelLandscape->MovesLabel->Object();
}

void InGameMenuController::DisableMovesCounterAutoUpdate() {
    if (MovesPanelLandscape) MovesPanelLandscape->DisableAutoUpdate = true;
}
void InGameMenuController::SetMovesCounters(int prevValue, int newValue, float delay) {
    if (MovesPanelLandscape) MovesPanelLandscape->ChangeMovesLeft(prevValue, newValue, delay);
}

// ---------------------------------------------------------------------- Items

using Icons = Ref<BoosterIconEffectController>;

// Some icons at a place of the interface, over the menu that sends them. None when the effect is one of another kind.
static Icons MakeIcons(const EffectData& data, const Ref<SceneObject>& source, const Ref<engine::Image>& icon,
                       const Ref<engine::CanvasGroup>& canvas, int count, float interval) {
    if (!source || !canvas) return {};
    auto effect = ParticleManager::Play(data, source->Position(), {}, -1, &canvas->Object());
    // An effect without this controller isn't stopped here. It plays on as it is, and the caller
    // gets nothing to steer.
    auto icons = effect ? effect->Object().Find<BoosterIconEffectController>() : nullptr;
    if (!icons) return {};
    if (icon) icons->SetIconMaterialSprite(icon->GetPicture());
    // Picture and bursts are set before the effect is started, so that the first icon already has
    // them.
    icons->SetBursts(count, interval);
    icons->PlayEffect();
    return icons;
}

static void LeadTo(const Icons& icons, Vector3 place) {
    // The part that pulls the icons may sit on the effect itself, so the search includes it. The
    // target is a fixed point, and a button that moves later isn't followed.
    if (auto way = icons->Object().FindBelow<ParticleGravitateToPoint2D>(Self::Include)) way->DestPoint = place;
}

void InGameMenuController::PlayBoostPurchaseEffect(const EffectData& effectData, Ref<SceneObject> effectSource,
                                                   Ref<engine::Image> iconImage, BoosterType boosterType,
                                                   Ref<engine::CanvasGroup> canvas, int count) {
    float interval = GameConfig::instance().UI->BoosterIconEmissionInterval;
    auto icons = MakeIcons(effectData, effectSource, iconImage, canvas, count, interval);
    if (!icons) return;
    // A booster without a button still gets its icons. They just aren't led anywhere from here,
    // and GetBoosterFXLoc() logs the error.
    if (auto button = GetBoosterFXLoc(boosterType)) LeadTo(icons, button->Position());
    // The icons live under the canvas of another menu and may vanish with it before the three
    // seconds are over, hence the test.
    engine::After(this, 3, [icons] {
        if (icons) engine::Destroy(&icons->Object());
    });
}

Ref<SceneObject> InGameMenuController::GetBoosterFXLoc(BoosterType type) const {
    auto boosters = BoosterController::instance();
    // NONE isn't looked up at all. It ends in the error below, as does a type without a view or a
    // board without a booster controller.
    auto button = boosters && type != BoosterType::NONE ? boosters->GetView(type) : nullptr;
    if (button) return &button->Object();
    Log::Error(this, "Unrecognized booster: {0}", engine::NameOf(type));
    return {};
}

void InGameMenuController::PlayExtraRewardToAnimalEffect(Ref<SceneObject> effectSource, Ref<engine::Image> iconImage,
                                                         Ref<engine::CanvasGroup> canvas, int count) {
    auto& config = *GameConfig::instance().UI;
    auto icons = MakeIcons(EffectCatalogue::Get(EffectId::ExtraRewardToAnimalEffect), effectSource, iconImage, canvas,
                           count, 0.2f);
    if (!icons) return;
    // Without a locator there is no target and no impact, but the icons are still cleaned up
    // below.
    if (AnimalLocator) {
        // One point serves both as the target of the icons and as the place of the impact, so the
        // two can't drift apart.
        Vector3 place = AnimalLocator->Position() + Vector3(0, 1, -10);
        LeadTo(icons, place);
        // Both delays count from now and come from the configuration: this one has to fit the
        // arrival of the icons, the later one decides when they are removed.
        engine::After(this, config.ExtraRewardPlayOnIconMoveDuration, [this, place] {
            // The impact belongs to this menu and not to the canvas of the icons, so it doesn't
            // need that canvas to be there still.
            ParticleManager::Play(EffectId::BoosterToAnimalImpactEffect, place, {}, -1, &Object());
        });
    }
    engine::After(this, config.ExtraRewardBoosterIconMoveDuration, [icons] {
        if (icons) engine::Destroy(&icons->Object());
    });
}

Vector3 InGameMenuController::GetGoalImageScreenPosition(BlockTypes goal) const {
    // The result is a place in the world, whatever the name says. ViewOf() falls back to the large
    // view, so an unknown type alone is no error. The error comes when there is no panel, or
    // neither view. A view without a picture gives zero and logs nothing.
    if (auto view = GoalPanelLandscape ? GoalPanelLandscape->ViewOf(goal) : nullptr)
        return view->GetGoalImagePosition();
    Log::Error(this, "Could not retrieve goal counter position");
    return {};
}
