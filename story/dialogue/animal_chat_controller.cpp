#include "story/animal_chat_controller.h"
#include "animals/animal_base.h"
#include "app/game/game_manager.h"
#include "core/constants/sfx_names.h"
#include "core/events/global_event.h"
#include "core/text/localizer.h"
#include "engine/base/text.h"
#include "engine/platform/device.h"
#include "engine/render/renderer.h"
#include "engine/ui/ui_rect.h"
#include "services/device_manager.h"
#include "services/sound_manager.h"
#include "story/dialogue/animal_chat_bubble.h"
#include "ui/camera_manager.h"
#include "ui/menu_manager.h"
#include "ui/menu_property.h"
#include "ui/text_fixer.h"
#include "ui/world_buttons.h"

static const Register<AnimalChatController> registered("AnimalChatController");

// So far down from the upper edge reach the player's balances.
static constexpr float COUNTERS = 54;

// So far from the other edges reach the buttons around the world.
static constexpr float BUTTONS = 70;

void AnimalChatController::Describe(Fields& fields) {
    ENGINE_FIELDS(CanvasRT, ChatBubbleR, ChatBubbleL, ChatBubbleBesideR, ChatBubbleBesideL, ChatBubbleRO, ChatBubbleLO,
                  ChatBubbleUpLO, ChatBubbleUpRO);
    fields("CharactersPerSecond", _charactersPerSecond);
    fields("PopInDuration", _popInDuration);
    fields("PopOutDuration", _popOutDuration);
    fields("Offset", _offset);
    fields("FontSize", _fontSize);
    fields("LineSpacing", _lineSpacing);
    fields("BottomMargin", _bottomMargin);
    fields("TopMargin", _topMargin);
}

Ref<AnimalChatController> AnimalChatController::Open() {
    auto menu = MenuManager->PushMenu("FTUE_Menu/_UsedTutorials/AnimalChat", true);
    return menu ? menu->Find<AnimalChatController>() : nullptr;
}

// ---------------------------------------------------------------------- Opening

void AnimalChatController::Init(std::string_view key, Ref<SceneObject> target, bool left, bool autoOrient) {
    // Another text may have been shown just now.
    ForgetBubble();
    if (!std::exchange(_isOpen, true)) {
        MenuManager->MenuPushedEvent.Register(this, &AnimalChatController::handleMenuPushed);
        GlobalEvent->CutsceneStarted.Register(this, &AnimalChatController::handleCutscene);
        GlobalEvent->GameStateChanged.Register(this, &AnimalChatController::handleState);
        GlobalEvent->HUDStateChanged.Register(this, &AnimalChatController::handleButtons);
        GlobalEvent->TutorialPlayed.Register(this, &AnimalChatController::handleTutorial);
    }
    _isStory = GameManager->HUDState() == HUDState::NONE;
    _targetObj = target;
    _left = left;
    _autoChangeOrientation = autoOrient;
    // Measured without that of the animal before.
    _surplus = 0;
    _surplus = Surplus();
    FindNeighbours();
    _useEllipsis = key == "dot_dot_dot";
    if (target && autoOrient)
        _chosenBubbleType = spawnNewBubble(TargetOnScreen(), OffsetNow()).shape;
    else if (target)
        _chosenBubbleType = _left ? ChatBubbleL : ChatBubbleR;
    else
        _chosenBubbleType = _left ? ChatBubbleLO : ChatBubbleRO;
    _dialogText = _useEllipsis ? "..." : WithNames(Localizer::Key(key), false);
    _closeTime = std::max(1.f, float(engine::CountCharacters(_dialogText)) / std::max(_charactersPerSecond, 1.f));
    if (!_chosenBubbleType) return;
    MakeBubble();
    Place();
    _chatBubble->PopIn();
    if (AutoClose) Start(&AnimalChatController::close);
    SoundManager::PlaySFX(SFXNames::SPEECH_BUBBLE);
}

