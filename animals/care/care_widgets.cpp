/*
 * Gives the small parts of a visit their behaviour: outfit buttons, labels about the animal, food
 * that can be dragged, the thought bubble and hints that go at a touch. The outfit buttons don't
 * know each other and agree through AnimalOutfitSelectedEvent, which each of them both raises and
 * hears. The thought bubble needs Init before an icon is set, as WishForBath does it. The hints
 * and the diagnostic text have no events and look at the present state in every update.
 */
#include "animals/care/care_widgets.h"
#include "animals/care/animal_interact_controller.h"
#include "app/config/animals/animal_config.h"
#include "app/config/animals/outfit_config.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "engine/render/renderer.h"
#include "engine/render/text/label.h"
#include "engine/ui/control.h"
#include "engine/ui/image.h"
#include "ui/button_animation.h"
#include "ui/text_fixer.h"

using AnimalInteractManager::Now;

static const Register<AnimalOutfitSelectButton> outfitButton("AnimalOutfitSelectButton");
static const Register<AnimalDetailPanel> detailPanel("AnimalDetailPanel");
static const Register<AnimalInteractDetailAbility> detailAbility("AnimalInteractDetailAbility");
static const Register<DraggedFood> draggedFood("DraggedFood");
static const Register<AnimalThoughtBubble> thoughtBubble("AnimalThoughtBubble");
static const Register<UntilTouched> untilTouched("UntilTouched");
static const Register<WishForBath> wishForBath("WishForBath");
static const Register<InteractionStateDiagnostic> diagnostic("InteractionStateDiagnostic");

// ---------------------------------------------------------------------- Clothes

void AnimalOutfitSelectButton::Describe(Fields& fields) {
    ENGINE_FIELDS(OutfitIcon, SelectedIcon);
    fields("OnPressed", &AnimalOutfitSelectButton::OnPressed);
}
void AnimalOutfitSelectButton::OnStart() {
    Now->AnimalOutfitSelectedEvent.Register(this, &AnimalOutfitSelectButton::OnOutfitSelected);
}
void AnimalOutfitSelectButton::OnDestroyed() {
    // Undoes the registration from OnStart, or the event would go on calling a button that no
    // longer exists.
    Now->AnimalOutfitSelectedEvent.UnRegister(this, &AnimalOutfitSelectButton::OnOutfitSelected);
}
void AnimalOutfitSelectButton::UpdateIcon(std::shared_ptr<engine::Picture> picture) {
    if (OutfitIcon) OutfitIcon->SetPicture(std::move(picture));
}
void AnimalOutfitSelectButton::Select(bool select) { CGUtil::SetActive(SelectedIcon, select); }
void AnimalOutfitSelectButton::OnPressed() {
    // The choice is confirmed, and they shrink away. The visit ends when the animal has shown itself in it.
    if (engine::Schedule->IsBusy(Object().Parent())) return;
    // The event comes back to this button too, but its handler leaves the mark alone when the
    // outfit is its own. The others take theirs off.
    if (Outfit) Now->AnimalOutfitSelectedEvent.Invoke(Outfit);
    Select(true);
}
void AnimalOutfitSelectButton::OnOutfitSelected(const OutfitData* chosen) {
    // Compares IDs and not pointers, so two records of the same outfit count as one. A choice of
    // null leaves the marks as they are.
    if (Outfit && chosen && Outfit->ID != chosen->ID) Select(false);
}

// ---------------------------------------------------------------------- Who it is

void AnimalDetailPanel::UpdateAnimalDetail() {
    // Without an animal or a label the old title stays.
    if (Now->MainAnimalData && AnimalTitle)
        FixedText(AnimalTitle, Localizer::Key(Now->MainAnimalData->NameLocalizerKey));
}

