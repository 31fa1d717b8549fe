#include "engine/render/atlas.h"
#include "engine/base/log.h"
#include "engine/base/work.h"
#include "engine/platform/app.h"
#include "engine/render/chip/graphics.h"
#include "engine/render/drawing.h"
#include "engine/render/picture.h"

namespace engine {

namespace {
// Larger pictures get a texture of their own.
constexpr int PageSize = 2048, LargestInPage = 1024;

// What is drawn in turns from several pages costs a draw call each time. So they are joined to one, up to this size.
constexpr int LargestPage = 4096;

// How much of a page its pictures can cover.
constexpr double Fill = 0.8;

// Around each picture its outermost pixels are repeated, so that its edges stay crisp.
constexpr int Gap = 1;

// How long a picture stays after it was last shown.
constexpr std::uint32_t KeptFrames = 300;
}

struct DrawJob {
    std::shared_ptr<const Drawing> drawing;
    std::string name;
    int width, height;
    Pixels pixels;
    std::atomic<bool> done = false;
    Atlas::Place place = 0;
};

struct DrawnAhead : Pending {
    std::vector<std::shared_ptr<const Asset>> assets;
    std::vector<std::shared_ptr<DrawJob>> jobs;
    bool Done() const override {
        return std::ranges::all_of(jobs, [](auto& job) { return job->done.load(); });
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

    Page(int width, int height, bool isShared)
        : texture(TheGraphics->MakeTexture(width, height)), steps{{0, 0, width}}, isShared(isShared) {}

    bool Fit(int width, int height, int& x, int& y) {
        std::size_t best = steps.size();
        int bestTop = texture->Height() + 1;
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
};

struct Atlas::Entry {
    // Null when the entry is free.
    Page* page = nullptr;

    int x = 0, y = 0, width = 0, height = 0;
    std::uint32_t use = 0, shown = 0;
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
        _isScattered |= isShared && !_pages.empty();
        _pages.push_back(std::make_unique<Page>(pageWidth, pageHeight, isShared));
        entry.page = _pages.back().get();
        entry.page->Fit(width, height, entry.x, entry.y);
    }
    entry.x += Gap;
    entry.y += Gap;
    return true;
}

Atlas::Place Atlas::Add(int width, int height, const std::uint8_t* pixels) {
    if (width <= 0 || height <= 0 || !TheGraphics->IsOpen()) return 0;
    if (_free.empty()) {
        _free.push_back(std::uint32_t(_entries.size()));
        _entries.emplace_back();
    }
    std::uint32_t index = _free.back();
    Entry& entry = _entries[index];
    if (!Put(entry, width, height)) return 0;
    _free.pop_back();
    entry.use = ++_uses;
    entry.shown = _frame;

    std::size_t stride = std::size_t(width + 2 * Gap) * 4;
    _padded.resize(stride * std::size_t(height + 2 * Gap));
    for (int y = -Gap; y < height + Gap; y++) {
        const std::uint8_t* from = pixels + std::size_t(std::clamp(y, 0, height - 1)) * std::size_t(width) * 4;
        std::uint8_t* to = _padded.data() + std::size_t(y + Gap) * stride;
        std::memcpy(to, from, 4);
        std::memcpy(to + 4, from, std::size_t(width) * 4);
        std::memcpy(to + stride - 4, from + std::size_t(width - 1) * 4, 4);
    }
    TheGraphics->Write(*entry.page->texture, entry.x - Gap, entry.y - Gap, width + 2 * Gap, height + 2 * Gap,
                       _padded.data());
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
            job->done = true;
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
        job->pixels = job->drawing->Draw(job->width, job->height);
        job->done = true;
        job->done.notify_one();
    };
    RunOnWorker(Nobody, draw, {});
    return job;
}

void Atlas::Collect() {
    std::erase_if(_jobs, [this](const std::shared_ptr<DrawJob>& job) {
        if (!job->done) return false;
        constexpr std::uint8_t nothing[4] = {};
        if (job->pixels.rgba.empty()) Log->Error("The picture '" + job->name + "' can't be drawn");
        job->place = job->pixels.rgba.empty() ? Add(1, 1, nothing)
                                              : Add(job->pixels.width, job->pixels.height, job->pixels.rgba.data());
        job->pixels = {};
        TheGraphics->counts.pictures++;
        return true;
    });
}

bool Atlas::FinishWork() {
    if (_jobs.empty()) return false;
    for (auto& job : _jobs) job->done.wait(false);
    Collect();
    return true;
}

void Atlas::BeginFrame() {
    _frame++;
    Collect();
    bool isLarge = _pages.size() > 1 || (!_pages.empty() && _pages[0]->texture->Width() > PageSize);
    if ((_isScattered && _jobs.empty()) || (_frame % KeptFrames == 0 && isLarge)) Drop(KeptFrames);
}
void Atlas::MakeRoom() { Drop(1); }

void Atlas::Drop(std::uint32_t unseenFrames) {
    std::erase_if(_ahead, [this](auto& held) {
        auto ahead = held.lock();
        if (!ahead) return true;
        for (auto& job : ahead->jobs)
            if (Entry* entry = At(job->place)) entry->shown = _frame;
        return false;
    });
    std::int64_t area = 0, held = 0, pages = 0;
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
    for (auto& page : _pages) {
        if (!page->isShared) continue;
        pages++;
        held += std::int64_t(page->texture->Width()) * page->texture->Height();
    }
    auto [width, height] = PageFor(area);
    std::int64_t size = std::int64_t(width) * height;
    bool isOneEnough = double(area) < Fill * double(size);
    if (isOneEnough ? pages > 1 || held > 2 * size : held > 2 * area) Pack(width, height);
    _isScattered = false;
}

// The smallest page that holds so many pixels, or else the largest.
std::pair<int, int> Atlas::PageFor(std::int64_t area) {
    int largest = std::clamp(TheGraphics->MaxTextureSize(), PageSize, LargestPage), width = PageSize, height = PageSize;
    while (double(area) > Fill * width * height && height < largest) (width > height ? height : width) *= 2;
    return {width, height};
}

// Moves all that is left into a page of that size, and what doesn't fit into further ones.
void Atlas::Pack(int width, int height) {
    std::vector<Entry*> order;
    for (auto& entry : _entries)
        if (entry.page && entry.page->isShared) order.push_back(&entry);
    std::sort(order.begin(), order.end(),
              [](const Entry* a, const Entry* b) { return a->height != b->height ? a->height > b->height : a < b; });
    std::vector<std::unique_ptr<Page>> old;
    for (auto& page : _pages)
        if (page->isShared) old.push_back(std::move(page));
    std::erase(_pages, nullptr);
    if (!order.empty()) _pages.insert(_pages.begin(), std::make_unique<Page>(width, height, true));
    for (Entry* entry : order) {
        Entry from = *entry;
        Put(*entry, from.width, from.height);
        TheGraphics->Copy(*from.page->texture, from.x - Gap, from.y - Gap, from.width + 2 * Gap, from.height + 2 * Gap,
                          *entry->page->texture, entry->x - Gap, entry->y - Gap);
    }
}
}
