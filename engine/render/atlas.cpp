#include "engine/render/atlas.h"
#include "engine/base/log.h"
#include "engine/base/work.h"
#include "engine/input/input.h"
#include "engine/platform/app.h"
#include "engine/render/chip/graphics.h"
#include "engine/render/drawing.h"
#include "engine/render/picture.h"

namespace engine {

namespace {
// Larger pictures get a texture of their own. All others lie in pages of one size.
constexpr int PageWidth = 1024, PageHeight = 2048, LargestInPage = PageWidth;
constexpr std::int64_t PageArea = std::int64_t(PageWidth) * PageHeight;

// How much of a page its pictures can cover.
constexpr double Fill = 0.8;

// How many pixels are copied in a frame. To copy a picture takes as long as so many pixels more.
constexpr std::int64_t CopiedInAFrame = 1024 * 1024, CostOfACopy = 8192;

// The least time until the next layer of the sheet is begun, so that more than fits is not copied again and again.
constexpr std::uint32_t FramesOfALayer = 10;

// The sheet grows when so many frames in a row have shown more than it can take.
constexpr int FullFrames = 60;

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

bool IsSolid(const std::vector<std::uint8_t>& rgba) {
    for (std::size_t alpha = 3; alpha < rgba.size(); alpha += 4)
        if (rgba[alpha] != 255) return false;
    return true;
}

// With a pixel around it, since pictures are drawn smoothly.
Rect FilledPart(const Pixels& pixels) {
    int left = pixels.width, right = 0, top = pixels.height, bottom = 0;
    for (int y = 0; y < pixels.height; y++)
        for (int x = 0; x < pixels.width; x++) {
            if (!pixels.rgba[(std::size_t(y) * std::size_t(pixels.width) + std::size_t(x)) * 4 + 3]) continue;
            left = std::min(left, x - 1);
            right = std::max(right, x + 2);
            top = std::min(top, y - 1);
            bottom = std::max(bottom, y + 2);
        }
    if (left >= right) return {0, 0, 1, 1};
    auto share = [](int pixel, int all) { return std::clamp(float(pixel) / float(all), 0.f, 1.f); };
    float x = share(left, pixels.width), y = share(pixels.height - bottom, pixels.height);
    return {x, y, share(right, pixels.width) - x, share(pixels.height - top, pixels.height) - y};
}

// How long a picture stays after it was last shown.
constexpr std::uint32_t KeptFrames = 300;

// How many pixels a frame takes in before it leaves the rest to the next one. A film's pictures come in large numbers.
constexpr std::int64_t TakenInAFrame = 1024 * 1024;
}

struct DrawJob {
    std::shared_ptr<const Drawing> drawing;
    std::string name;
    int width, height;

    // With its edges.
    Pixels pixels;

    // Whether nothing shows through it.
    bool isSolid = false;

    Rect filled;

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

// Free room is everything above a skyline, which is made of steps from left to right.
struct Atlas::Page {
    std::shared_ptr<Texture> texture;
    struct Step {
        int x, y, width;
    };
    std::vector<Step> steps;
    bool isShared;

    // Its pictures are going to another page, so it takes no new ones.
    bool isLeft = false;

    // What its pictures cover.
    std::int64_t area = 0;

    Page(std::shared_ptr<Texture> texture, int width, int height, bool isShared)
        : texture(std::move(texture)), steps{{0, 0, width}}, isShared(isShared), _height(height) {}

    bool Fit(int width, int height, int& x, int& y) {
        std::size_t best = steps.size();
        int bestTop = _height + 1;
        for (std::size_t i = 0; i < steps.size(); i++) {
            int top = 0, room = 0;
            for (std::size_t next = i; next < steps.size() && room < width; next++) {
                top = std::max(top, steps[next].y);
                room += steps[next].width;
            }
            if (room >= width && top + height < bestTop) {
                best = i;
                bestTop = top + height;
            }
        }
        if (best == steps.size()) return false;
        x = steps[best].x;
        y = bestTop - height;
        steps.insert(steps.begin() + std::ptrdiff_t(best), {x, bestTop, width});
        for (std::size_t next = best + 1; next < steps.size();) {
            int covered = x + width - steps[next].x;
            if (covered <= 0) break;
            if (covered < steps[next].width) {
                steps[next].x += covered;
                steps[next].width -= covered;
                break;
            }
            steps.erase(steps.begin() + std::ptrdiff_t(next));
        }
        return true;
    }

private:
    int _height;
};

struct Atlas::Entry {
    // Null when the entry is free.
    Page* page = nullptr;

    int x = 0, y = 0, width = 0, height = 0;
    bool isSolid = false;
    Rect filled;
    std::uint32_t use = 0, shown = 0;

    // The layer of the sheet that has a copy, and where.
    Page* layer = nullptr;
    int layerX = 0, layerY = 0;

