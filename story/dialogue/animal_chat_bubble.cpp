/*
 * Fits a bubble's paper to its text, pops it in and out and answers taps. The controller calls
 * Init, InitZoomButton and SetText before PopIn, since the later sizing reads what SetText stored.
 * It then moves ChatParent by means of Top and Bottom, and sets IsOffScreen, which decides what a
 * tap does.
 */
#include "story/dialogue/animal_chat_bubble.h"
#include "animals/animal_base.h"
#include "animals/dressed_face.h"
#include "app/game/game_manager.h"
#include "core/util/objects.h"
#include "engine/render/text/label.h"
#include "engine/ui/control.h"
#include "engine/ui/image.h"
#include "engine/ui/tweens.h"
#include "ui/text_fixer.h"
#include "world/steps/camera_steps.h"

static const Register<AnimalChatBubble> registered("AnimalChatBubble");

void AnimalChatBubble::Describe(Fields& fields) {
    ENGINE_FIELDS(ChatParent, ChatText, Backer, EllipsisObj, ZoomButton, Speaker, SpeakerDisc);
}

void AnimalChatBubble::Init(float popInDuration, float popOutDuration) {
    _popInDuration = popInDuration;
    _popOutDuration = popOutDuration;
}

void AnimalChatBubble::InitZoomButton(Ref<SceneObject> target) {
    _zoomTarget = target;
    // Registered before the checks for a face, so bubbles without one can be tapped too.
    if (ZoomButton) ZoomButton->Clicked.Register(this, &AnimalChatBubble::zoomToTarget);
    auto animal = Speaker && target ? target->Find<AnimalBase>() : nullptr;
    if (!animal || !animal->Data()) return;
    auto face = Object().Find<DressedFace>();
    if (!face) face = Object().Add<DressedFace>();
    face->Show(Speaker, DialogueAnimType::DEFAULT);
    face->Dress(*animal->Data(), animal->Accessory());
    CGUtil::SetActive(SpeakerDisc, true);
}

void AnimalChatBubble::SetText(const std::string& text, const Look& look, bool useEllipsis) {
    if (!ChatText) return;
    // Without an ellipsis object the text is shown after all.
    _useEllipsis = useEllipsis && EllipsisObj;
    CGUtil::SetActive(EllipsisObj, _useEllipsis);
    ChatText->Object().SetActive(!_useEllipsis);
    if (_useEllipsis) return;
    ChatText->SetSize(float(look.fontSize));
    ChatText->Style().lineSpacing = look.lineSpacing;
    FixedText(ChatText, text);
    auto& name = Object().Name();
    // Read from the object's name, which the controller copies from the shape. Renaming a shape
    // can therefore move its text: a bottom margin of 10 becomes -8 in a bubble that hangs.
    bool hangs = name.find("Up") != std::string::npos && name.find("Offscreen") != std::string::npos;
    auto rect = ChatText->Object().Find<engine::UIRect>();
    rect->SetPosition({rect->Position().x, hangs ? 2 - look.bottomMargin : look.bottomMargin});
    _topMargin = look.topMargin;
}

// Of the widest line.
float AnimalChatBubble::getWidth() const { return ChatText ? ChatText->Layout().size.x : 0; }

void AnimalChatBubble::ShowNoAnim() {
    constexpr Vector2 ellipsis{50, 24};
    constexpr float aroundText = 35, besideText = 20;
    if (!Backer) return;
    if (_useEllipsis || !ChatText) return Backer->SetSize(ellipsis);
    // A text of 100 by 30 with a top margin of 12 gives a paper of 135 by 42 and a label of 115 by
    // 42.
    Backer->SetSize({getWidth() + aroundText, ChatText->Layout().size.y + _topMargin});
    ChatText->Object().Find<engine::UIRect>()->SetSize(Backer->Size() - Vector2{besideText, 0});
}

float AnimalChatBubble::Top() const {
    // The pivot divides the height: at y 10, with height 40 and pivot 0.25, the top is at 40 and
    // the backer's lower edge at 0.
    return Backer ? Backer->Position().y + Backer->Size().y * (1 - Backer->Pivot().y) : 0;
}

float AnimalChatBubble::Bottom() const {
    if (!Backer) return 0;
    // The paper of those that hang reaches lower than their text needs.
    auto paper = ZoomButton ? ZoomButton->Object().Find<engine::UIRect>() : nullptr;
    return Backer->Position().y - Backer->Size().y * Backer->Pivot().y + (paper ? paper->OffsetMin().y : 0);
}

Routine AnimalChatBubble::StartAnim() {
    co_await engine::UntilSeen(&Object());
    ShowNoAnim();
    // Grows from the zero scale that the controller gave the new copy.
    if (ChatParent) engine::Scale(&ChatParent->Object(), 1, _popInDuration).With(Ease::OutBack);
}

void AnimalChatBubble::Close() {
    // Set even when nothing can shrink, as the controller reads it to keep a closed bubble from
    // changing its shape.
    _isClosed = true;
    if (!ChatParent) return;
    // Otherwise a pop-in that is still running would work against the shrinking.
    engine::CancelTweens(&ChatParent->Object());
    engine::Scale(&ChatParent->Object(), 0, _popOutDuration).With(Ease::InBack);
}

void AnimalChatBubble::zoomToTarget() {
    constexpr float seconds = 0.5f, zoom = 0.5f;
    // Until the camera's half second is over, further taps do nothing, not even close the bubble.
    if (zooming) return;
    if (!IsOffScreen) return Close();
    if (!_zoomTarget) return;
    zooming = true;
    GameManager->PushState(std::make_shared<ActionMoveCameraTo>(_zoomTarget->Position(), seconds, false, zoom));
    After(seconds, [this] { zooming = false; });
}
