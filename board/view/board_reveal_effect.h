#pragma once
#include "core/engine.h"
#include <functional>

// The one cover over the board, which slides away to show it.
class BoardRevealEffect : public Component {
public:
    void OnCreated() override;

    // A tutorial is in a hurry: then the cover is gone at once.
    static void DoReveal();

    // Calls back when the board is covered, or at once where there is no cover.
    static void DoCover(std::function<void()> callback = {});
};
