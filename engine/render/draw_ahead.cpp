/*
 * Works out which pictures a set of assets will show and how large, and hands that list to the
 * atlas. A PictureSearch follows the assets from one to the next; each template it meets is built
 * as a tree, painted with the search itself as the painter, and discarded. Renderers thus ask
 * Prepare for their pictures just as they would ask a real painter, and each request becomes an
 * entry in found, while triangles and masks go nowhere.
 */
#include "engine/render/draw_ahead.h"
#include "engine/animation/controller.h"
#include "engine/base/log.h"
#include "engine/render/atlas.h"
#include "engine/render/chip/graphics.h"
#include "engine/scene/build.h"
#include "engine/scene/tree_copy.h"
#include "engine/ui/canvas.h"

#include <algorithm>
#include <span>
#include <unordered_map>
#include <unordered_set>

namespace engine {

namespace {

// Finds the pictures that belong to assets, and how large they will be. It paints the trees of templates without
// showing anything.
class PictureSearch final : private Painter {
public:
    explicit PictureSearch(SeenFrom from) : _from(from) {}
    // Assets may name one another in a circle. What is in _known already isn't followed again,
    // which ends it.
    void Add(const Asset& asset) {
        if (!_known.insert(&asset).second) return;
        if (auto* picture = dynamic_cast<const Picture*>(&asset)) Want(*picture, _from.scale * PixelsPerDesignPixel());
        if (auto* made = dynamic_cast<const Template*>(&asset)) AddTree(*made);
        if (auto* controller = dynamic_cast<const Controller*>(&asset))
            for (auto& clip : controller->Clips())
                if (clip) Add(*clip);
        if (auto* clip = dynamic_cast<const Clip*>(&asset))
            for (auto& swap : clip->Swaps)
                if (swap.picture) Add(*swap.picture);
    }
    std::vector<WantedPicture> found;

private:
    // Of what is shown at its own size.
    static float PixelsPerDesignPixel() { return float(Screen->Height()) / 720; }

    void Want(const Picture& picture, float pixelsPerDesignPixel) {
        // In perspective the size on the screen depends on where the camera stands, so the size
        // handed in is dropped for the bare scale.
        bool inWorld = _from.inPerspective && !_isInCanvas;
        found.push_back({&picture, inWorld ? _from.scale : pixelsPerDesignPixel, inWorld});
    }

    void AddTree(const Template& from) {
        SceneObject* screen = build::Object("Screen", nullptr);
        // The canvas has to be above the tree before it is painted: whether a renderer finds one
        // above it decides which scale it gets below.
        if (from.Root().Find<UIRect>()) {
            auto* canvas = static_cast<Canvas*>(build::Part(*screen, *Type::Find("Canvas")));
            canvas->ReferenceSize = {1280, 720};
            canvas->ShowAll = true;
        }
        SceneObject* tree = from.Plan().Make(from.Name(), screen);
        for (auto& canvas : screen->FindAllBelow<Canvas>(Self::Include, Hidden::Include)) {
            // The tree is discarded afterwards, so its canvases can be changed at will. Fit comes
            // last, when mode and UIRect are settled.
            canvas->Mode = CanvasMode::Overlay;
            if (!canvas->Object().Find<UIRect>()) build::Part(canvas->Object(), *Type::Find("UIRect"));
            canvas->Fit();
        }
        std::size_t before = found.size();
        for (auto& renderer : tree->FindAllBelow<Renderer>(Self::Include, Hidden::Include)) {
            _isInCanvas = bool(renderer->Object().FindAbove<Canvas>());
            // Outside a canvas a unit is 100 design pixels: on a screen 1080 high and at scale 1
            // that makes 100 * 1080 / 720 = 150 pixels.
            _pixelsPerUnit = _isInCanvas ? 1 : 100 * _from.scale * PixelsPerDesignPixel();
            Guard("looking for pictures", [&] { renderer->Paint(*this); });
        }
        // Done before the fields below are followed, so that only the entries of this tree are
        // compared. Templates found there do it for themselves.
        if (!from.Root().Find<UIRect>() && !_from.inPerspective) ShareSizes(std::span(found).subspan(before));
        build::Discard(*screen);
        // What is not to be seen yet: pictures of pressed buttons, rows of lists, clips.
        VisitAssetFields(from.Root(), [this](void* reference, const Kind& kind, auto&) {
            Add(*static_cast<const Asset*>(kind.Target(reference)));
        });
    }

    // A wood has each of its trees in a size of its own. The largest stands for all until a camera asks for others.
    static void ShareSizes(std::span<WantedPicture> pictures) {
        // Sizes of 0.8, 1, 1, 1.2 and 1.5 for one picture all become 1.5. Were there only four of
        // them, each would stay.
        constexpr int many = 5;
        struct Sizes {
            int count = 0;
            float largest = 0;
        };
        std::unordered_map<const Picture*, Sizes> sizes;
        for (auto& [picture, size, inWorld] : pictures) {
            auto& all = sizes[picture];
            all.count++;
            all.largest = std::max(all.largest, size);
        }
        for (auto& [picture, size, inWorld] : pictures)
            if (auto& all = sizes[picture]; all.count >= many) size = all.largest;
    }

    // No camera, and nothing counts as out of sight, so that renderers ask for their pictures
    // wherever they stand.
    const Camera* View() const override { return nullptr; }
    float PixelsPerUnit(Vector3) const override { return _pixelsPerUnit; }
    bool Sees(const Bounds&) const override { return true; }
    PictureOnChip Prepare(const Picture& picture, float pixelsPerDesignPixel) override {
        // The tree has told the size of this picture. Marking it keeps Add from listing it again
        // at the general size when a field names it too.
        _known.insert(&picture);
        // What begins at a size of nothing will grow, and what is huge without a canvas stands in other units than those
        // of the world.
        bool isHuge = !_isInCanvas && pixelsPerDesignPixel > 10 * PixelsPerDesignPixel();
        // On a screen 1080 high, a size up to 0.01, or one above 15 outside a canvas, is replaced
        // by 1.5.
        bool isLikely = pixelsPerDesignPixel > 0.01f && !isHuge;
        Want(picture, isLikely ? pixelsPerDesignPixel : PixelsPerDesignPixel());
        return {};
    }
    void Triangles(const Material*, const Texture*, std::span<const Vertex>, std::span<const std::uint16_t>) override {}
    void BeginMask() override {}
    void EndMask() override {}
    void PopMask() override {}

    SeenFrom _from;
    float _pixelsPerUnit = 1;
    bool _isInCanvas = false;
    std::unordered_set<const Asset*> _known;
};

}

// Without an open chip nothing is searched, and the atlas gets an empty list along with the
// assets. Null assets are passed over in the search.
std::shared_ptr<Pending> DrawAhead(const std::vector<std::shared_ptr<Asset>>& assets, SeenFrom from) {
    PictureSearch search(from);
    if (TheGraphics->IsOpen())
        for (auto& asset : assets)
            if (asset) search.Add(*asset);
    return TheAtlas->DrawAhead(search.found, {assets.begin(), assets.end()});
}

std::shared_ptr<Pending> DrawAhead(std::string_view path, ResourceStore::Asker asker) {
    // A template at this path goes before a picture; the picture is loaded only when there is
    // none.
    std::shared_ptr<Asset> asset = Resources->Peek<Template>(path);
    if (!asset) asset = Resources->Load<Picture>(path, asker);
    return DrawAhead({asset});
}

void LearnAhead(const Material& material, bool hasPicture) { TheGraphics->Prepare(material, hasPicture); }
}
