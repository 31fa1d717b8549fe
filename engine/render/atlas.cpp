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
// Pictures lie in pages, whose room is given out in cells. Each row of cells is a number with a bit for each. What would
// take more than a third of a page gets a texture of its own. So does what takes more than a thirtieth when pages are scarce,
// since it finds room only where much else would have to go.
constexpr int PageSize = 1024, Cells = 64, CellSize = PageSize / Cells, PageArea = PageSize * PageSize;

// Pictures that were not shown for longest go first: for so many frames, then for fewer.
constexpr std::uint32_t Ages[] = {300, 100, 30, 5};

// A few pages do for a start. Then come as many as most places need, and further ones only for what shows at once.
constexpr std::size_t FirstPages = 3, FurtherPages = 1;
std::size_t UsualPages() {
    constexpr double least = 8, screens = 2;
    return std::size_t(least + screens * Screen->Width() * Screen->Height() / PageArea);
}

// For how long a picture that may come into view stays. It is asked for again before.
constexpr std::uint32_t KeptFrames = 300;

// How many pixels of a design pixel are drawn of what is out of view in the world. From afar that many show, and near the
// camera it is a little coarse for some frames.
float FromAfar() { return 0.5f * float(Screen->Height()) / 720; }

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

    std::atomic<bool> begun = false, done = false;

    // Whether a frame waits for it, or has done so.
    bool isLacked = false;

    // Whether it is for what is out of view.
    bool isKept = false;

    // The first frame that may take it in.
    std::uint32_t due = 0;

    // Whether a frame has taken it in. Frames that nobody sees take in none.
    bool isTaken = false;

    Atlas::Place place = 0;

    // For a worker, or for a frame that can't wait until one has time.
    void Draw();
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
};

struct Atlas::Entry {
    // Null when the entry is free.
    std::shared_ptr<Texture> texture;

    // -1 for one that has a texture of its own.
    int page = -1;

    int x = 0, y = 0, width = 0, height = 0;
    PictureShape shape;
    std::uint32_t use = 0, shown = 0, keptUntil = 0;

    bool IsLarge() const { return width > PageSize || height > PageSize || 3 * width * height > PageArea; }
};

// Places of an earlier run must not be taken for present ones.
Atlas::Atlas() : _uses(GlobalBase::Run() << 20) {
    App->LowMemory.Register(this, &Atlas::MakeRoom);
    App->PauseChanged.Register(this, &Atlas::Rest);
}
Atlas::~Atlas() = default;

// Small ones fill the pages from the first on, large ones from the last on, so that they leave each other room.
bool Atlas::Put(Entry& entry) {
    constexpr int small = 200;
    bool isSmall = std::max(entry.width, entry.height) < small;
    int x = 0, y = 0;
    for (std::size_t each = 0; each < _pages.size(); each++) {
        std::size_t i = isSmall ? each : _pages.size() - 1 - each;
        if (!_pages[i].Fit(entry.width + 2 * Gap, entry.height + 2 * Gap, x, y)) continue;
        entry.page = int(i);
        entry.texture = _pages[i].texture;
        entry.x = x + Gap;
        entry.y = y + Gap;
        return true;
    }
    return false;
}

