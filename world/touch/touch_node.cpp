/*
 * Answers a tap with a sound and a hop. CanSelect is false in the base class, so a tap does
 * nothing until a subclass allows it.
 */
#include "world/touch/touch_node.h"
#include "core/constants/sfx_names.h"
#include "services/sound_manager.h"

static const Register<TouchNode> registered("TouchNode");

void TouchNode::OnTap() {
    if (CanSelect()) PlayTouchAnim();
}

void TouchNode::PlayTouchAnim() {
    constexpr float hop = 0.5f;
    // A hop begun midway would take the raised height for the resting one and leave the node too
    // high.
    if (engine::Schedule->IsBusy(&Object())) return;
    SoundManager::PlaySFX(SFXNames::BUTTON_PRESS);
    float height = Object().LocalPosition().y;
    engine::MoveLocalY(&Object(), height + hop, 0.1f).With(Ease::OutCubic);
    engine::MoveLocalY(&Object(), height, 0.5f).With(Ease::OutBounce).Delay(0.1f);
}
