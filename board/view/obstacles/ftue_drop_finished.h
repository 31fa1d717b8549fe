#pragma once
#include "core/engine.h"

// Explains what happens when a pet leaves the board over its lower edge: the first time, as soon as the board rests. It
// stands on the panel.
class FTUEDropFinished : public Component {
public:
    // Whoever has left says so.
    static void PlayIfReady();

    void OnCreated() override;
};