void Atlas::PutWithRoom(Entry& entry) {
    bool hasUsual = _pages.size() >= UsualPages();
    for (auto frames : Ages) {
        if (Put(entry)) return;
        if (hasUsual || frames == Ages[0]) Drop(frames);
    }
    if (Put(entry) || (hasUsual && 30 * entry.width * entry.height > PageArea)) return;
    std::size_t count = _pages.empty() ? FirstPages : hasUsual ? FurtherPages : UsualPages() - _pages.size();
    auto* beside = _pages.empty() ? nullptr : _pages[0].texture.get();
    auto textures = TheGraphics->MakeTextures(PageSize, PageSize, int(count), beside);
    if (textures.empty()) textures = TheGraphics->MakeTextures(PageSize, PageSize, 1, beside);
    for (auto& texture : textures) _pages.push_back({texture});
    if (Put(entry)) return;
    // Without memory for more, what doesn't show makes room at once.
    Drop(std::end(Ages)[-1]);
    Put(entry);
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
    if (_pages.empty()) _opening = TheGraphics->Openings();
    width += 2 * Gap;
    height += 2 * Gap;
    if (width > TheGraphics->MaxTextureSize() || height > TheGraphics->MaxTextureSize()) return 0;
    std::uint32_t index = _free.back();
    _free.pop_back();
    Entry& entry = _entries[index];
    entry = {.width = width - 2 * Gap, .height = height - 2 * Gap};
    if (!entry.IsLarge()) PutWithRoom(entry);
    // Without memory for more pages a single picture may still find some.
    if (!entry.texture) {
        DropLarge();
        entry.texture = TheGraphics->MakeTexture(width, height);
        entry.x = entry.y = Gap;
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
// Without this limit, rays of light that cross a whole phone would take a gigabyte. In the world, what is that large stands
// right before the camera.
float Atlas::Useful(const Picture& picture, float scale, bool inWorld) {
    if (!picture._drawing->AnySize() || picture._drawing->isSoft) return 1;
    constexpr float screens = 4, screensInWorld = 0.3f, least = PageArea;
    float screen = float(Screen->Width()) * float(Screen->Height()), area = picture._size.x * picture._size.y;
    float most = std::sqrt(std::max(screens * screen, least) / area);
    if (inWorld) most = std::max(std::sqrt(screensInWorld * screen / area), float(Screen->Height()) / 720);
    float longest = float(TheGraphics->MaxTextureSize() - 2 * Gap) / std::max(picture._size.x, picture._size.y);
    return std::min({scale, longest, most});
}

// A tenth too large is not to be seen, and specks in the distance share one drawing. From step to step the size doubles. What
// takes more room has up to four steps in between.
float Atlas::Step(const Picture& picture, float scale) {
    constexpr float speck = 16, room = 100;
    float longest = std::max(picture._size.x, picture._size.y);
    float steps = std::clamp(std::floor(longest / room), 1.f, 4.f);
    return std::exp2(std::ceil(std::log2(std::max(scale * 0.9f, speck / longest)) * steps) / steps);
}

float Atlas::FirstStep(const Picture& picture) { return Step(picture, Useful(picture, FromAfar(), true)); }

static void TakeIn(DrawnSize& size) {
    if (size.job && size.job->isTaken) size.place = std::exchange(size.job, nullptr)->place;
}

DrawnSize& Atlas::Wanted(const Picture& picture, float scale) {
    scale = Useful(picture, scale, false);
    float largest = float(TheGraphics->MaxTextureSize() - 2 * Gap);
    int width = int(std::clamp(std::round(picture._size.x * scale), 1.f, largest));
    int height = int(std::clamp(std::round(picture._size.y * scale), 1.f, largest));
    DrawnSize* wanted = nullptr;
    for (auto& size : picture._drawn) {
        // It may have come and gone without being shown.
        TakeIn(size);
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

void Atlas::Keep(const Picture& picture) {
    if (!picture._drawing) return;
    // Others are needed sooner.
    constexpr std::size_t few = 4;
    DrawnSize& wanted = Wanted(picture, FirstStep(picture));
    if (Entry* entry = At(wanted.place))
        entry->keptUntil = _frame + KeptFrames;
    else if (!wanted.job && _jobs.size() < few && _frame >= _waitsUntil)
        wanted.job = Order(picture, wanted.width, wanted.height);
    if (wanted.job) wanted.job->isKept = true;
}

PictureOnChip Atlas::Prepare(const Picture& picture, float pixelsPerDesignPixel, bool inWorld) {
    if (!picture._drawing) {
        Rect part = picture.TextureRect();
        return {picture._texture.get(), part.x, part.y, part.x + part.width, part.y + part.height};
    }
    pixelsPerDesignPixel = Useful(picture, pixelsPerDesignPixel, inWorld);
    float scale = inWorld ? Step(picture, pixelsPerDesignPixel) : pixelsPerDesignPixel;
    // Many things come in small and grow at once, so the first drawing is a larger one. So is that of a picture that had to
    // make room meanwhile.
    bool isThere = std::ranges::any_of(picture._drawn, [this](auto& size) { return size.job || At(size.place); });
    if (!isThere && !Exact) scale = inWorld ? FirstStep(picture) : std::max(scale, float(Screen->Height()) / 720 / 2);
    DrawnSize& wanted = Wanted(picture, scale);
    if (wanted.asked != _frame) wanted.times = wanted.asked + 1 == _frame ? wanted.times + 1 : 1;
    wanted.asked = _frame;

    // What changes its size in every frame makes do with a near one, or one a step below. At rest it gets its own.
    float least = inWorld ? 0.48f * picture._size.x * pixelsPerDesignPixel : 0.7f * float(wanted.width);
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
        TakeIn(size);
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
    if (isLarger && (inWorld || sizes > many)) isAtRest = false;

    bool isMissed = !best || !isLargeEnough(*best);
    bool needed = Exact || (!isDrawing && (isMissed || isAtRest) && _frame >= _waitsUntil);
    if (best != &wanted && needed && !wanted.job) wanted.job = Order(picture, wanted.width, wanted.height);
    _missed += isMissed;
    PictureOnChip found = best ? Find(best->place) : PictureOnChip();
    // What it has out of view stays meanwhile.
    if (inWorld && wanted.times % 64 == 1) Keep(picture);
    return found;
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
    for (auto& [picture, pixelsPerDesignPixel, inWorld] : ahead.pictures) {
        if (!picture->_drawing) continue;
        float scale = pixelsPerDesignPixel;
        if (inWorld) scale = Step(*picture, Useful(*picture, scale * FromAfar(), true));
        DrawnSize& wanted = Wanted(*picture, scale);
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

void DrawJob::Draw() {
    if (begun.exchange(true)) return;
    // Whoever waits goes on without a picture when there is no memory for it. The frame that takes it in logs that.
    try {
        Pixels drawn = drawing->Draw(width, height);
        if (!drawn.rgba.empty()) AddEdges(drawn.width, drawn.height, drawn.rgba.data(), pixels.rgba);
        shape = ShapeOf(drawn);
        pixels.width = drawn.width;
        pixels.height = drawn.height;
    } catch (const std::exception&) {
    }
    done = true;
    done.notify_one();
}

std::shared_ptr<DrawJob> Atlas::Order(const Picture& picture, int width, int height) {
    auto job = std::make_shared<DrawJob>();
    job->drawing = picture._drawing;
    job->name = picture.Path();
    job->width = width;
    job->height = height;
    job->due = _frame + std::uint32_t(*WorkLag);
    _jobs.push_back(job);
    RunOnWorker(Nobody, [job] { job->Draw(); }, {});
    return job;
}

void Atlas::Collect(bool all) {
    std::int64_t taken = 0;
    std::erase_if(_jobs, [&](const std::shared_ptr<DrawJob>& job) {
        if (!job->done || (!all && !job->isLacked && (_frame < job->due || taken >= TakenInAFrame))) return false;
        taken += std::int64_t(job->pixels.width) * job->pixels.height;
        constexpr std::uint8_t nothing[4] = {};
        if (job->pixels.rgba.empty()) Log->Error("The picture '" + job->name + "' can't be drawn");
        job->place = job->pixels.rgba.empty() ? Add(1, 1, nothing)
                                              : AddWithEdges(job->pixels.width, job->pixels.height, job->pixels.rgba);
        if (Entry* entry = At(job->place)) {
            entry->shape = job->shape;
            if (job->isKept) entry->keptUntil = _frame + KeptFrames;
        }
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

void Atlas::Lack(const Picture& picture) {
    // The same pictures are small on larger screens.
    const int small = 256 * std::max(Screen->Height(), 720) / 720;
    for (auto& size : picture._drawn)
        if (size.job && size.width * size.height <= small * small && !std::exchange(size.job->isLacked, true))
            _lacked.push_back(size.job);
}

bool Atlas::DrawLacked() {
    if (_lacked.empty()) return false;
    for (auto& job : _lacked) job->Draw();
    for (auto& job : _lacked) job->done.wait(false);
    _lacked.clear();
    Collect();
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
    // What lies in pages costs nothing until others need the room.
    if (_frame % 10 == 0) {
        Drop(Ages[0], true);
        DropLarge();
        if (_pages.size() <= UsualPages()) MoveToPages();
    }
}

void Atlas::MakeRoom() {
    Drop(1);
    // What is left needs few pages.
    auto pages = std::exchange(_pages, {});
    auto entries = _entries;
    for (Entry& entry : _entries) {
        if (entry.page < 0 || Put(entry)) continue;
        _pages.emplace_back();
        Put(entry);
    }
    auto textures = TheGraphics->MakeTextures(PageSize, PageSize, int(_pages.size()));
    if (textures.size() < _pages.size()) {
        _pages = std::move(pages);
        _entries = std::move(entries);
        return;
    }
    for (std::size_t i = 0; i < textures.size(); i++) _pages[i].texture = textures[i];
    for (std::size_t i = 0; i < entries.size(); i++) {
        Entry &from = entries[i], &to = _entries[i];
        if (to.page < 0) continue;
        to.texture = textures[std::size_t(to.page)];
        Copy(from, to);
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

void Atlas::Copy(const Entry& from, const Entry& to) {
    TheGraphics->Copy(*from.texture, from.x - Gap, from.y - Gap, from.width + 2 * Gap, from.height + 2 * Gap,
                      *to.texture, to.x - Gap, to.y - Gap);
}

// What found no room on the pages costs a draw call, so it goes there once there is some, one after the other.
void Atlas::MoveToPages() {
    for (std::size_t i = 0; i < _entries.size(); i++) {
        Entry& entry = _entries[_tried++ % _entries.size()];
        if (!entry.texture || entry.page >= 0 || entry.IsLarge()) continue;
        Entry before = entry;
        if (!Put(entry)) return Drop(Ages[0]);
        return Copy(before, entry);
    }
}

// The chip that held the pictures is gone, and all are drawn anew.
void Atlas::Forget() {
    for (Entry& entry : _entries)
        if (entry.texture) Remove(entry);
    _pages.clear();
}

bool Atlas::HasMuch() const {
    // In screens full, and on small screens in pages: these need nearly as many as large ones.
    constexpr double much = 11, pages = 20;
    double pixels = double(_pages.size()) * PageArea;
    for (auto& entry : _entries)
        if (entry.texture && entry.page < 0) pixels += double(entry.width) * entry.height;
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
        if (entry.texture && entry.shown + unseenFrames < _frame && (entry.keptUntil < _frame || unseenFrames < 2) &&
            !(onlyLarge && entry.page >= 0))
            Remove(entry);
}

void Atlas::Remove(Entry& entry) {
    if (entry.page >= 0)
        _pages[std::size_t(entry.page)].Turn(entry.x - Gap, entry.y - Gap, entry.width + 2 * Gap,
                                             entry.height + 2 * Gap);
    entry.page = -1;
    entry.texture = nullptr;
    _free.push_back(std::uint32_t(&entry - _entries.data()));
}

void Atlas::Drop(const Picture& picture) {
    for (auto& size : picture._drawn)
        if (Entry* entry = At(size.job ? size.job->place : size.place)) Remove(*entry);
}
}