void AnimalChatController::MakeBubble() {
    auto& shape = _chosenBubbleType->Object();
    _chatBubble = engine::Copy(&shape, shape.Parent(), shape.Name())->Find<AnimalChatBubble>();
    _chatBubble->Init(_popInDuration, _popOutDuration);
    _chatBubble->InitZoomButton(_targetObj);
    _chatBubble->SetText(_dialogText, {_fontSize, _lineSpacing, _bottomMargin, _topMargin}, _useEllipsis);
    _chatBubble->ChatParent->Object().SetLocalScale(0);
    _chatBubble->Object().SetActive(true);
}

void AnimalChatController::ForgetBubble() {
    StopRoutines();
    if (_chatBubble) engine::Destroy(&_chatBubble->Object());
    _chatBubble = nullptr;
}

// ---------------------------------------------------------------------- Following

Vector2 AnimalChatController::TargetOnScreen() const {
    auto camera = CameraManager->GetCamera();
    if (!camera || !_targetObj) return {0.5f, 0.5f};
    Vector3 point = camera->WorldToViewport(_targetObj->Position());
    bool isBehind = point.z < 0;
    if (isBehind) point = -point;
    // Whose ear or cheek is still to be seen isn't away: his small portrait would lie on his face.
    constexpr float inside = 0.025f, halfAsWideAsHigh = 0.35f;
    float half = CanvasRT ? halfAsWideAsHigh * HeightNow() / std::max(CanvasRT->Size().x, 1.f) : 0;
    if (!isBehind && point.x > -half && point.x < 1 + half) point.x = std::clamp(point.x, inside, 1 - inside);
    // The feet may be below while the head is still to be seen.
    float tall = CanvasRT ? HeightNow() / std::max(CanvasRT->Size().y, 1.f) : 0;
    if (!isBehind && point.y > -tall) point.y = std::max(point.y, 0.f);
    return {std::clamp(point.x, 0.f, 1.f), std::clamp(point.y, -0.03f, 1.03f)};
}

// The closer the camera, the larger the animal.
Vector2 AnimalChatController::OffsetNow() const {
    return (_offset + Vector2{0, _surplus}) * (1.1f - CameraManager->GetCurrentZoomLevel());
}

// An animal is a little taller than the way to the point of a bubble that stands over it.
float AnimalChatController::HeightNow() const {
    constexpr float aboveTheOffset = 38;
    return OffsetNow().y + aboveTheOffset;
}

// The hats of some reach higher than the heads of others.
float AnimalChatController::Surplus() const {
    constexpr float most = 60, emptyEdge = 8;
    auto camera = CameraManager->GetCamera();
    if (!camera || !_targetObj || !CanvasRT) return 0;
    Vector3 up = camera->Object().Rotation() * Vector3(0, 1, 0);
    float feet = camera->WorldToViewport(_targetObj->Position()).y, top = feet;
    for (auto& part : _targetObj->FindAllBelow<engine::Sprite>()) {
        auto bounds = part->WorldBounds();
        float half = Dot(bounds.size, {std::abs(up.x), std::abs(up.y), std::abs(up.z)}) / 2;
        top = std::max(top, camera->WorldToViewport(bounds.center + up * half).y);
    }
    float above = (top - feet) * CanvasRT->Size().y - emptyEdge - HeightNow();
    return std::clamp(above / (1.1f - CameraManager->GetCurrentZoomLevel()), 0.f, most);
}

// They are looked for once: nobody who walks by makes the bubble jump.
void AnimalChatController::FindNeighbours() {
    _hasLeftNeighbour = _hasRightNeighbour = false;
    auto camera = CameraManager->GetCamera();
    if (!camera || !_targetObj || !CanvasRT) return;
    // In heights of an animal.
    constexpr float aside = 0.95f, inFront = 0.25f;
    Vector2 size = CanvasRT->Size() / HeightNow();
    Vector3 place = camera->WorldToViewport(_targetObj->Position());
    for (auto& animal : engine::FindComponents<AnimalBase>()) {
        if (!animal->Data() || &animal->Object() == _targetObj) continue;
        Vector3 way = camera->WorldToViewport(animal->Object().Position()) - place;
        if (std::abs(way.x) * size.x < aside && std::abs(way.y) * size.y < inFront)
            (way.x < 0 ? _hasLeftNeighbour : _hasRightNeighbour) = true;
    }
}