void AnimalInteractDetailAbility::Describe(Fields& fields) {
    ENGINE_FIELDS(Ability, AbilityTitle, AbilityDesc, AbilityLockLabel, AbilityIcon);
}
void AnimalInteractDetailAbility::Init(const AnimalData* animal) {
    // An animal without passives fills no slot, not even the one for Roarburst, which needs no
    // entry of its own.
    if (!animal || animal->Passives.empty()) return;
    auto show = [this](const std::string& title, const std::string& text, const std::string& level) {
        CGUtil::SetText(AbilityTitle, title);
        CGUtil::SetText(AbilityDesc, text);
        CGUtil::SetText(AbilityLockLabel, "Unlocks at level " + level);
    };
    // Must come before the index is used: the slots count from zero, so this one would be index 2
    // and could fetch a passive instead.
    if (Ability == AbilitySlot::Roarburst) return show("Roarburst Ability", "Some crazy stuff happens.", "30");
    auto index = std::size_t(Ability);
    // An animal with one passive leaves the second slot's labels untouched.
    if (index >= animal->Passives.size()) return;
    auto& ability = animal->Passives[index];
    show(Localizer::Key(ability.NameLocalizerKey), Localizer::Key(ability.DescriptionLocalizerKey),
         std::to_string(ability.unlockLevel));
}

// ---------------------------------------------------------------------- What it eats

void DraggedFood::OnDragBegin(const engine::PointerEvent& event) {
    // Starting to drag is passed on as a click to the button on the same object, so both gestures
    // take the same path. Without a button the drag does nothing.
    if (auto button = Object().Find<engine::Button>()) button->OnPointerClick(event);
}

// ---------------------------------------------------------------------- What it wishes for

void AnimalThoughtBubble::Describe(Fields& fields) {
    ENGINE_FIELDS(ThoughtIcon, ThoughtBubbleMain, ThoughtBubbleSmall1, ThoughtBubbleSmall2, BrushSprite, FoodSprite,
                  PlayLevelSprite);
}
// Looks up the renderer once. Until this has run, Show has nothing to draw on, and setting an icon
// has no effect.
void AnimalThoughtBubble::Init() { _thoughtRenderer = ThoughtIcon ? ThoughtIcon->Find<engine::Sprite>() : nullptr; }

void AnimalThoughtBubble::Show(const std::shared_ptr<engine::Picture>& picture, float size) {
    // A missing picture keeps the former icon and its size, since both are changed only after this
    // check.
    if (!picture || !_thoughtRenderer) return;
    ThoughtIcon->SetLocalScale({size, size, 1});
    _thoughtRenderer->SetImage(picture);
}
// The pictures need different scales: cravings and food get 0.15, the brush and the play level
// three times as much.
void AnimalThoughtBubble::SetCravingIcon(std::shared_ptr<engine::Picture> picture) { Show(picture, 0.15f); }
void AnimalThoughtBubble::SetBrushIcon() { Show(BrushSprite, 0.45f); }
void AnimalThoughtBubble::SetFoodIcon() { Show(FoodSprite, 0.15f); }
void AnimalThoughtBubble::SetPlayLevelIcon() { Show(PlayLevelSprite, 0.45f); }

void AnimalThoughtBubble::Activate() {
    for (auto& part : {ThoughtBubbleMain, ThoughtBubbleSmall1, ThoughtBubbleSmall2}) CGUtil::SetActive(part, true);
}
void AnimalThoughtBubble::PlayOutro() {
    // Parts that are missing or have no ButtonAnimation are passed over, so the others still play.
    for (auto& part : {ThoughtBubbleMain, ThoughtBubbleSmall1, ThoughtBubbleSmall2})
        if (auto animation = part ? part->Find<ButtonAnimation>() : nullptr) animation->PlayOutroAnimation();
}

void UntilTouched::OnUpdate() {
    if (AnimalInteractUtil::IsTapped()) Object().SetActive(false);
}

void WishForBath::OnStart() {
    if (!Bubble) return;
    // The order matters: the icon is refused before Init has found the renderer.
    Bubble->Init();
    Bubble->SetBrushIcon();
    Bubble->Activate();
}
void WishForBath::OnUpdate() {
    if (!AnimalInteractUtil::IsTapped()) return;
    if (Bubble) Bubble->PlayOutro();
    // Switches off only this component, so the outro can play on while later taps don't start it
    // again.
    SetEnabled(false);
}

void InteractionStateDiagnostic::OnUpdate() {
    auto controller = AnimalInteractController::instance();
    if (!Text) return;
    // The label shows only while a visit's controller exists. If the controller has no state at
    // the moment, the last name stays.
    Text->SetEnabled(bool(controller));
    auto state = controller ? controller->InteractionState() : nullptr;
    if (state) Text->SetText("Current State: " + state->Name());
}
