#pragma once
#include "engine/base/global.h"
#include "engine/base/owner.h"
#include "engine/base/routine.h"
#include "engine/render/painter.h"
#include "engine/render/texture.h"
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

namespace engine {

struct DrawJob;
struct DrawnSize;
struct DrawnAhead;

// A picture, and how sharp it is wanted. All that stands in the world begins equally sharp.
struct WantedPicture {
    const Picture* picture;
    float pixelsPerDesignPixel;
    bool inWorld = false;
};

// Pictures and letters, packed into few large textures, so that what is drawn together costs few draw calls.
// Only for use while something is being painted. What was not shown for a while makes room for others.
class Atlas : public Owner {
public:
    // Names what is kept here; 0 means nothing.
    using Place = std::uint64_t;

    // Keeps pixels: rgba, rows from the top, colours multiplied by their alpha.
    Place Add(int width, int height, const std::uint8_t* pixels);

    // The answer has no texture when the pixels had to make room for others. Then add them again.
    PictureOnChip Find(Place place);

    // For the engine: a picture at the size at which it is shown. A worker draws it; until then it shows at another
    // size, or not at all. In the world sizes go in steps, so that it isn't drawn anew for each place.
    PictureOnChip Prepare(const Picture& picture, float pixelsPerDesignPixel, bool inWorld = false);

    // For the engine: a picture in the world that is out of view. Once it comes into view it is there, if a little coarse.
    void Keep(const Picture& picture);

    // Says that a picture is missing where all else shows already. A small one is drawn within this frame.
    void Lack(const Picture& picture);

    // Draws what is lacked. Answers whether there was any, so that the frame must be painted again to show it.
    bool DrawLacked();

    // How often a picture was missing so far, or there only much too coarse.
    std::uint32_t Missed() const { return _missed; }

    // Has workers draw what will be shown later. It stays here as long as the answer is held, which keeps the assets
    // that the pictures belong to.
    std::shared_ptr<Pending> DrawAhead(std::vector<WantedPicture> pictures,
                                       std::vector<std::shared_ptr<const Asset>> assets);

    // A spot of plain white, for what has no picture. None without a display.
    PictureOnChip White();

    // Nobody will show this picture any more.
    void Drop(const Picture& picture);

    // Takes in what the workers have drawn, and makes room.
    void BeginFrame();

    // Answers whether a new picture has come, so that the frame must be painted again to show it.
    bool FinishWork();

    // Drops all that is not shown just now. Also called when memory is low.
    void MakeRoom();

    // Draws every picture at exactly the size asked for, while the painter waits for it. Meant for screenshots and the
    // like.
    bool Exact = false;

    Atlas();
    ~Atlas();

private:
    struct Page;
    struct Entry;
    Place AddWithEdges(int width, int height, const std::vector<std::uint8_t>& pixels);

    // Answers whether there is room on the pages.
    bool Put(Entry& entry);

    // Makes room first, or adds pages.
    void PutWithRoom(Entry& entry);

    // Null when it is no longer there.
    Entry* At(Place place);

    // How many pixels to draw for a design pixel when so many are shown.
    static float Useful(const Picture& picture, float pixelsPerDesignPixel, bool inWorld);
    static float Step(const Picture& picture, float pixelsPerDesignPixel);

    // What a picture in the world has before it was ever shown, and as long as it is out of view.
    static float FirstStep(const Picture& picture);
    DrawnSize& Wanted(const Picture& picture, float pixelsPerDesignPixel);
    void Draw(DrawnAhead& ahead);
    void Rest(bool isPaused);
    std::shared_ptr<DrawJob> Order(const Picture& picture, int width, int height);

    // Takes in what is drawn: all of it, or as much as a frame has time for.
    void Collect(bool all = false);

    // Whether others have to go before more comes.
    bool HasMuch() const;
    void Drop(std::uint32_t unseenFrames, bool onlyLarge = false);
    void DropLarge();
    void Remove(Entry& entry);
    void Forget();
    void Copy(const Entry& from, const Entry& to);
    void MoveToPages();

    // They are layers of one texture, so that pictures that are drawn in turns go in one draw call, whichever page they
    // lie in.
    std::vector<Page> _pages;

    std::vector<Entry> _entries;

    // Counts the entries that MoveToPages has looked at.
    std::size_t _tried = 0;

    std::vector<std::uint32_t> _free;
    std::vector<std::shared_ptr<DrawJob>> _jobs, _lacked;
    std::vector<std::weak_ptr<DrawnAhead>> _ahead;
    std::vector<std::uint8_t> _withEdges;
    std::uint32_t _frame = 1, _uses, _missed = 0;

    // The frame from which on pictures are drawn again, after the chip had no memory for one.
    std::uint32_t _waitsUntil = 0;
    Place _white = 0;

    // The opening of the graphics chip that the pages were made on.
    int _opening = 0;
};
inline constinit Global<Atlas> TheAtlas;

// One size at which a picture was needed.
struct DrawnSize {
    int width = 0, height = 0;
    Atlas::Place place = 0;

    // Set while a worker draws it.
    std::shared_ptr<DrawJob> job{};

    // The last frame that wanted this size.
    std::uint32_t asked = 0;

    // In how many frames in a row it was wanted.
    int times = 0;
};
}
