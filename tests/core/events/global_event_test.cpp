/*
 * Registers one listener for two events, fires both, then resets the engine and fires again to
 * show that a reset drops the registrations.
 */
#include "core/constants/piece_kinds.h"
#include "core/events/global_event.h"
#include "engine/scene/frame.h"

namespace {

struct Listener : engine::Owner {
    void OnTick() { heard += "tick "; }
    void OnCreated(BlockTypes type, BlockColors color) {
        heard += std::string(engine::NameOf(type)) + std::string(engine::NameOf(color)) + " ";
    }
    std::string heard;
};

TEST(GlobalEventTest, PartsHearEachOtherUntilAReset) {
    engine::ResetEngine();
    Listener listener;
    GlobalEvent->Tick.Register(&listener, &Listener::OnTick);
    GlobalEvent->CreatePiece.Register(&listener, &Listener::OnCreated);
    GlobalEvent->Tick.Invoke();
    GlobalEvent->CreatePiece.Invoke(BlockTypes::RAINBOW, BlockColors::NONE);
    // This tick no longer finds the listener, so the text expected below holds "tick " just once.
    engine::ResetEngine();
    GlobalEvent->Tick.Invoke();
    EXPECT_EQ(listener.heard, "tick RAINBOWNONE ");
    engine::ResetEngine();
}
}
