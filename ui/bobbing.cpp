/*
 * Moves a reward along an endless sine wave around the place it had at the call.
 */
#include "ui/bobbing.h"

void Bob(const Ref<SceneObject>& reward, float offset) {
    constexpr float height = 5, seconds = 3;
    auto bob = [reward, offset, home = reward->LocalPosition()](float share) {
        // An offset of 0.25 begins at the top, 5 above home.
        float up = height * std::sin(2 * engine::Pi * (share + offset));
        reward->SetLocalPosition({home.x, home.y + up, home.z});
    };
    engine::Schedule->Value(reward, 0.f, 1.f, seconds, bob).Repeat(-1);
}
