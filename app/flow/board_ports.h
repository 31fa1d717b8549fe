#pragma once

// Lets the board ask and tell this game. Until then it plays by itself.
struct BoardPorts {
    static void Connect();

    // Whether a level is being made. Then the board shows what only its makers see.
    static void SetLevelEditorActive(bool active);
};