void AnimalChatController::OnLateUpdate() { Place(); }

void AnimalChatController::Place() {
    if (!_chatBubble || !CanvasRT || !_chatBubble->ChatParent) return;
    Vector2 size = CanvasRT->Size();
    if (!_targetObj) return _chatBubble->ChatParent->SetPosition(Vector2{_left ? 0 : size.x, size.y / 2} + _offset);
    Spot spot{TargetOnScreen(), OffsetNow(), _chosenBubbleType};
    if (_autoChangeOrientation) spot = spawnNewBubble(spot.point, spot.offset);
    // One that was tapped away doesn't come back elsewhere.
    if (spot.shape && spot.shape != _chosenBubbleType && !_chatBubble->IsClosed())
        Start(&AnimalChatController::changeBubbleType, spot.shape);
    _chatBubble->IsOffScreen = spot.isOffscreen;
    Vector2 place = Vector2{spot.point.x * size.x, spot.point.y * size.y} + spot.offset;
    // Close to the land, animals are so large that it would lie over the counters. A story hides these.
    constexpr float besideTip = 28, besideFace = 10, edge = 10;
    place.y = std::min(place.y, size.y - (_isStory ? edge : COUNTERS) - _chatBubble->Top());
    bool hasFace = spot.shape == ChatBubbleLO || spot.shape == ChatBubbleRO;
    if (!hasFace) place.x = std::clamp(place.x, besideTip, std::max(besideTip, size.x - besideTip));
    // Whoever is out of sight or behind the buttons at the edges speaks from beside these. A story hides them.
    if (!_isStory && (spot.isOffscreen || spot.isBehindButtons)) {
        Vector2 free = BetweenButtons();
        float margin = spot.isBehindButtons ? 0 : hasFace ? besideFace : besideTip;
        place.x = std::max(std::min(place.x, free.y - margin), free.x + margin);
    }
    if (HasButtons()) place.y = std::max(place.y, BUTTONS - _chatBubble->Bottom());
    _chatBubble->ChatParent->SetPosition(place);
}

bool AnimalChatController::HasButtons() const { return !_isStory && WorldButtons::instance(); }

// From the left to the right, without the notch.
Vector2 AnimalChatController::BetweenButtons() const {
    engine::Rect safe = engine::Device->SafeArea();
    float unit = CanvasRT->Size().x / float(std::max(engine::Device->ScreenWidth, 1));
    return {safe.x * unit + BUTTONS, (safe.x + safe.width) * unit - BUTTONS};
}

