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
// Larger pictures get a texture of their own. All others lie in pages of one size, which are layers of one texture, so
// that what is drawn in turns from several pages still goes in one draw call.
constexpr int PageSize = 2048, LargestInPage = 1024;

// How much of a page its pictures can cover.
constexpr double Fill = 0.8;

// How many pixels are moved in a frame when all is packed anew. To move a picture takes as long as so many pixels more.
constexpr std::int64_t MovedInAFrame = 1024 * 1024, CostOfAMove = 8192;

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
    std::atomic<bool> done = false;

    // Whether a frame has taken it in. Frames that nobody sees take in none.
    bool isTaken = false;

    Atlas::Place place = 0;
};

struct DrawnAhead : Pending {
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
    std::uint32_t use = 0, shown = 0;
};

// All that the shared pages hold goes to new ones. Until the last of it is there, the old ones are drawn from, and none of
// it is dropped.
struct Atlas::Move {
    struct Step {
        std::uint32_t entry;
        Page* page;
        int x, y;
    };
    std::vector<std::unique_ptr<Page>> pages;
    std::vector<Step> steps;
    std::size_t done = 0;

    // What was added later has no step yet.
    std::uint32_t lastUse = 0;
};

// Places of an earlier run must not be taken for present ones.
Atlas::Atlas() : _uses(GlobalBase::Run() << 20) { App->LowMemory.Register(this, &Atlas::MakeRoom); }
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
        if (isShared && !entry.page && page->isShared && page->Fit(width, height, entry.x, entry.y))
            entry.page = page.get();
    if (!entry.page) {
        int pageWidth = isShared ? PageSize : width, pageHeight = isShared ? PageSize : height;
        auto texture = isShared ? TheGraphics->MakeTextures(pageWidth, pageHeight, 1)[0]
                                : TheGraphics->MakeTexture(pageWidth, pageHeight);
        _isScattered |= isShared && std::ranges::any_of(_pages, &Page::isShared);
        _pages.push_back(std::make_unique<Page>(std::move(texture), pageWidth, pageHeight, isShared));
        entry.page = _pages.back().get();
        entry.page->Fit(width, height, entry.x, entry.y);
    }
    entry.x += Gap;
    entry.y += Gap;
    return true;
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
    auto* texture = entry->page->texture.get();
    // The picture's rows run from the top.
    float width = float(texture->Width()), height = float(texture->Height());
    return {texture, float(entry->x) / width, float(entry->y + entry->height) / height,
            float(entry->x + entry->width) / width, float(entry->y) / height};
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
    float scale = pixelsPerDesignPixel;
    if (inSteps) {
        // A tenth too large is not to be seen, and specks in the distance share one drawing.
        constexpr float speck = 16;
        float least = speck / std::max(picture._size.x, picture._size.y);
        scale = std::exp2(std::ceil(std::log2(std::max(scale * 0.9f, least))));
    }
    // Many things come in small and grow at once, so the first drawing is a larger one.
    if (picture._drawn.empty() && !Exact) scale = std::max(scale, float(Screen->Height()) / 720 / 2);
    DrawnSize& wanted = Wanted(picture, scale);
    if (wanted.asked != _frame) wanted.times = wanted.asked + 1 == _frame ? wanted.times + 1 : 1;
    wanted.asked = _frame;

    // What changes its size in every frame makes do with a near one, or one a step below. At rest it gets its own.
    float least = inSteps ? 0.48f * picture._size.x * pixelsPerDesignPixel : 0.7f * float(wanted.width);
    auto isLargeEnough = [&](const DrawnSize& size) { return float(size.width) >= least; };

    // The smallest that is not too small is the best, or else the largest.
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
        if (best && best->width < wanted.width)
            isBetter = size.width > best->width;
        else if (best)
            isBetter = size.width >= wanted.width && size.width < best->width;
        if (isBetter) best = &size;
    }
    // Another one may be as wide and a little lower.
    if (At(wanted.place)) best = &wanted;

    // What breathes passes slowly through sizes that nobody can tell apart.
    auto isAlike = [](int a, int b) { return std::abs(a - b) <= 1 + b / 32; };
    bool isNear = best && isAlike(best->width, wanted.width) && isAlike(best->height, wanted.height);
    bool isAtRest = wanted.times >= (isNear ? 60 : 3);

    bool isMissed = !best || !isLargeEnough(*best);
    bool needed = Exact || (!isDrawing && (isMissed || isAtRest));
    if (best != &wanted && needed && !wanted.job) wanted.job = Order(picture, wanted.width, wanted.height);
    _missed += isMissed;
    return best ? Find(best->place) : PictureOnChip();
}

