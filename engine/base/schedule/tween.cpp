/*
 * Changes the settings of a tween or call through its handle. Setters look the entry up with Find,
 * leave things alone when it is gone, and answer the handle so that settings chain. Delay, Repeat,
 * PingPong and OnLeg work only until a pass has seen the entry, because the heap then holds a due
 * time worked out from them. Ease, curve and Then may change later.
 */
#include "engine/base/schedule/scheduler_state.h"

namespace engine {

namespace {
std::int32_t AtLeastOnce(int times) { return times < 0 ? -1 : std::max(times, 1); }
}

Tween& Tween::Delay(float seconds) {
    if (auto* entry = Schedule->Find(*this); entry && entry->fresh) entry->start += Clock::ToTicks(seconds);
    return *this;
}
Tween& Tween::With(Ease ease) {
    if (auto* entry = Schedule->Find(*this)) {
        if (entry->curve >= 0) Schedule->_state->freeCurves.push_back(std::exchange(entry->curve, -1));
        entry->ease = ease;
    }
    return *this;
}
Tween& Tween::With(const Curve& curve) {
    auto* entry = Schedule->Find(*this);
    if (!entry) return *this;
    auto& state = *Schedule->_state;
    if (entry->curve < 0) {
        if (state.freeCurves.empty()) {
            // A new place is first listed as free, so that both cases take theirs from the back of
            // the list.
            state.freeCurves.push_back(std::int32_t(state.curves.size()));
            state.curves.emplace_back();
        }
        entry->curve = state.freeCurves.back();
        state.freeCurves.pop_back();
    }
    state.curves[std::size_t(entry->curve)] = curve;
    return *this;
}
Tween& Tween::Repeat(int times) {
    if (auto* entry = Schedule->Find(*this); entry && entry->fresh) {
        entry->legs = AtLeastOnce(times);
        entry->thereAndBack = false;
    }
    return *this;
}
Tween& Tween::PingPong(int legs) {
    if (auto* entry = Schedule->Find(*this); entry && entry->fresh) {
        entry->legs = AtLeastOnce(legs);
        entry->thereAndBack = true;
    }
    return *this;
}
Tween& Tween::OnLeg(OwnerRef owner, Callback<void()> call) {
    if (auto* entry = Schedule->Find(*this); entry && entry->fresh) {
        Schedule->_state->DropCallback(entry->onLeg);
        entry->onLeg = Schedule->_state->Hold(owner, std::move(call));
    }
    return *this;
}
Tween& Tween::Then(OwnerRef owner, Callback<void()> call) {
    if (auto* entry = Schedule->Find(*this)) {
        Schedule->_state->DropCallback(entry->then);
        entry->then = Schedule->_state->Hold(owner, std::move(call));
    }
    return *this;
}

bool Tween::Alive() const { return Schedule->Find(*this); }
void Tween::Cancel() {
    if (Schedule->Find(*this)) Schedule->_state->Free(_index);
}
void Tween::SkipDelay() {
    auto* entry = Schedule->Find(*this);
    if (!entry || entry->started || entry->leg) return;
    entry->start = std::min(entry->start, Time->GameTicks());
    // A fresh entry is already waiting in the incoming list. An older one has its old time in the
    // heap; Await sets due to Never, which makes that item invalid, and queues the entry for the
    // next pass.
    if (!entry->fresh) Schedule->_state->Await(_index);
}
}
