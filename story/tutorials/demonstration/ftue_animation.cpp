/*
 * Runs a list of timed clips on one piece, and offers the fades, blinks and fills that clips can
 * call for. OnStart records how the piece was made; PlayClips then hands the piece to one clip
 * after another and tells the listeners on and below it. ResetToInitState goes back to the record
 * and to the first clip, so it needs OnStart to have run before it.
 */
#include "story/tutorials/demonstration/ftue_animation.h"
#include "core/log/log.h"
#include "engine/base/text.h"
#include "engine/ui/tweens.h"
#include "story/tutorials/ftue_anim_board.h"

static const Register<FTUEAnimation> registered("FTUEAnimation");

void FTUEAnimation::Describe(Fields& fields) { ENGINE_FIELDS(HideOnStart, AnimCollection, MoveTime); }

void FTUEAnimation::OnStart() {
    auto& object = Object();
    _start.position = object.LocalPosition();
    _start.rotation = object.LocalRotation();
    _start.scale = object.LocalScale();
    for (auto& child : object.Children()) _start.children.emplace_back(child, child->Active());
    _myImg = object.Find<engine::Image>();
    // A sprite is looked for just when there is no image, so at most one of the two is set.
    if (!_myImg) _mySprite = object.Find<engine::Sprite>();
    if (_myImg) _start.fill = _myImg->FillAmount;
    if (_myImg) _myColor = GetColor(_myImg->GetPicture());
    if (_mySprite) _myColor = GetColor(_mySprite->Image());
    if (auto drawn = Drawn()) _start.color = drawn->Tint();
}

Ref<engine::Renderer> FTUEAnimation::Drawn() const {
    if (_myImg) return _myImg;
    return _mySprite;
}

// Compares lower-case names and takes the first colour of the list that occurs anywhere in the
// name: a picture called "Red_Blue" counts as BLUE, because BLUE is tried first. Without a picture
// the result is NONE.
BlockColors FTUEAnimation::GetColor(const std::shared_ptr<engine::Picture>& picture) {
    std::string name = picture ? engine::ToLower(picture->Name()) : "";
    for (auto color : {BlockColors::BLUE, BlockColors::RED, BlockColors::YELLOW, BlockColors::GREEN,
                       BlockColors::ORANGE, BlockColors::PURPLE})
        if (name.find(engine::ToLower(engine::NameOf(color))) != name.npos) return color;
    return BlockColors::NONE;
}

Ref<SceneObject> FTUEAnimation::Board() const {
    auto board = Object().FindAbove<FTUEAnimBoard>();
    return board ? Ref<SceneObject>(&board->Object()) : nullptr;
}

// ---------------------------------------------------------------------- Its clips

// The waits count from the beginning, so that pieces with many clips keep pace with those that have few.
engine::Routine FTUEAnimation::PlayClips() {
    // Hidden ones are included, since a clip may be what brings them into view. The list is made
    // once per run, hence the check below for a listener that has gone since.
    auto listeners = Object().FindAllBelow<IFTUEAnimListener>(Self::Include, Hidden::Include);
    if (AnimCollection.empty()) Log::Warning(this, "Active piece has no animation clips attached");
    double next = engine::Time->GameTime();
    // The index is a member and stays at the end after a run. Without ResetToInitState a second
    // run plays no clip and reports at once that it has finished.
    for (; _currentAnim < AnimCollection.size(); _currentAnim++) {
        auto& clip = AnimCollection[_currentAnim];
        clip.ActivateClip(&Object());
        for (auto& listener : listeners)
            if (listener) listener->OnClipStarted(clip);
        next += double(clip.Duration);
        // Waits for what is left until the planned time. With two clips of 0.5 seconds, if the
        // first wait ends at 0.52, the second lasts 0.48 and the run still ends at 1.
        co_await engine::Seconds(float(next - engine::Time->GameTime()));
    }
    AnimationFinishedEvent.Invoke();
}

void FTUEAnimation::ResetToInitState() {
    _currentAnim = 0;
    Object().SetLocalPosition(_start.position);
    Object().SetLocalRotation(_start.rotation);
    Object().SetLocalScale(_start.scale);
    // The list is emptied as it is walked through, so the next round starts with none and nothing
    // is destroyed twice.
    for (auto& object : std::exchange(_placed, {})) engine::Destroy(object);
    for (auto& [child, active] : _start.children)
        if (child) child->SetActive(active);
    if (_myImg) _myImg->FillAmount = _start.fill;
    if (HideOnStart) Hide();
}

Ref<SceneObject> FTUEAnimation::Place(const std::shared_ptr<Template>& from, const Ref<SceneObject>& parent) {
    auto made = from ? engine::Instantiate(from, parent) : nullptr;
    if (!made) return {};
    made->SetPosition(Object().Position());
    _placed.push_back(made);
    return made;
}

void FTUEAnimation::ShowChildren(bool active) {
    for (auto& child : Object().Children()) child->SetActive(active);
}

// ---------------------------------------------------------------------- How it looks

void FTUEAnimation::Hide() {
    if (auto drawn = Drawn()) drawn->SetTint(_start.color.WithAlpha(0));
}

void FTUEAnimation::Fade(float alpha, float duration, Ease ease) {
    if (_myImg)
        engine::Fade(Ref<engine::Renderer>(_myImg), alpha, duration);
    else
        engine::Fade(Ref<SceneObject>(&Object()), alpha, duration).With(ease);
}

// Counts up from 0, whatever the fill was before. A piece without an image is left alone.
void FTUEAnimation::FillAmount(float fill, float duration, Ease ease) {
    if (!_myImg) return;
    auto show = [image = _myImg](float amount) { image->FillAmount = amount; };
    engine::Schedule->Value(&Object(), 0.f, fill, duration, show).With(ease);
}

// The duration is that of a single blink. Three blinks of 0.5 seconds after a delay of 0.2 start
// at 0.2, 0.7 and 1.2, one beginning as the last ends.
void FTUEAnimation::BlinkAnimation(float duration, int blinks, float delay) {
    for (int i = 0; i < blinks; i++)
        engine::After(&Object(), delay + duration * float(i), [this, duration] { BlinkOnce(duration); });
}

void FTUEAnimation::BlinkOnce(float duration) {
    if (!Drawn()) return Log::Error(this, "Sprite does not have material attached for blink animation");
    auto show = [this](float brightness) { SetBrightness(brightness); };
    engine::Schedule->Value(&Object(), MIN_BRIGHTNESS, MAX_BRIGHTNESS, duration / 2, show);
    // The way back waits for the first half, so that the two tweens don't set the brightness at
    // the same time.
    engine::Schedule->Value(&Object(), MAX_BRIGHTNESS, MIN_BRIGHTNESS, duration / 2, show).Delay(duration / 2);
}

// The material of pieces counts from their own brightness.
void FTUEAnimation::SetBrightness(float brightness) {
    // The material gets the difference: 0 for a brightness of 1, and 1 at the height of a blink.
    if (auto drawn = Drawn()) drawn->SetValue("Brightness", brightness - MIN_BRIGHTNESS);
}

void FTUEAnimation::BreakMe(float delay) {
    constexpr float seconds = 0.1f;
    engine::Fade(Ref<SceneObject>(&Object()), 0, seconds).Delay(delay);
}
