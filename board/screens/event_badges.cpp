#include "board/screens/event_badges.h"
#include "core/util/objects.h"
#include "engine/ui/tweens.h"

void EventBadges::Describe(Fields& fields) { ENGINE_FIELDS(EventBadgeRT, EventBadgeHolder, EventBadgeAnimCurve); }

void EventBadges::SlideIn(float delay, float below) {
    if (!EventBadgeRT || !EventBadgeHolder) return;
    auto slide = [badges = std::make_shared<const EventBadges>(*this), below] {
        auto all = CGUtil::GetChildren(badges->EventBadgeHolder);
        auto count = std::ranges::count_if(all, [](auto& badge) { return badge->Active(); });
        if (!count) return;
        constexpr float height = 40;
        Vector2 to{badges->EventBadgeRT->Position().x, -height * float(count) - below};
        engine::MoveAnchored(badges->EventBadgeRT, to, 1).With(badges->EventBadgeAnimCurve);
    };
    _coming = engine::After(&EventBadgeRT->Object(), delay, slide);
}

void EventBadges::SlideOut() {
    if (!EventBadgeRT || !EventBadgeHolder) return;
    _coming.SkipDelay();
    engine::MoveAnchored(EventBadgeRT, {EventBadgeRT->Position().x, 300}, 0.5f).With(Ease::InBack).Delay(1);
}
