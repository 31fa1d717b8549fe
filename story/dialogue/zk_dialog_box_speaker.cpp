/*
 * Runs one portrait of the dialog box: its slide in and out, its face, its name tag and the figure
 * of the same animal in the world. InitWithAnimalData parks it off screen. The box then calls
 * Emphasize on whoever speaks, DeEmphasize on the others and React on a listener. _isOffscreen and
 * _emphasized record where the portrait is heading, so a repeated call does not start the same
 * move again. A guest figure that a story left in the world is faded out for the talk and brought
 * back by OnDestroyed.
 */
#include "story/dialogue/zk_dialog_box_speaker.h"
#include "animals/animal_base.h"
#include "app/config/animals/animal_config.h"
#include "app/game/game_manager.h"
#include "core/log/log.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "engine/render/text/label.h"
#include "engine/render/tweens.h"
#include "engine/ui/tweens.h"
#include "story/cutscene_manager.h"
#include "story/dialogue/zk_dialog_box.h"
#include "ui/text_fixer.h"
#include "world/world_animal_animations.h"
#include "world/world_manager.h"

static const Register<ZkDialogBoxSpeaker> registered("ZkDialogBoxSpeaker");

void ZkDialogBoxSpeaker::Describe(Fields& fields) {
    ENGINE_FIELDS(Icon, Icon2, Name, NameTagCanvasGroup, BubbleTail, ScaleUpAmount);
}

std::string ZkDialogBoxSpeaker::GetAnimal() const { return _animalData ? _animalData->Name : ""; }

void ZkDialogBoxSpeaker::InitWithAnimalData(const AnimalData& data, bool leftAligned) {
    constexpr float aside = 380;
    _animalData = &data;
    _leftAligned = leftAligned;
    _rect = Object().Find<engine::UIRect>();
    // The portrait must be at its place in the layout here, since this position becomes the target
    // of AnimateIn. From x = 100, one at the left is parked at -280 and one at the right at 480.
    _anchorPosition = _rect->Position();
    _offscreenOffset = leftAligned ? -aside : aside;
    _rect->SetPosition(_anchorPosition + Vector2{_offscreenOffset, 0});
    _isOffscreen = true;
    FadeGuest(0);
    _oldSiblingIndex = Object().SiblingIndex();
    ScaleTo(1, 0);
    HideName();
    CGUtil::SetActive(BubbleTail, false);
    FixedText(Name, WithNames(Localizer::Key(data.NameLocalizerKey), false));
    loadIcons();
}

void ZkDialogBoxSpeaker::HideIfInActive() {
    if (Active()) return;
    Object().SetActive(false);
    HideName();
    CGUtil::SetActive(BubbleTail, false);
}

void ZkDialogBoxSpeaker::FadeName(float alpha, float seconds) {
    if (!NameTagCanvasGroup) return;
    // Needed for the immediate case too, or a fade still running would overwrite the alpha set
    // below.
    engine::CancelTweens(NameTagCanvasGroup);
    if (seconds <= 0)
        NameTagCanvasGroup->Alpha = alpha;
    else
        engine::Fade(NameTagCanvasGroup, alpha, seconds);
}

// ---------------------------------------------------------------------- Faces

void ZkDialogBoxSpeaker::loadIcons() {
    constexpr float headroom = 2.62f;
    _face = Object().Add<DressedFace>();
    _face->Headroom = headroom;
    // Registered before the first Show and Dress, so the tag gets its colour even if the faces are
    // there at once.
    _face->FacesLoadedEvent.Register(this, [this] {
        auto tag = NameTagCanvasGroup ? NameTagCanvasGroup->Object().Find<engine::Image>() : nullptr;
        if (_face->Faces() && tag) tag->SetTint(_face->Faces()->TagColor);
    });
    for (auto& icon : {Icon, Icon2}) _face->Show(icon, _currentState);
    PutOnClothes();
}

