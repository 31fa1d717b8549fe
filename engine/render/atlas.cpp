#include "engine/render/atlas.h"
#include "engine/base/log.h"
#include "engine/base/work.h"
#include "engine/platform/app.h"
#include "engine/render/chip/graphics.h"
#include "engine/render/chip/picture_shape.h"
#include "engine/render/drawing.h"
#include "engine/render/picture.h"

namespace engine {

namespace {
// Pictures lie in pages of so many pixels by so many, whose room is given out in cells. Each row of cells is a number with a
// bit for each. What would take more than a third of a page gets a texture of its own.
constexpr int PageSize = 1024, Cells = 64, CellSize = PageSize / Cells, PageArea = PageSize * PageSize;

// The large block has room for what most places show and will show soon: so many pages, and so many screens full.
constexpr int PagesInTheLargeBlock = 8;
constexpr double ScreensInTheLargeBlock = 2;

// How many pictures are looked at in a frame, since they may find room in an earlier block, and how many pixels are copied
// then.
constexpr int MovedInAFrame = 16;
constexpr std::int64_t CopiedInAFrame = 1024 * 1024;

// Pictures that were not shown for longest go first: for so many frames, then for fewer.
constexpr std::uint32_t Ages[] = {300, 100, 30, 10};

// Around each picture its outermost pixels are repeated, so that its edges stay crisp.
constexpr int Gap = 1;

void AddEdges(int width, int height, const std::uint8_t* pixels, std::vector<std::uint8_t>& result) {
    std::size_t stride = std::size_t(width + 2 * Gap) * 4;
    result.resize(stride * std::size_t(height + 2 * Gap));
    for (int y = -Gap; y < height + Gap; y++) {
        const std::uint8_t* from = pixels + std::size_t(std::clamp(y, 0, height - 1)) * std::size_t(width) * 4;
        std::uint8_t* to = result.data() + std::size_t(y + Gap) * stride;
        std::memcpy(to, from, 4);
        std::memcpy(to + 4, from, std::size_t(width) * 4);
        std::memcpy(to + stride - 4, from + std::size_t(width - 1) * 4, 4);
    }
}

// How many pixels a frame takes in before it leaves the rest to the next one. A film's pictures come in large numbers.
constexpr std::int64_t TakenInAFrame = 1024 * 1024;
}

struct DrawJob {
    std::shared_ptr<const Drawing> drawing;
    std::string name;
    int width, height;

    // With its edges.
    Pixels pixels;

    PictureShape shape;

    std::atomic<bool> done = false;

    // Whether a frame has taken it in. Frames that nobody sees take in none.
    bool isTaken = false;

    Atlas::Place place = 0;
};

struct DrawnAhead : Pending {
    std::vector<WantedPicture> pictures;
    std::vector<std::shared_ptr<const Asset>> assets;
    std::vector<std::shared_ptr<DrawJob>> jobs;
    bool Done() const override {
        return std::ranges::all_of(jobs,
                                   [](auto& job) { return job->done.load() && (job->isTaken || !Screen->Shown()); });
    }
};

struct Atlas::Page {
    std::shared_ptr<Texture> texture;
    std::uint64_t taken[Cells] = {};

    static int CellsFor(int pixels) { return (pixels + CellSize - 1) / CellSize; }

    bool Fit(int width, int height, int& x, int& y) {
        int columns = CellsFor(width), rows = CellsFor(height);
        for (int top = 0; top + rows <= Cells; top++) {
            std::uint64_t free = ~std::uint64_t();
            for (int row = 0; row < rows; row++) free &= ~taken[top + row];
            // In the end only the cells are left where so many free ones begin.
            for (int found = 1; found < columns;) {
                int more = std::min(found, columns - found);
                free &= free >> more;
                found += more;
            }
            if (!free) continue;
            x = std::countr_zero(free) * CellSize;
            y = top * CellSize;
            Turn(x, y, width, height);
            return true;
        }
        return false;
    }

