#pragma once

// Which levels and chapters have been released.
struct ContentLoader {
    static int MaxLevel();
    static int MaxChapter();
};