    // The last frame that wanted to copy it.
    std::uint32_t tried = 0;

    std::int64_t Area() const { return std::int64_t(width + 2 * Gap) * (height + 2 * Gap); }
};

// What several pages hold goes to a new one. Each picture is drawn from there as soon as it has come.
struct Atlas::Move {
    struct Step {
        std::uint32_t entry, use;
        int x, y;
    };
    Page* to = nullptr;
    std::vector<Step> steps;
    std::size_t done = 0;
};

// Places of an earlier run must not be taken for present ones.
Atlas::Atlas() : _uses(GlobalBase::Run() << 20) {
    App->LowMemory.Register(this, &Atlas::MakeRoom);
    App->PauseChanged.Register(this, &Atlas::Rest);
}
Atlas::~Atlas() = default;

bool Atlas::Put(Entry& entry, int width, int height) {
    entry.width = width;
    entry.height = height;
    width += 2 * Gap;
    height += 2 * Gap;
    if (width > TheGraphics->MaxTextureSize() || height > TheGraphics->MaxTextureSize()) return false;
    bool isShared = width <= LargestInPage && height <= LargestInPage;
    entry.page = nullptr;
    for (auto& page : _pages)
        if (isShared && !entry.page && page->isShared && !page->isLeft && page->Fit(width, height, entry.x, entry.y))
            entry.page = page.get();
    if (!entry.page) {
        _hasGrown |= isShared;
        entry.page = isShared ? AddPage() : AddPage(width, height, false);
        entry.page->Fit(width, height, entry.x, entry.y);
    }
    entry.x += Gap;
    entry.y += Gap;
    entry.page->area += entry.Area();
    return true;
}

Atlas::Page* Atlas::AddPage() { return AddPage(PageWidth, PageHeight, true); }
Atlas::Page* Atlas::AddPage(int width, int height, bool isShared) {
    auto texture = isShared ? TheGraphics->MakeTextures(width, height, 1)[0] : TheGraphics->MakeTexture(width, height);
    return _pages.emplace_back(std::make_unique<Page>(std::move(texture), width, height, isShared)).get();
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
    std::uint32_t index = _free.back();
    Entry& entry = _entries[index];
    if (!Put(entry, width, height)) return 0;
    _free.pop_back();
    entry.use = ++_uses;
    entry.shown = _frame;
    entry.layer = nullptr;
    entry.isSolid = false;
    entry.filled = {0, 0, 1, 1};
    TheGraphics->Write(*entry.page->texture, entry.x - Gap, entry.y - Gap, width + 2 * Gap, height + 2 * Gap,
                       pixels.data());
    return Place(entry.use) << 32 | (index + 1);
}

Atlas::Entry* Atlas::At(Place place) {
    std::uint32_t index = std::uint32_t(place) - 1;
    bool isThere = place && index < _entries.size() && _entries[index].page && _entries[index].use == place >> 32;
    return isThere ? &_entries[index] : nullptr;
}

PictureOnChip Atlas::Find(Place place) {
    Entry* entry = At(place);
    if (!entry) return {};
    entry->shown = _frame;
    if (entry->page->isShared && !_sheet.empty()) BringToSheet(*entry);
    auto* texture = (entry->layer ? entry->layer : entry->page)->texture.get();
    int x = entry->layer ? entry->layerX : entry->x, y = entry->layer ? entry->layerY : entry->y;
    // The picture's rows run from the top.
    float width = float(texture->Width()), height = float(texture->Height());
    return {texture,
            float(x) / width,
            float(y + entry->height) / height,
            float(x + entry->width) / width,
            float(y) / height,
            entry->isSolid,
            entry->filled};
}

// What is larger than the screen is seen in part only, so a drawing of some screens full of pixels is sharp enough.
// Without this limit, rays of light that cross a whole phone would take a gigabyte.
float Atlas::Useful(const Picture& picture, float scale) {
    if (!picture._drawing->AnySize() || picture._drawing->isSoft) return 1;
    constexpr float screens = 4, least = LargestInPage * LargestInPage;
    float most = std::max(screens * float(Screen->Width()) * float(Screen->Height()), least);
    float longest = float(TheGraphics->MaxTextureSize() - 2 * Gap) / std::max(picture._size.x, picture._size.y);
    return std::min({scale, longest, std::sqrt(most / (picture._size.x * picture._size.y))});
}

// A tenth too large is not to be seen, and specks in the distance share one drawing.
float Atlas::Step(const Picture& picture, float scale) {
    constexpr float speck = 16;
    float least = speck / std::max(picture._size.x, picture._size.y);
    return std::exp2(std::ceil(std::log2(std::max(scale * 0.9f, least))));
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
    if (!isThere && !Exact) scale = std::max(scale, float(Screen->Height()) / 720 / 2);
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
    for (auto& size : picture._drawn) {
        if (size.job && size.job->place) {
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

    bool isMissed = !best || !isLargeEnough(*best);
    bool needed = Exact || (!isDrawing && (isMissed || isAtRest));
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
            job->isSolid = IsSolid(job->pixels.rgba);
            job->filled = FilledPart(drawn);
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
        if (Entry* entry = At(job->place)) {
            entry->isSolid = job->isSolid;
            entry->filled = job->filled;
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

PictureOnChip Atlas::White() {
    constexpr int size = 3;
    if (!At(_white)) _white = Add(size, size, std::vector<std::uint8_t>(size * size * 4, 255).data());
    return Find(_white);
}

void Atlas::BeginFrame() {
    _frame++;
    if (std::exchange(_opening, TheGraphics->Openings()) != TheGraphics->Openings()) Forget();
    // New textures may take longer than a frame. So they wait while a finger moves something.
    bool isTouched = !Input->Held().empty() || !Input->Touches().empty();
    FitSheet(isTouched);
    _copied = 0;
    Collect();
    if (_move) return GoOnMoving(CopiedInAFrame);
    bool isDue = (_hasGrown && _jobs.empty()) || _frame % KeptFrames == 0;
    if (!isDue || _pages.size() < 2) return;
    _hasGrown = false;
    Drop(KeptFrames);
    if (!isTouched) BeginMove(1);
}

void Atlas::MakeRoom() {
    EndMove();
    Drop(1);
    while (BeginMove(0)) GoOnMoving(std::numeric_limits<std::int64_t>::max());
    ClearSheet();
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
    _move = nullptr;
    _pages.clear();
    ClearSheet();
    for (std::uint32_t i = 0; i < _entries.size(); i++)
        if (std::exchange(_entries[i].page, nullptr)) _free.push_back(i);
}

void Atlas::Drop(std::uint32_t unseenFrames) {
    std::erase_if(_ahead, [this](auto& held) {
        auto ahead = held.lock();
        if (!ahead) return true;
        for (auto& job : ahead->jobs)
            if (Entry* entry = At(job->place)) entry->shown = _frame;
        return false;
    });
    for (auto& entry : _entries)
        if (entry.page && entry.shown + unseenFrames < _frame) Remove(entry);
    std::erase_if(_pages, [](auto& page) { return !page->area; });
}

void Atlas::Remove(Entry& entry) {
    entry.page->area -= entry.Area();
    entry.page = entry.layer = nullptr;
    _free.push_back(std::uint32_t(&entry - _entries.data()));
}

void Atlas::Drop(const Picture& picture) {
    for (auto& size : picture._drawn) {
        Entry* entry = At(size.job ? size.job->place : size.place);
        if (!entry) continue;
        Page* page = entry->page;
        Remove(*entry);
        if (!page->isShared) std::erase_if(_pages, [page](auto& each) { return each.get() == page; });
    }
}

// ---- The sheet

Atlas::Page* Atlas::OldestLayer() const {
    return _sheet.empty() ? nullptr : _sheet[(_layer + 1) % _sheet.size()].get();
}

// One layer after another is filled. What is still shown from the oldest one is copied again, so that nothing needs it any
// more when its turn comes.
void Atlas::BringToSheet(Entry& entry) {
    if ((entry.layer && entry.layer != OldestLayer()) || std::exchange(entry.tried, _frame) == _frame) return;
    int width = entry.width + 2 * Gap, height = entry.height + 2 * Gap, x = 0, y = 0;
    bool hasTime = _copied < CopiedInAFrame;
    if (hasTime &&
        (_sheet[_layer]->Fit(width, height, x, y) || (TurnSheet() && _sheet[_layer]->Fit(width, height, x, y)))) {
        _copied += Copy(entry, *_sheet[_layer], x, y);
        entry.layer = _sheet[_layer].get();
        entry.layerX = x + Gap;
        entry.layerY = y + Gap;
        return;
    }
    if (entry.layer) _oldestShown = _frame;
    _isFull |= hasTime;
}

// Goes on with the oldest layer, unless it was needed just now.
bool Atlas::TurnSheet() {
    Page* oldest = OldestLayer();
    bool isNew = oldest->steps.size() == 1 && !oldest->steps[0].y;
    if (_oldestShown + 1 >= _frame || (!isNew && _turned + FramesOfALayer > _frame)) return false;
    _turned = _frame;
    for (auto& entry : _entries)
        if (entry.layer == oldest) entry.layer = nullptr;
    oldest->steps = {{0, 0, PageWidth}};
    _layer = (_layer + 1) % _sheet.size();
    return true;
}

// For so many times what is shown, with two layers more: one is filled, and one is there to be emptied. Hardly any scene
// shows more than twice the screen.
int Atlas::LayersFor(double times) const {
    std::int64_t area = 0;
    for (auto& entry : _entries)
        if (entry.page && entry.page->isShared && entry.shown + 1 >= _frame) area += entry.Area();
    auto layers = [](double pixels) { return int(std::ceil(pixels / double(PageArea))); };
    int most = 4 + 2 * layers(double(Screen->Width()) * Screen->Height());
    return 2 + std::clamp(layers(times * double(area)), 1, most);
}

void Atlas::FitSheet(bool isTouched) {
    int layers = int(_sheet.size());
    if (!layers && std::ranges::count_if(_pages, &Page::isShared) > 1) return MakeSheet(LayersFor(1));
    _fullFrames = std::exchange(_isFull, false) ? _fullFrames + 1 : 0;
    if (isTouched) return;
    if (_fullFrames >= FullFrames && layers < LayersFor(3)) return MakeSheet(std::max(layers + 1, LayersFor(2)));
    // A level shows less than the world around it.
    if (_frame % KeptFrames == 0 && layers > LayersFor(3)) MakeSheet(LayersFor(2));
}

void Atlas::MakeSheet(int layers) {
    ClearSheet();
    for (auto& texture : TheGraphics->MakeTextures(PageWidth, PageHeight, layers))
        _sheet.push_back(std::make_unique<Page>(texture, PageWidth, PageHeight, true));
}

void Atlas::ClearSheet() {
    for (auto& entry : _entries) entry.layer = nullptr;
    _sheet.clear();
    _layer = 0;
    _fullFrames = 0;
}

std::int64_t Atlas::Copy(const Entry& entry, const Page& to, int x, int y) {
    int width = entry.width + 2 * Gap, height = entry.height + 2 * Gap;
    TheGraphics->Copy(*entry.page->texture, entry.x - Gap, entry.y - Gap, width, height, *to.texture, x, y);
    return entry.Area() + CostOfACopy;
}

// ---- Pages that have become empty in part

// Begins to bring the emptiest pages together in a new one, if there are more than needed and so many to spare.
bool Atlas::BeginMove(int spare) {
    std::vector<Page*> pages;
    std::int64_t area = 0;
    for (auto& page : _pages) {
        if (!page->isShared) continue;
        pages.push_back(page.get());
        area += page->area;
    }
    if (int(pages.size()) <= 1 + int(double(area) / Fill / double(PageArea)) + spare) return false;
    std::ranges::sort(pages, {}, &Page::area);
    std::size_t count = 0;
    for (area = 0; count < pages.size(); count++) {
        area += pages[count]->area;
        if (double(area) > Fill * double(PageArea)) break;
    }
    for (; count > 1; count--) {
        auto move = std::make_unique<Move>();
        if (!Plan(*move, {pages.data(), count})) continue;
        for (std::size_t i = 0; i < count; i++) pages[i]->isLeft = true;
        _move = std::move(move);
        return true;
    }
    return false;
}

// Finds a place for all that the pages hold, or answers that it doesn't fit into one.
bool Atlas::Plan(Move& move, std::span<Page* const> from) {
    for (std::uint32_t i = 0; i < _entries.size(); i++)
        if (_entries[i].page && std::ranges::find(from, _entries[i].page) != from.end())
            move.steps.push_back({i, _entries[i].use, 0, 0});
    std::ranges::sort(move.steps, [this](const Move::Step& a, const Move::Step& b) {
        int left = _entries[a.entry].height, right = _entries[b.entry].height;
        return left != right ? left > right : a.entry < b.entry;
    });
    Page plan(nullptr, PageWidth, PageHeight, true);
    for (auto& step : move.steps) {
        const Entry& entry = _entries[step.entry];
        if (!plan.Fit(entry.width + 2 * Gap, entry.height + 2 * Gap, step.x, step.y)) return false;
    }
    move.to = AddPage();
    move.to->steps = std::move(plan.steps);
    return true;
}

void Atlas::GoOnMoving(std::int64_t mostPixels) {
    auto& [to, steps, done] = *_move;
    for (; done < steps.size() && mostPixels > 0; done++) {
        auto& step = steps[done];
        Entry& entry = _entries[step.entry];
        if (!entry.page || entry.use != step.use) continue;
        mostPixels -= Copy(entry, *to, step.x, step.y);
        entry.page->area -= entry.Area();
        to->area += entry.Area();
        entry.page = to;
        entry.x = step.x + Gap;
        entry.y = step.y + Gap;
    }
    if (done == steps.size()) EndMove();
}

void Atlas::EndMove() {
    if (!std::exchange(_move, nullptr)) return;
    std::erase_if(_pages, [](auto& page) { return page->isLeft && !page->area; });
    for (auto& page : _pages) page->isLeft = false;
    // There may be more to bring together.
    _hasGrown = true;
}
}