std::shared_ptr<Pending> Atlas::DrawAhead(const std::vector<WantedPicture>& pictures,
                                          std::vector<std::shared_ptr<const Asset>> assets) {
    auto ahead = std::make_shared<DrawnAhead>();
    ahead->assets = std::move(assets);
    if (!TheGraphics->IsOpen()) return ahead;
    for (auto& [picture, pixelsPerDesignPixel] : pictures) {
        if (!picture->_drawing) continue;
        DrawnSize& wanted = Wanted(*picture, pixelsPerDesignPixel);
        auto job = wanted.job;
        if (!job && At(wanted.place)) {
            job = std::make_shared<DrawJob>();
            job->place = wanted.place;
            job->done = job->isTaken = true;
        }
        if (!job) job = wanted.job = Order(*picture, wanted.width, wanted.height);
        ahead->jobs.push_back(std::move(job));
    }
    _ahead.push_back(ahead);
    return ahead;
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
    if (_move) return GoOnMoving(MovedInAFrame);
    // The new pages come at once, which may take longer than a frame. So that waits while a finger moves something.
    bool isTouched = !Input->Held().empty() || !Input->Touches().empty();
    bool isDue = (_isScattered && _jobs.empty()) || (_frame % KeptFrames == 0 && _pages.size() > 1);
    if (isDue && !isTouched) Drop(KeptFrames);
}
void Atlas::MakeRoom() {
    // A move that has begun is given up: its pages were made for far more than stays now.
    if (std::exchange(_move, nullptr)) _isScattered = true;
    Drop(1);
    while (_move) GoOnMoving(std::numeric_limits<std::int64_t>::max());
}

// The chip that held the pictures is gone, and all are drawn anew.
void Atlas::Forget() {
    _move = nullptr;
    _pages.clear();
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
    std::int64_t area = 0;
    for (std::uint32_t i = 0; i < _entries.size(); i++) {
        Entry& entry = _entries[i];
        if (!entry.page) continue;
        if (entry.shown + unseenFrames < _frame) {
            if (!entry.page->isShared) std::erase_if(_pages, [&](auto& page) { return page.get() == entry.page; });
            entry.page = nullptr;
            _free.push_back(i);
        } else if (entry.page->isShared) {
            area += std::int64_t(entry.width + 2 * Gap) * (entry.height + 2 * Gap);
        }
    }
    auto pages = std::ranges::count_if(_pages, &Page::isShared);
    // A single page is not worth a move, unless memory is low.
    int spare = unseenFrames > 1 ? 1 : 0;
    if (std::exchange(_isScattered, false) || pages > PagesFor(area) + spare) BeginMove(area);
}

// With some room for what comes next.
int Atlas::PagesFor(std::int64_t area) { return int(double(area) / Fill / PageSize / PageSize + 0.25) + 1; }

void Atlas::BeginMove(std::int64_t area) {
    _move = std::make_unique<Move>();
    auto& pages = _move->pages;
    for (int i = 0; i < PagesFor(area); i++) pages.push_back(std::make_unique<Page>(nullptr, PageSize, PageSize, true));
    PlanMove();
    auto textures = TheGraphics->MakeTextures(PageSize, PageSize, int(pages.size()));
    for (std::size_t i = 0; i < pages.size(); i++) pages[i]->texture = textures[i];
}

// Finds a new place for whatever has none yet. The highest come first, so that little room is lost.
void Atlas::PlanMove() {
    auto& [pages, steps, done, lastUse] = *_move;
    auto first = std::ptrdiff_t(steps.size());
    for (std::uint32_t i = 0; i < _entries.size(); i++) {
        Entry& entry = _entries[i];
        if (entry.page && entry.page->isShared && entry.use > lastUse) steps.push_back({i, nullptr, 0, 0});
    }
    lastUse = _uses;
    std::sort(steps.begin() + first, steps.end(), [this](const Move::Step& a, const Move::Step& b) {
        int left = _entries[a.entry].height, right = _entries[b.entry].height;
        return left != right ? left > right : a.entry < b.entry;
    });
    for (std::size_t i = std::size_t(first); i < steps.size(); i++) {
        auto& step = steps[i];
        int width = _entries[step.entry].width + 2 * Gap, height = _entries[step.entry].height + 2 * Gap;
        auto fits = [&](auto& page) { return page->Fit(width, height, step.x, step.y); };
        auto page = std::ranges::find_if(pages, fits);
        // Once their texture is made, the pages are as many as they are. What finds no room then waits for the next move.
        if (page == pages.end() && !pages[0]->texture) {
            pages.push_back(std::make_unique<Page>(nullptr, PageSize, PageSize, true));
            fits(pages.back());
            page = pages.end() - 1;
        }
        if (page != pages.end()) step.page = page->get();
    }
    std::erase_if(steps, [](auto& step) { return !step.page; });
}

void Atlas::GoOnMoving(std::int64_t mostPixels) {
    auto& [pages, steps, done, lastUse] = *_move;
    for (; done < steps.size() && mostPixels > 0; done++) {
        auto& step = steps[done];
        const Entry& entry = _entries[step.entry];
        int width = entry.width + 2 * Gap, height = entry.height + 2 * Gap;
        TheGraphics->Copy(*entry.page->texture, entry.x - Gap, entry.y - Gap, width, height, *step.page->texture,
                          step.x, step.y);
        mostPixels -= std::int64_t(width) * height + CostOfAMove;
    }
    if (done < steps.size()) return;
    PlanMove();
    if (done == steps.size()) EndMove();
}

void Atlas::EndMove() {
    auto move = std::move(_move);
    for (auto& step : move->steps) {
        Entry& entry = _entries[step.entry];
        entry.page = step.page;
        entry.x = step.x + Gap;
        entry.y = step.y + Gap;
    }
    std::erase_if(_pages, [this](auto& page) {
        return page->isShared && std::ranges::none_of(_entries, [&](auto& entry) { return entry.page == page.get(); });
    });
    _isScattered = std::ranges::any_of(_pages, &Page::isShared);
    _pages.insert(_pages.begin(), std::move_iterator(move->pages.begin()), std::move_iterator(move->pages.end()));
}
}
