/*
 * Shows the rewards of a finished event behind a chest that opens once. InitRewards fills the
 * texts and icons and asks for the chest, which arrives through a callback and then grows into
 * view. One button serves two steps: ButtonPressed first opens the chest through OpenChest, and
 * closes the menu on the next press. The reward count, set in LoadRewardInfo, picks the layout,
 * and together with the chest and the opened flag decides which step a press takes.
 */
#include "events/event_complete_menu.h"
#include "app/store/redeemable_item.h"
#include "core/constants/layers.h"
#include "core/constants/resource_names.h"
#include "core/constants/sfx_names.h"
#include "core/log/log.h"
#include "core/text/localize.h"
#include "core/util/objects.h"
#include "engine/animation/animator.h"
#include "engine/render/text/label.h"
#include "engine/ui/canvas.h"
#include "engine/ui/control.h"
#include "engine/ui/image.h"
#include "services/assets/asset_loader.h"
#include "services/sound_manager.h"
#include "ui/camera_manager.h"
#include "ui/menu_base.h"
#include "ui/text_fixer.h"

static const Register<EventCompleteMenu> registered("EventCompleteMenu");

void EventCompleteMenu::Describe(Fields& fields) {
    BaseMenuController::Describe(fields);
    ENGINE_FIELDS(MainCanvas, TitleText, EventInfoText, OkayButton, ChestLocator, Rewards1Icons, Rewards1Labels,
                  Rewards2Icons, Rewards2Labels, Rewards3Icons, Rewards3Labels);
    fields("OpenChest", &EventCompleteMenu::OpenChest);
    fields("ButtonPressed", &EventCompleteMenu::ButtonPressed);
    fields("DismissPanel", &EventCompleteMenu::DismissPanel);
}

void EventCompleteMenu::OnDestroyed() {
    BaseMenuController::OnDestroyed();
    // The opening tweens wait more than a second before they start, so some may still be pending
    // when the menu goes.
    if (_chestObject) engine::CancelTweens(_chestObject);
}

void EventCompleteMenu::InitRewards(const RewardsToShow& rewards) {
    if (MainCanvas) MainCanvas->Viewer = CameraManager->GetUICamera();
    SoundManager::PlaySFX(SFXNames::POPUP_OPEN);
    LoadChest();
    LoadRewardInfo(rewards.Rewards);
    // Needs the count that LoadRewardInfo has just set. Without rewards there is nothing to open,
    // and the button keeps its text.
    if (_rewardCount > 0) SetButton("open_it");
    if (TitleText) FixedText(TitleText, rewards.Title);
    if (EventInfoText) FixedText(EventInfoText, rewards.Subtitle);
}

void EventCompleteMenu::LoadChest() {
    if (_chestObject) return;
    AssetLoader::Spawn<AssetLoader>(&Object(), GameConst::CHEST_LOW_PREFAB, [this](Ref<SceneObject> chest) {
        if (!chest) return;
        _chestObject = chest;
        CGUtil::SetLayerAll(chest, GameConst::UL_UI);
        chest->SetParent(ChestLocator);
        CGUtil::ResetTransformLocal(chest);
        // After the reset, which would otherwise undo the zero scale. The chest then waits 0.2
        // seconds and has its full size after 0.7.
        chest->SetLocalScale(0);
        _chestAnim = chest->FindBelow<engine::Animator>();
        engine::Scale(chest, 1, 0.5f).Delay(0.2f).With(Ease::OutBack);
        PlayChestAnimation("Chest_Idle");
    });
}

void EventCompleteMenu::PlayChestAnimation(std::string_view state) {
    if (!_chestAnim) return;
    if (_chestAnim->HasState(state)) return _chestAnim->Play(state);
    Log::Warning(this, "Animation stat not found {0} for {1}", state, _chestAnim->Object().Name());
}

// ---------------------------------------------------------------------- Rewards

static constexpr auto tooMany = "Too many rewards for event chest open sequence";

const EventCompleteMenu::Icons* EventCompleteMenu::IconsOfCount() const {
    const Icons* sets[] = {&Rewards1Icons, &Rewards2Icons, &Rewards3Icons};
    // Two rewards give sets[1], the second layout. With 0 or 4 the result is null, which callers
    // must check before they use the count as an index.
    return _rewardCount >= 1 && _rewardCount <= 3 ? sets[_rewardCount - 1] : nullptr;
}

void EventCompleteMenu::LoadRewardInfo(const std::vector<std::shared_ptr<RedeemableItem>>& rewards) {
    _rewardCount = int(rewards.size());
    auto* icons = IconsOfCount();
    // An empty list ends here as well. The count is already stored, so ButtonPressed can still
    // tell no rewards from too many.
    if (!icons) return Log::Warning(this, tooMany);
    const Labels* labelSets[] = {&Rewards1Labels, &Rewards2Labels, &Rewards3Labels};
    auto& labels = *labelSets[_rewardCount - 1];
    for (std::size_t i = 0; i < rewards.size(); i++) {
        // A layout may have fewer icons or labels than there are rewards; what has no place is
        // left out.
        if (i < icons->size() && (*icons)[i]) (*icons)[i]->SetPicture(rewards[i]->GetRewardSprite());
        if (i < labels.size()) CGUtil::SetText(labels[i], rewards[i]->AmountToString());
    }
}

void EventCompleteMenu::OpenChest() {
    constexpr float opening = 1.3f, sinking = 0.5f, height = 0.8f, depth = -0.65f;
    // The chest may not have loaded yet, and a second tap must not play the opening again.
    if (_opened || _rewardCount == 0 || !_chestObject) return;
    _opened = true;
    SoundManager::PlaySFX(SFXNames::CHEST_OPEN_COMMON);
    PlayChestAnimation("Chest_Open");
    SetButton("button_okay");
    // Both tweens wait 1.3 seconds for the opening animation, then shrink the chest to 0.8 and
    // move it to a local height of -0.65 together. They end 1.8 seconds after the tap.
    engine::Scale(_chestObject, height, sinking).Delay(opening).With(Ease::OutQuad);
    engine::MoveLocalY(_chestObject, depth, sinking).Delay(opening).With(Ease::OutQuad);
    CGUtil::SetActive(EventInfoText, false);
    // With more than three rewards the chest still opens, but no icons appear.
    if (auto* icons = IconsOfCount()) {
        for (auto& icon : *icons) CGUtil::SetActive(icon, true);
    } else {
        Log::Warning(this, tooMany);
    }
}

void EventCompleteMenu::SetButton(const char* term) {
    auto text = OkayButton ? OkayButton->Object().FindBelow<Localize>() : nullptr;
    if (text) text->SetTerm(term);
}

void EventCompleteMenu::ButtonPressed() {
    // The same conditions under which OpenChest does nothing. Closing instead keeps the player
    // from being stuck when the chest hasn't come or there are no rewards.
    if (_opened || _rewardCount == 0 || !_chestObject) return DismissPanel();
    OpenChest();
}
void EventCompleteMenu::DismissPanel() {
    SoundManager::PlaySFX(SFXNames::POPUP_CLOSE);
    Object().Find<MenuBase>()->Close();
}
