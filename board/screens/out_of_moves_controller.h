#pragma once
#include "board/screens/in_game_view.h"
#include "story/menu_steps.h"

// The player has no moves left. Closing this menu ends the level as lost.
class OutOfMovesController : public Component {
public:
    void Describe(Fields& fields) override;
    void InitPanel(Ref<InGameView> level) { _inGameView = level; }

    // The leaves close first, and then the board goes. A second press does nothing.
    void ClosePressed();

private:
    Ref<InGameView> _inGameView;
    bool _isClosing = false;
};

// Opens that menu. Where it doesn't open, the level is lost at once.
class ActionOutOfMovesMenu : public ActionMenu {
public:
    explicit ActionOutOfMovesMenu(Ref<InGameView> inGameView);
    void OnEnter() override;

private:
    Ref<InGameView> _inGameView;
};
