/*
 * Hooks into the GUI's drawing when the component is created, and paints a box with the device id
 * while the component is visible.
 */
#include "gs/core/companion_display.h"
#include "engine/render/screen.h"
#include "engine/ui/gui.h"

namespace gs {
namespace {
const engine::Register<CompanionDisplay> registered("gs.CompanionDisplay");

// Pixels.
constexpr float Width = 50, Height = 20;
}

void CompanionDisplay::Describe(engine::Fields& fields) {
    fields("deviceId", _deviceId);
    fields("visible", _visible);
}

void CompanionDisplay::OnCreated() { engine::Gui->Drawing.Register(this, &CompanionDisplay::Draw); }

void CompanionDisplay::Draw() {
    // On a screen 800 pixels wide the box spans x from 750 to 800.
    if (_visible) engine::Gui->Box({float(engine::Screen->Width()) - Width, 0, Width, Height}, _deviceId);
}
}
