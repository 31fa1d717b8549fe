#pragma once

struct Content;

// Which levels and chapters have been released by now.
struct ContentLoader {
    static const Content& AvailableContent();
    static int MaxLevel();
    static int MaxChapter();
};