// Starts from the animal's usual accessory, but a figure of the same animal in the current
// cutscene overrides it, even a hidden one. If several match, the last one found wins. Emphasize
// calls this for every line, so a change of clothes during the talk reaches the portrait.
void ZkDialogBoxSpeaker::PutOnClothes() {
    auto accessory = AnimalBase::AccessoryOf(_animalData);
    if (auto cutscene = CutsceneManager::instance())
        for (auto& figure : cutscene->Object().FindAllBelow<AnimalBase>(Self::Include, Hidden::Include))
            if (figure->Data() == _animalData) accessory = figure->Accessory();
    _face->Dress(*_animalData, accessory);
}

// Answers whether the mood is a new one.
bool ZkDialogBoxSpeaker::setEmotionState(DialogueAnimType mood) {
    // exchange gives back the old mood, so a repeated mood starts neither a world animation nor a
    // change of icon.
    if (std::exchange(_currentState, mood) == mood) return false;
    playWorldAnimation();
    return true;
}

static Ref<engine::CanvasGroup> GroupOf(const Ref<engine::Image>& image) {
    return image ? image->Object().Find<engine::CanvasGroup>() : nullptr;
}

// Cross-fades between two images that swap roles on each call. With _iconSwitch false, Icon is in
// view and Icon2 takes over; the next call goes the other way. Both need a CanvasGroup, otherwise
// the old face stays.
void ZkDialogBoxSpeaker::switchIcon(float delay) {
    auto front = _iconSwitch ? Icon2 : Icon, pending = _iconSwitch ? Icon : Icon2;
    if (!GroupOf(front) || !GroupOf(pending)) return;
    // A cross-fade may still be under way. It is stopped and the front image made opaque again, so
    // the new one starts from a whole face.
    for (auto& image : {front, pending}) engine::CancelTweens(GroupOf(image));
    _iconSwitch = !_iconSwitch;
    GroupOf(front)->Alpha = 1;
    if (delay <= 0) return SwapIcons(front, pending);
    engine::After(GroupOf(front), delay, [this, front, pending] { SwapIcons(front, pending); });
}
void ZkDialogBoxSpeaker::SwapIcons(const Ref<engine::Image>& front, const Ref<engine::Image>& pending) {
    // The new face goes beneath the old one at full alpha and is uncovered as the front fades, so
    // the background does not shine through halfway.
    pending->Object().SetSiblingIndex(0);
    // The mood is read when the delay is over, so the latest one is shown even if it changed in
    // the meantime.
    _face->Show(pending, _currentState);
    GroupOf(pending)->Alpha = 1;
    engine::Fade(GroupOf(front), 0, FADE_STATE_TIME);
}

// Sets the grey value "from" at once and moves to "to" over the given time; with 0 seconds "to" is
// not used. Alpha stays 1, as the cross-fade works through the CanvasGroups.
void ZkDialogBoxSpeaker::Tint(float from, float to, float seconds) {
    if (!Icon || !Icon2) return;
    for (auto& image : {Icon, Icon2}) {
        engine::CancelTweens(image);
        image->SetTint({from, from, from, 1});
        if (seconds > 0) engine::Recolor(image, {to, to, to, 1}, seconds);
    }
}

// ---------------------------------------------------------------------- Moves

void ZkDialogBoxSpeaker::ScaleTo(float size, float seconds) {
    // A negative x mirrors portraits at the right, so a size of 1.2 becomes (-1.2, 1.2, 1) there.
    // _leftAligned must therefore be set before the first call.
    Vector3 scale(_leftAligned ? size : -size, size, 1);
    _scaling.Cancel();
    if (seconds <= 0) return Object().SetLocalScale(scale);
    _scaling = engine::Scale(&Object(), scale, seconds);
}

void ZkDialogBoxSpeaker::AnimateIn(float delay) {
    // The flag changes when the move starts, not when it ends. AnimateOut can thus turn a portrait
    // round halfway, and the cancelled tween does not pull against the new one.
    if (!std::exchange(_isOffscreen, false)) return;
    engine::CancelTweens(_rect);
    engine::MoveAnchored(_rect, _anchorPosition, ANIMATE_IN_TIME).Delay(delay).With(Ease::OutCubic);
}
void ZkDialogBoxSpeaker::AnimateOut() {
    if (std::exchange(_isOffscreen, true)) return;
    engine::CancelTweens(_rect);
    engine::MoveAnchored(_rect, _anchorPosition + Vector2{_offscreenOffset, 0}, ANIMATE_OUT_TIME).With(Ease::InCubic);
}

