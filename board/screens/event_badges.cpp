#include "board/screens/event_badges.h"
#include "core/util/objects.h"
#include "engine/ui/tweens.h"

void EventBadges::Describe(Fields& fields) {
    fields("Strip", Strip);
    fields("Holder", Holder);
    fields("Ease", Ease);
}

void EventBadges::SlideIn(float delay, float below) const {
    if (!Strip || !Holder) return;
    auto slide = [badges = std::make_shared<const EventBadges>(*this), below] {
        auto all = CGUtil::GetChildren(badges->Holder);
        auto count = std::ranges::count_if(all, [](auto& badge) { return badge->Active(); });
        if (!count) return;
        constexpr float height = 40;
        Vector2 to{badges->Strip->Position().x, -height * float(count) - below};
        engine::MoveAnchored(badges->Strip, to, 1).With(badges->Ease);
    };
    engine::After(&Strip->Object(), delay, slide);
}

void EventBadges::SlideOut() const {
    if (!Strip || !Holder) return;
    engine::MoveAnchored(Strip, {Strip->Position().x, 300}, 0.5f).With(::Ease::InBack).Delay(1);
}
