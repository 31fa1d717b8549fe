#include "board/screens/event_badges.h"
#include "core/util/objects.h"
#include "engine/ui/tweens.h"

// When those of another screen are gone. Both hang in the same place.
static constinit Global<double> goneAt;

void EventBadges::Describe(Fields& fields) { ENGINE_FIELDS(EventBadgeRT, EventBadgeHolder, EventBadgeAnimCurve); }

void EventBadges::SlideIn(float delay, float below) {
    if (!EventBadgeRT || !EventBadgeHolder) return;
    auto slide = [badges = std::make_shared<const EventBadges>(*this), below] {
        auto all = CGUtil::GetChildren(badges->EventBadgeHolder);
        auto count = std::ranges::count_if(all, [](auto& badge) { return badge->Active(); });
        if (!count) return;
        // They spread from their middle, so each badge takes it down by half of its height.
        constexpr float half = 59;
        Vector2 to{badges->EventBadgeRT->Position().x, -half * float(count) - below};
        engine::MoveAnchored(badges->EventBadgeRT, to, 1).With(badges->EventBadgeAnimCurve);
    };
    float untilTheyAreGone = float(*goneAt - engine::Time->GameTime());
    _coming = engine::After(&EventBadgeRT->Object(), std::max(delay, untilTheyAreGone), slide);
}

void EventBadges::SlideOut() {
    if (!EventBadgeRT || !EventBadgeHolder) return;
    constexpr float untilTheyGo = 1, going = 0.5f;
    _coming.SkipDelay();
    engine::MoveAnchored(EventBadgeRT, {EventBadgeRT->Position().x, 300}, going).With(Ease::InBack).Delay(untilTheyGo);
    *goneAt = engine::Time->GameTime() + untilTheyGo + going;
}
