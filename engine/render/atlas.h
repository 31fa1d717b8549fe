#pragma once
#include "engine/base/global.h"
#include "engine/base/owner.h"
#include "engine/render/painter.h"
#include "engine/render/texture.h"
#include <cstdint>
#include <memory>
#include <vector>

namespace engine {

struct DrawJob;
struct DrawnSize;

// Pictures and letters, packed into few large textures, so that what is drawn together costs few draw calls.
// Only for use while something is being painted. What was not shown for a while makes room for others.
class Atlas : public Owner {
public:
    // 0 is none
    using Place = std::uint64_t;

    // Keeps pixels: rgba, rows from the top, colours multiplied by their alpha.
    Place Add(int width, int height, const std::uint8_t* pixels);
    // without a texture: it had to make room. Add it again
    PictureOnChip Find(Place place);

    // For the engine: a picture at the size at which it is shown. A worker draws it; until then it shows at another
    // size, or not at all.
    PictureOnChip Prepare(const Picture& picture, float pixelsPerDesignPixel);
    // takes in what the workers have drawn, and makes room
    void BeginFrame();
    // true: something new came, so the frame must be painted again to show it
    bool FinishWork();
    // all that is not shown now goes; also when memory is low
    void MakeRoom();
    // every picture at its very size, and whoever paints waits for it: for pictures that are taken once
    bool Exact = false;

    Atlas();
    ~Atlas();

private:
    struct Page;
    struct Entry;
    bool Put(Entry& entry, int width, int height);
    // null: not there any more
    Entry* At(Place place);
    DrawnSize& Wanted(std::vector<DrawnSize>& sizes, int width, int height);
    std::shared_ptr<DrawJob> Order(const Picture& picture, int width, int height);
    void Collect();
    void Drop(std::uint32_t unseenFrames);
    void Pack();
    std::vector<std::unique_ptr<Page>> _pages;
    std::vector<Entry> _entries;
    std::vector<std::uint32_t> _free;
    std::vector<std::shared_ptr<DrawJob>> _jobs;
    std::vector<std::uint8_t> _padded;
    std::uint32_t _frame = 1, _uses;
};
inline constinit Global<Atlas> TheAtlas;

// One size at which a picture was needed.
struct DrawnSize {
    int width = 0, height = 0;
    Atlas::Place place = 0;
    // while a worker draws it
    std::shared_ptr<DrawJob> job{};
    // the last frame that wanted it
    std::uint32_t asked = 0;
    // in how many frames in a row
    int times = 0;
};
}