void ZkDialogBoxSpeaker::Emphasize(const ZkDialogText& line) {
    constexpr float tailSeconds = 0.2f;
    PutOnClothes();
    if (setEmotionState(line.Localization.SpeakerState)) switchIcon(0);
    if (BubbleTail) {
        BubbleTail->Object().SetActive(true);
        BubbleTail->SetTint({1, 1, 1, 0});
        engine::Fade(BubbleTail, 1, tailSeconds);
    }
    AnimateIn(0);
    // Whoever speaks twice in a row keeps its place, tint and size. The name alone is set again,
    // as EndEntry may have hidden it between the lines.
    if (std::exchange(_emphasized, true)) return FadeName(1, 0);
    Object().SetSiblingIndex(std::numeric_limits<int>::max());
    Tint(LISTENER, 1, ANIMATE_IN_TIME);
    FadeName(1, ANIMATE_IN_TIME);
    ScaleTo(ScaleUpAmount, ANIMATE_IN_TIME);
}

void ZkDialogBoxSpeaker::DeEmphasize(bool animateOut) {
    // Comes before the check of _emphasized, because a portrait that came in only to listen was
    // never emphasized and must still leave when its side is needed.
    if (animateOut) AnimateOut();
    if (!std::exchange(_emphasized, false)) return;
    Object().SetSiblingIndex(_oldSiblingIndex);
    Tint(1, LISTENER, ANIMATE_OUT_TIME);
    FadeName(0, ANIMATE_OUT_TIME);
    CGUtil::SetActive(BubbleTail, false);
    ScaleTo(1, ANIMATE_OUT_TIME);
}

void ZkDialogBoxSpeaker::React(DialogueAnimType mood) {
    if (_isOffscreen) {
        // Takes the listener's tint while still out of sight, so no change of colour is seen on
        // the way in.
        Tint(LISTENER, LISTENER, 0);
        AnimateIn(INTRO_DELAY);
    }
    if (setEmotionState(mood)) switchIcon(REACT_DELAY);
}

// ---------------------------------------------------------------------- The animal in the world

void ZkDialogBoxSpeaker::playWorldAnimation() {
    auto world = GameManager->CurrentWorld;
    // During a cutscene a new mood changes only the portrait, and the world figure is left alone.
    if (CutsceneManager::IsActive() || !world) return;
    if (!_animalData) return Log::Warning(this, "Cannot find animal for ZkDialogBoxSpeaker");
    // Animals that only talk have no figure there.
    if (!_worldAnimal && world->Animals.GetMapAnimal(_animalData->Name))
        _worldAnimal = world->Animals.GetWorldAnimal(_animalData->Name);
    if (_worldAnimal) _worldAnimal->PlayAnimForState(_currentState);
}

// A story has left it there. The animals of the world are the box's affair.
void ZkDialogBoxSpeaker::FadeGuest(float alpha) {
    auto world = GameManager->CurrentWorld;
    if (!world || !_animalData || world->Animals.GetMapAnimal(_animalData->Name)) return;
    if (auto guest = world->WorldObjects.Get(_animalData->Name)) engine::Fade(guest, alpha, ANIMATE_OUT_TIME);
}

void ZkDialogBoxSpeaker::OnDestroyed() {
    // The next talk may have begun already, and nobody is seen twice.
    auto next = ZkDialogBox::Find();
    // A portrait without an animal compares as an empty name, but it has no guest either:
    // FadeGuest returns early without data.
    auto isSame = [&](auto& speaker) { return speaker->GetAnimal() == GetAnimal(); };
    if (!next || std::ranges::none_of(next->Speakers, isSame)) FadeGuest(1);
}