    // Free cells become taken, and taken ones free.
    void Turn(int x, int y, int width, int height) {
        std::uint64_t cells = ~std::uint64_t() >> (Cells - CellsFor(width)) << x / CellSize;
        for (int row = 0; row < CellsFor(height); row++) taken[y / CellSize + row] ^= cells;
    }

    bool IsEmpty() const {
        return std::ranges::all_of(taken, [](auto row) { return !row; });
    }
};

struct Atlas::Entry {
    // Null when the entry is free.
    std::shared_ptr<Texture> texture;

    // Null for a large picture.
    Page* page = nullptr;

    int x = 0, y = 0, width = 0, height = 0;
    PictureShape shape;
    std::uint32_t use = 0, shown = 0;
};

// Places of an earlier run must not be taken for present ones.
Atlas::Atlas() : _uses(GlobalBase::Run() << 20) {
    App->LowMemory.Register(this, &Atlas::MakeRoom);
    App->PauseChanged.Register(this, &Atlas::Rest);
}
Atlas::~Atlas() = default;

// Finds room in the first so many blocks.
bool Atlas::Put(Entry& entry, std::size_t blocks) {
    int x = 0, y = 0;
    for (std::size_t i = 0; i < blocks; i++)
        for (Page& page : _blocks[i]) {
            if (!page.Fit(entry.width + 2 * Gap, entry.height + 2 * Gap, x, y)) continue;
            if (entry.page) Leave(entry);
            entry.page = &page;
            entry.texture = page.texture;
            entry.x = x + Gap;
            entry.y = y + Gap;
            return true;
        }
    return false;
}

void Atlas::Leave(const Entry& entry) {
    entry.page->Turn(entry.x - Gap, entry.y - Gap, entry.width + 2 * Gap, entry.height + 2 * Gap);
}

// Once the first pages are full, the large block is made, and what lies in them moves there. Further ones are small. Without
// memory for one, a single page may still come.
void Atlas::AddBlock(bool isAsleep) {
    constexpr int first = 4, further = 2;
    double screen = double(Screen->Width()) * Screen->Height();
    int large = PagesInTheLargeBlock + int(ScreensInTheLargeBlock * screen / PageArea);
    bool isLarge = !isAsleep && !_blocks.empty() && int(_blocks[0].size()) != large;
    int count = isLarge ? large : isAsleep ? 1 : _blocks.empty() ? first : further;
    auto textures = TheGraphics->MakeTextures(PageSize, PageSize, count);
    if (textures.empty()) {
        isLarge = false;
        textures = TheGraphics->MakeTextures(PageSize, PageSize, 1);
    }
    if (textures.empty()) return;
    std::vector<Page> block;
    for (auto& texture : textures) block.push_back({texture});
    _blocks.insert(isLarge ? _blocks.begin() : _blocks.end(), std::move(block));
    _unmoved = _entries.size();
}

Atlas::Place Atlas::Add(int width, int height, const std::uint8_t* pixels) {
    if (width <= 0 || height <= 0) return 0;
    AddEdges(width, height, pixels, _withEdges);
    return AddWithEdges(width, height, _withEdges);
}

Atlas::Place Atlas::AddWithEdges(int width, int height, const std::vector<std::uint8_t>& pixels) {
    if (!TheGraphics->IsOpen()) return 0;
    if (_free.empty()) {
        _free.push_back(std::uint32_t(_entries.size()));
        _entries.emplace_back();
    }
    if (_blocks.empty()) _opening = TheGraphics->Openings();
    width += 2 * Gap;
    height += 2 * Gap;
    if (width > TheGraphics->MaxTextureSize() || height > TheGraphics->MaxTextureSize()) return 0;
    std::uint32_t index = _free.back();
    _free.pop_back();
    Entry& entry = _entries[index];
    entry = {.width = width - 2 * Gap, .height = height - 2 * Gap};
    if (width > PageSize || height > PageSize || 3 * width * height > PageArea) {
        DropLarge();
        entry.texture = TheGraphics->MakeTexture(width, height);
        entry.x = entry.y = Gap;
    } else {
        for (auto frames : Ages) {
            if (Put(entry, _blocks.size()) || (frames < Ages[0] && !HasMuch())) break;
            Drop(frames);
        }
        if (!entry.page && !Put(entry, _blocks.size())) {
            AddBlock(false);
            if (!Put(entry, _blocks.size())) {
                // Without memory for more, what doesn't show makes room at once.
                Drop(std::end(Ages)[-1]);
                Put(entry, _blocks.size());
            }
        }
    }
    if (!entry.texture) {
        // What finds no memory would otherwise be drawn anew in every frame.
        constexpr std::uint32_t second = 60;
        _waitsUntil = _frame + second;
        _free.push_back(index);
        return 0;
    }
    entry.use = ++_uses;
    entry.shown = _frame;
    TheGraphics->Write(*entry.texture, entry.x - Gap, entry.y - Gap, width, height, pixels.data());
    return Place(entry.use) << 32 | (index + 1);
}

Atlas::Entry* Atlas::At(Place place) {
    std::uint32_t index = std::uint32_t(place) - 1;
    bool isThere = place && index < _entries.size() && _entries[index].texture && _entries[index].use == place >> 32;
    return isThere ? &_entries[index] : nullptr;
}

PictureOnChip Atlas::Find(Place place) {
    Entry* entry = At(place);
    if (!entry) return {};
    entry->shown = _frame;
    auto* texture = entry->texture.get();
    // The picture's rows run from the top.
    float width = float(texture->Width()), height = float(texture->Height());
    return {texture,
            float(entry->x) / width,
            float(entry->y + entry->height) / height,
            float(entry->x + entry->width) / width,
            float(entry->y) / height,
            entry->shape};
}

// What is larger than the screen is seen in part only, so a drawing of some screens full of pixels is sharp enough.
// Without this limit, rays of light that cross a whole phone would take a gigabyte.
float Atlas::Useful(const Picture& picture, float scale) {
    if (!picture._drawing->AnySize() || picture._drawing->isSoft) return 1;
    constexpr float screens = 4, least = PageArea;
    float most = std::max(screens * float(Screen->Width()) * float(Screen->Height()), least);
    float longest = float(TheGraphics->MaxTextureSize() - 2 * Gap) / std::max(picture._size.x, picture._size.y);
    return std::min({scale, longest, std::sqrt(most / (picture._size.x * picture._size.y))});
}

// A tenth too large is not to be seen, and specks in the distance share one drawing. From step to step the size doubles. What
// takes much room has up to four steps in between.
float Atlas::Step(const Picture& picture, float scale) {
    constexpr float speck = 16, room = 200;
    float longest = std::max(picture._size.x, picture._size.y);
    float steps = std::clamp(std::floor(longest / room), 1.f, 4.f);
    return std::exp2(std::ceil(std::log2(std::max(scale * 0.9f, speck / longest)) * steps) / steps);
}

DrawnSize& Atlas::Wanted(const Picture& picture, float scale) {
    scale = Useful(picture, scale);
    float largest = float(TheGraphics->MaxTextureSize() - 2 * Gap);
    int width = int(std::clamp(std::round(picture._size.x * scale), 1.f, largest));
    int height = int(std::clamp(std::round(picture._size.y * scale), 1.f, largest));
    DrawnSize* wanted = nullptr;
    for (auto& size : picture._drawn) {
        if (size.width == width && size.height == height) return size;
        // This one is of no use any more, so it can stand for the new size.
        if (!size.job && !At(size.place) && size.asked + 1 < _frame) wanted = &size;
    }
    if (!wanted) {
        // One that moves has several at once.
        picture._drawn.reserve(8);
        wanted = &picture._drawn.emplace_back();
    }
    *wanted = {width, height};
    return *wanted;
}

// What comes into view while the camera moves can't wait for a large drawing. A coarse one is there at once.
void Atlas::OrderCoarse(const Picture& picture, float scale) {
    constexpr float small = 128, coarser = 8;
    if (std::max(picture._size.x, picture._size.y) * scale < small) return;
    DrawnSize& coarse = Wanted(picture, scale / coarser);
    if (!coarse.job) coarse.job = Order(picture, coarse.width, coarse.height);
}

PictureOnChip Atlas::Prepare(const Picture& picture, float pixelsPerDesignPixel, bool inSteps) {
    if (!picture._drawing) {
        Rect part = picture.TextureRect();
        return {picture._texture.get(), part.x, part.y, part.x + part.width, part.y + part.height};
    }
    pixelsPerDesignPixel = Useful(picture, pixelsPerDesignPixel);
    float scale = inSteps ? Step(picture, pixelsPerDesignPixel) : pixelsPerDesignPixel;
    // Many things come in small and grow at once, so the first drawing is a larger one. So is that of a picture that had to
    // make room meanwhile.
    bool isThere = std::ranges::any_of(picture._drawn, [this](auto& size) { return size.job || At(size.place); });
    if (!isThere && !Exact) {
        scale = std::max(scale, float(Screen->Height()) / 720 / 2);
        if (inSteps && _frame >= _waitsUntil) OrderCoarse(picture, scale);
    }
    DrawnSize& wanted = Wanted(picture, scale);
    if (wanted.asked != _frame) wanted.times = wanted.asked + 1 == _frame ? wanted.times + 1 : 1;
    wanted.asked = _frame;

    // What changes its size in every frame makes do with a near one, or one a step below. At rest it gets its own.
    float least = inSteps ? 0.48f * picture._size.x * pixelsPerDesignPixel : 0.7f * float(wanted.width);
    auto isLargeEnough = [&](const DrawnSize& size) { return float(size.width) >= least; };

    // What breathes or comes nearer passes slowly through sizes that nobody can tell apart.
    auto alike = [](int width) { return 1 + width / 32; };

    // The smallest that is not too small is the best, or else the largest.
    int enough = wanted.width - alike(wanted.width);
    DrawnSize* best = nullptr;
    bool isDrawing = false;
    int sizes = 0;
    for (auto& size : picture._drawn) {
        sizes += size.asked + 1 >= _frame;
        if (size.job && size.job->isTaken) {
            size.place = size.job->place;
            size.job = nullptr;
        }
        isDrawing |= size.job && isLargeEnough(size);
        if (!At(size.place)) continue;
        bool isBetter = !best;
        if (best && best->width < enough)
            isBetter = size.width > best->width;
        else if (best)
            isBetter = size.width >= enough && size.width < best->width;
        if (isBetter) best = &size;
    }
    // Another one may be as wide and a little lower.
    if (At(wanted.place)) best = &wanted;

    bool isNear = best && std::abs(best->width - wanted.width) <= alike(wanted.width) &&
                  std::abs(best->height - wanted.height) <= alike(wanted.height);
    // One that is somewhat too large does for what comes nearer, too.
    bool isLarger = best && best->width > wanted.width && 2 * best->width <= 3 * wanted.width;
    bool isAtRest = wanted.times >= (isNear ? 60 : isLarger ? 20 : 3);
    // A bank of clouds wants each of its clouds in a size of its own. So does a wood.
    constexpr int many = 5;
    if (sizes > many && isLarger) isAtRest = false;

    bool isMissed = !best || !isLargeEnough(*best);
    bool needed = Exact || (!isDrawing && (isMissed || isAtRest) && _frame >= _waitsUntil);
    if (best != &wanted && needed && !wanted.job) wanted.job = Order(picture, wanted.width, wanted.height);
    _missed += isMissed;
    return best ? Find(best->place) : PictureOnChip();
}

std::shared_ptr<Pending> Atlas::DrawAhead(std::vector<WantedPicture> pictures,
                                          std::vector<std::shared_ptr<const Asset>> assets) {
    auto ahead = std::make_shared<DrawnAhead>();
    ahead->assets = std::move(assets);
    if (!TheGraphics->IsOpen()) return ahead;
    ahead->pictures = std::move(pictures);
    Draw(*ahead);
    _ahead.push_back(ahead);
    return ahead;
}

void Atlas::Draw(DrawnAhead& ahead) {
    ahead.jobs.clear();
    for (auto& [picture, pixelsPerDesignPixel, inSteps] : ahead.pictures) {
        if (!picture->_drawing) continue;
        float scale = inSteps ? Step(*picture, Useful(*picture, pixelsPerDesignPixel)) : pixelsPerDesignPixel;
        DrawnSize& wanted = Wanted(*picture, scale);
        // It may have come and gone without being shown.
        if (wanted.job && wanted.job->isTaken) wanted.place = std::exchange(wanted.job, nullptr)->place;
        auto job = wanted.job;
        if (!job && At(wanted.place)) {
            job = std::make_shared<DrawJob>();
            job->place = wanted.place;
            job->done = job->isTaken = true;
        }
        if (!job) job = wanted.job = Order(*picture, wanted.width, wanted.height);
        ahead.jobs.push_back(std::move(job));
    }
}

std::shared_ptr<DrawJob> Atlas::Order(const Picture& picture, int width, int height) {
    auto job = std::make_shared<DrawJob>();
    job->drawing = picture._drawing;
    job->name = picture.Path();
    job->width = width;
    job->height = height;
    _jobs.push_back(job);
    auto draw = [job] {
        // Whoever waits goes on without a picture when there is no memory for it. The frame that takes it in logs that.
        try {
            Pixels drawn = job->drawing->Draw(job->width, job->height);
            if (!drawn.rgba.empty()) AddEdges(drawn.width, drawn.height, drawn.rgba.data(), job->pixels.rgba);
            job->shape = ShapeOf(drawn);
            job->pixels.width = drawn.width;
            job->pixels.height = drawn.height;
        } catch (const std::exception&) {
        }
        job->done = true;
        job->done.notify_one();
    };
    RunOnWorker(Nobody, draw, {});
    return job;
}

void Atlas::Collect(bool all) {
    std::int64_t taken = 0;
    std::erase_if(_jobs, [&](const std::shared_ptr<DrawJob>& job) {
        if (!job->done || (!all && taken >= TakenInAFrame)) return false;
        taken += std::int64_t(job->pixels.width) * job->pixels.height;
        constexpr std::uint8_t nothing[4] = {};
        if (job->pixels.rgba.empty()) Log->Error("The picture '" + job->name + "' can't be drawn");
        job->place = job->pixels.rgba.empty() ? Add(1, 1, nothing)
                                              : AddWithEdges(job->pixels.width, job->pixels.height, job->pixels.rgba);
        if (Entry* entry = At(job->place)) entry->shape = job->shape;
        job->pixels = {};
        job->isTaken = true;
        TheGraphics->counts.pictures++;
        return true;
    });
}

bool Atlas::FinishWork() {
    if (_jobs.empty()) return false;
    for (auto& job : _jobs) job->done.wait(false);
    Collect(true);
    return true;
}

PictureOnChip Atlas::White() {
    constexpr int size = 3;
    if (!At(_white)) _white = Add(size, size, std::vector<std::uint8_t>(size * size * 4, 255).data());
    return Find(_white);
}

void Atlas::BeginFrame() {
    _frame++;
    if (std::exchange(_opening, TheGraphics->Openings()) != TheGraphics->Openings()) Forget();
    Collect();
    // What lies in a single block costs nothing.
    if (_frame % 10 == 0) {
        Drop(Ages[0], _blocks.size() < 2);
        DropLarge();
    }
    MoveTogether();
}

void Atlas::MakeRoom() {
    Drop(1);
    // What is left needs few pages.
    auto old = std::exchange(_blocks, {});
    for (Entry& entry : _entries) {
        if (!entry.page) continue;
        Entry before = entry;
        if (!Put(entry, _blocks.size())) {
            AddBlock(true);
            if (!Put(entry, _blocks.size())) {
                Remove(entry);
                continue;
            }
        }
        Copy(before, entry);
    }
}

// Phones end the largest game that sleeps. So it keeps what it showed last, which stands there at once when it wakes. What
// was drawn ahead is drawn again then.
void Atlas::Rest(bool isPaused) {
    auto ahead = std::exchange(_ahead, {});
    if (isPaused) MakeRoom();
    _ahead = std::move(ahead);
    for (auto& each : _ahead)
        if (auto held = isPaused ? nullptr : each.lock()) Draw(*held);
}

// The chip that held the pictures is gone, and all are drawn anew.
void Atlas::Forget() {
    for (Entry& entry : _entries)
        if (entry.texture) Remove(entry);
    _blocks.clear();
}

bool Atlas::HasMuch() const {
    // In screens full, and on small screens in pages: these need nearly as many as large ones.
    constexpr double much = 11, pages = 20;
    double pixels = 0;
    for (auto& block : _blocks) pixels += double(block.size()) * PageArea;
    for (auto& entry : _entries)
        if (entry.texture && !entry.page) pixels += double(entry.width) * entry.height;
    return pixels > std::max(much * Screen->Width() * Screen->Height(), pages * PageArea);
}

void Atlas::DropLarge() {
    for (auto frames : Ages)
        if (HasMuch()) Drop(frames, true);
}

void Atlas::Drop(std::uint32_t unseenFrames, bool onlyLarge) {
    // What is drawn ahead stays. It counts as seen a little before what shows, so it goes when the game falls asleep.
    std::uint32_t seen = _frame - std::min({unseenFrames, 2u, _frame});
    std::erase_if(_ahead, [this, seen](auto& held) {
        auto ahead = held.lock();
        if (!ahead) return true;
        for (auto& job : ahead->jobs)
            if (Entry* entry = At(job->place)) entry->shown = std::max(entry->shown, seen);
        return false;
    });
    for (auto& entry : _entries)
        if (entry.texture && entry.shown + unseenFrames < _frame && !(onlyLarge && entry.page)) Remove(entry);
    std::erase_if(_blocks, [](auto& pages) { return std::ranges::all_of(pages, &Page::IsEmpty); });
    _unmoved = _entries.size();
}

void Atlas::Remove(Entry& entry) {
    if (entry.page) Leave(entry);
    entry.page = nullptr;
    entry.texture = nullptr;
    _free.push_back(std::uint32_t(&entry - _entries.data()));
}

void Atlas::Drop(const Picture& picture) {
    for (auto& size : picture._drawn)
        if (Entry* entry = At(size.job ? size.job->place : size.place)) Remove(*entry);
}

void Atlas::Copy(const Entry& from, const Entry& to) {
    TheGraphics->Copy(*from.texture, from.x - Gap, from.y - Gap, from.width + 2 * Gap, from.height + 2 * Gap,
                      *to.texture, to.x - Gap, to.y - Gap);
}

// Each block that shows costs draw calls. So pictures go to earlier ones that have room, some in each frame.
void Atlas::MoveTogether() {
    std::int64_t copied = 0;
    for (int moved = 0; _unmoved > 0 && moved < MovedInAFrame && copied < CopiedInAFrame;) {
        Entry& entry = _entries[--_unmoved];
        if (!entry.page) continue;
        auto isIn = [&](auto& pages) { return entry.page >= pages.data() && entry.page < pages.data() + pages.size(); };
        auto own = std::size_t(std::ranges::find_if(_blocks, isIn) - _blocks.begin());
        if (!own) continue;
        moved++;
        Entry before = entry;
        if (!Put(entry, own)) continue;
        Copy(before, entry);
        copied += std::int64_t(entry.width) * entry.height;
    }
    if (!_unmoved) std::erase_if(_blocks, [](auto& pages) { return std::ranges::all_of(pages, &Page::IsEmpty); });
}
}
