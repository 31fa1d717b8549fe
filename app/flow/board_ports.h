#pragma once

// Lets the board ask and tell this game. Until then it plays by itself.
struct BoardPorts {
    static void Connect();
};