AnimalChatController::Spot AnimalChatController::spawnNewBubble(Vector2 p, Vector2 offset) const {
    constexpr float left = 0.02f, right = 0.98f, highest = 0.9f;
    // Over the buttons below, which a story hides.
    float lowest = _isStory ? 0.2f : 0.3f;
    // Nobody in sight may seem to say what somebody above the counters or below the screen does.
    bool isHidden = (p.y >= 1 || p.y < 0) && !_isStory;
    if (p.x <= left || (isHidden && p.x < 0.5f))
        return {{left, std::clamp(p.y, lowest, 0.7f)}, offset, ChatBubbleLO, true};
    if (p.x >= right || isHidden) return {{right, std::clamp(p.y, lowest, 0.6f)}, offset, ChatBubbleRO, true};
    if (HasButtons() && CanvasRT) {
        // So far does the paper reach to the other side of its tip.
        constexpr float behindTip = 22;
        float x = p.x * CanvasRT->Size().x;
        Vector2 free = BetweenButtons(), cheek = Vector2{0.42f, 0.62f} * HeightNow();
        if (x - behindTip < free.x) return {p, cheek, ChatBubbleBesideL, false, true};
        if (x + behindTip > free.y) return {p, {-cheek.x, cheek.y}, ChatBubbleBesideR, false, true};
    }
    bool isLeftCorner = p.x < 0.35f && p.y > 0.67f, isRightCorner = p.x > 0.76f && p.y > 0.67f;
    if (!isLeftCorner && !isRightCorner && p.y < 0.75f) {
        constexpr float bubble = 74;
        float height = HeightNow(), screen = CanvasRT ? CanvasRT->Size().y : 0;
        if (p.y * screen + height + bubble <= screen - COUNTERS)
            return {p, offset, p.x <= 0.7f ? ChatBubbleL : ChatBubbleR, false};
        bool isAtItsRight = p.x <= 0.6f;
        Vector2 cheek = Vector2{isAtItsRight ? 0.42f : -0.42f, 0.62f} * height;
        if (isAtItsRight ? !_hasRightNeighbour : !_hasLeftNeighbour)
            return {p, cheek, isAtItsRight ? ChatBubbleBesideL : ChatBubbleBesideR, false};
    }
    bool isAbove = p.y >= 1;
    if (isLeftCorner || isRightCorner) p.y = std::min(p.y, highest);
    return {p, {offset.x, offset.y * -0.5f}, p.x <= 0.7f ? ChatBubbleUpLO : ChatBubbleUpRO, isAbove};
}

static Routine LeaveAfterThisFrame(AnimalChatBubble* bubble) {
    co_await engine::EndOfFrame();
    engine::Destroy(&bubble->Object());
}

// The one before shows until the next one does.
Routine AnimalChatController::changeBubbleType(Ref<AnimalChatBubble> shape) {
    _chosenBubbleType = shape;
    engine::Start(_chatBubble, &LeaveAfterThisFrame, _chatBubble.Get());
    MakeBubble();
    auto bubble = _chatBubble;
    co_await engine::EndOfFrame();
    if (!bubble) co_return;
    bubble->ChatParent->Object().SetLocalScale(1);
    bubble->ShowNoAnim();
}

// ---------------------------------------------------------------------- Closing

Routine AnimalChatController::close() {
    co_await engine::Seconds(_closeTime);
    if (_chatBubble) _chatBubble->Close();
    co_await engine::Seconds(_popOutDuration);
    destroy();
}

void AnimalChatController::Close() {
    StopRoutines();
    destroy();
}

void AnimalChatController::handleMenuPushed(const std::string& name) {
    auto menu = MenuManager->GetMenu(name);
    auto settings = menu ? menu->Find<OzmMenuProperty>() : nullptr;
    if (settings && !settings->Passive) Close();
}

// The panel with letters and friends is no menu of its own, and the bubble would lie over it.
void AnimalChatController::handleState() {
    if (GameManager->State() == GameState::SOCIALPANEL) Close();
}

// A story begins. What somebody has muttered before is no part of it.
void AnimalChatController::handleButtons() {
    if (!_isStory && GameManager->HUDState() == HUDState::NONE) Close();
}

// Bubbles lie in front of a lesson's dark.
void AnimalChatController::handleTutorial(const std::string&) {
    if (!_isStory) Close();
}

void AnimalChatController::destroy() {
    OnDestroyed();
    // Who hears of it may open the next one.
    MenuManager->PopMenu(&Object(), 0.1f);
    CloseEvent.Invoke();
}

void AnimalChatController::OnDestroyed() {
    if (!std::exchange(_isOpen, false)) return;
    MenuManager->MenuPushedEvent.UnRegister(this, &AnimalChatController::handleMenuPushed);
    GlobalEvent->CutsceneStarted.UnRegister(this, &AnimalChatController::handleCutscene);
    GlobalEvent->GameStateChanged.UnRegister(this, &AnimalChatController::handleState);
    GlobalEvent->HUDStateChanged.UnRegister(this, &AnimalChatController::handleButtons);
    GlobalEvent->TutorialPlayed.UnRegister(this, &AnimalChatController::handleTutorial);
}
