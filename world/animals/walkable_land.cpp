/*
 * Surveys the land into a navigation mesh and lays the bridges over it. Survey gathers blocked
 * strokes, ground shapes and decks from the scene, a worker samples them into a bare mesh and one
 * with bridges, and a callback hands the latter to Navigation. The bare mesh is kept, so a bridge
 * that comes later needs only LayBridges and no new survey. Bridges that arrive while a survey
 * runs are noticed by a counter and laid once it is done.
 */
#include "world/walkable_land.h"
#include "effects/standing_picture.h"
#include "engine/base/work.h"
#include "world/scenery/ground.h"
#include "world/stream_loader.h"

using engine::Navigation, engine::NavigationMesh;

static const Register<WalkableLand> walkableLand("WalkableLand");
static const Register<Crossing> crossing("Crossing");

void WalkableLand::Describe(Fields& fields) {
    ENGINE_FIELDS(Area, Margin);
    fields("Survey", &WalkableLand::Survey);
}

namespace {

// Blocked ground, as a stroke of a round brush: x, z and its radius.
struct Stroke {
    Vector3 from, to;
};

// Tells what lies near a place. The land has many things, so each of its larger squares knows those that reach into it.
class Strokes {
public:
    Strokes(const std::vector<Stroke>& strokes, engine::Rect area, float margin)
        : _corner(area.x, area.y), _margin(margin), _columns(int(area.width / Width) + 1),
          _rows(int(area.height / Width) + 1), _near(std::size_t(_columns * _rows)) {
        for (auto& each : strokes) {
            // The reach holds the margin too, so that IsNear can look into a single square. With
            // radius 0.5 and margin 0.6, a stroke is entered in the squares of its bounding box
            // widened by 1.1.
            float reach = std::max(each.from.z, each.to.z) + margin;
            auto [left, low] =
                SquareAt(std::min(each.from.x, each.to.x) - reach, std::min(each.from.y, each.to.y) - reach);
            auto [right, high] =
                SquareAt(std::max(each.from.x, each.to.x) + reach, std::max(each.from.y, each.to.y) + reach);
            for (int row = low; row <= high; row++)
                for (int column = left; column <= right; column++)
                    _near[std::size_t(row * _columns + column)].push_back(each);
        }
    }
    bool IsNear(Vector2 place) const {
        auto [column, row] = SquareAt(place.x, place.y);
        return std::ranges::any_of(_near[std::size_t(row * _columns + column)], [&](const Stroke& each) {
            return InsideStroke(place, each.from, each.to) > -_margin;
        });
    }

private:
    static constexpr float Width = 2;
    std::pair<int, int> SquareAt(float x, float z) const {
        // The clamp keeps the indices valid. An area 5 wide has three columns, 0 to 2, and what
        // lies beyond an edge falls into the outermost square, where the exact test in IsNear
        // still decides.
        return {std::clamp(int((x - _corner.x) / Width), 0, _columns - 1),
                std::clamp(int((z - _corner.y) / Width), 0, _rows - 1)};
    }
    Vector2 _corner;
    float _margin;
    int _columns, _rows;
    std::vector<std::vector<Stroke>> _near;
};

// The ground that a standing picture covers, if it stands at that place.
void AddThing(std::vector<Stroke>& blocked, const SceneObject& thing, Vector3 place) {
    auto sprite = thing.Find<engine::Sprite>();
    if (!sprite || !sprite->Image() || sprite->Image()->Foot() == Vector2()) return;
    Vector2 foot = sprite->Image()->Foot() * (std::abs(thing.WorldScale().x) / 100);
    // A foot of 2 by 0.6 becomes a brush of radius 0.3, drawn from 0.7 left to 0.7 right of the
    // middle, which makes 2 with the round ends. A foot that is deeper than wide becomes a plain
    // circle.
    Vector3 middle(place.x, place.z, foot.y / 2), side(std::max(0.f, foot.x - foot.y) / 2, 0);
    blocked.push_back({middle - side, middle + side});
}

void AddThings(std::vector<Stroke>& blocked) {
    for (auto& picture : engine::FindComponents<StandingPicture>())
        AddThing(blocked, picture->Object(), picture->Object().Position());
}

// What stands in the pieces of the land, whether they are there or not: nobody walks through a wood that is out of sight.
std::vector<Stroke> ThingsOfPieces() {
    std::vector<Stroke> blocked;
    auto loader = engine::FindComponent<StreamLoader>();
    if (!loader) return blocked;
    for (auto& piece : loader->AssetEntry) {
        auto asset = piece.Read();
        if (!asset) continue;
        for (auto& picture : asset->Root().FindAllBelow<StandingPicture>(Self::Include, Hidden::Include)) {
            auto& thing = picture->Object();
            AddThing(blocked, thing, piece.Location.pos + piece.Location.rot * thing.Position());
        }
    }
    return blocked;
}

// A bank hides what is right behind it, so nobody walks there.
void AddBanks(std::vector<Stroke>& blocked, const GroundRecord& land) {
    for (auto& ledge : land.Ledges)
        for (std::size_t i = 1; i < ledge.Line.size(); i++) {
            Vector3 from = ledge.Line[i - 1], to = ledge.Line[i];
            // The brush is moved aside by its own radius, so it touches the line and covers one
            // side only. With z values of 0.4 and 0.6 the reach is 0.375, which blocks up to 0.75
            // from the line.
            float reach = (from.z + to.z) / 2 * 0.75f;
            if (reach > 0.15f) blocked.push_back({{from.x, from.y - reach, reach}, {to.x, to.y - reach, reach}});
        }
}

}

static std::vector<Crossing::Deck> Decks() {
    std::vector<Crossing::Deck> decks;
    for (auto& bridge : engine::FindComponents<Crossing>()) decks.push_back(bridge->PresentDeck());
    return decks;
}

static std::shared_ptr<NavigationMesh> WithBridges(const NavigationMesh& land,
                                                   const std::vector<Crossing::Deck>& decks) {
    std::vector<engine::Rect> places;
    for (auto& deck : decks) places.push_back(deck.Place());
    auto onDeck = [&](Vector2 place) -> std::optional<NavigationMesh::Spot> {
        // Where decks overlap, the first in the list gives the height. A spot on a deck can be
        // walked whatever the land beneath it is like.
        for (auto& deck : decks)
            if (auto height = deck.HeightAt(place)) return NavigationMesh::Spot{*height, true};
        return {};
    };
    return std::make_shared<NavigationMesh>(land.With(places, onDeck));
}

void WalkableLand::Survey() {
    auto ground = Object().Find<Ground>();
    if (!ground || !ground->Land) return;
    auto blocked = ThingsOfPieces();
    AddThings(blocked);
    AddBanks(blocked, *ground->Land);
    engine::Rect area = Area == engine::Rect() ? ground->Land->Area : Area;
    // All that the worker needs, and what it makes.
    struct Work {
        Strokes things;
        GroundShapes shapes;
        std::vector<Crossing::Deck> decks;
        std::shared_ptr<NavigationMesh> land, mesh;
    };
    // All of this is gathered before the worker starts, so that the worker reads neither the scene
    // nor this component.
    auto work = std::make_shared<Work>(Work{Strokes(blocked, area, Margin), ground->PresentShapes(), Decks()});
    auto survey = [work, area, margin = Margin] {
        work->land = std::make_shared<NavigationMesh>(area, 0.25f, [&](Vector2 at) {
            Vector3 place(at.x, 0, at.y);
            // The margin widens the water: at 0.6, a place that is 0.5 away from the stream still
            // counts as wet.
            bool isWet = work->shapes.DistanceInside(place, GroundShapes::Stream) > -margin;
            return NavigationMesh::Spot{work->shapes.HeightAt(place), !isWet && !work->things.IsNear(at)};
        });
        work->mesh = WithBridges(*work->land, work->decks);
    };
    auto use = [this, work, laid = _timesLaid] {
        _surveys--;
        // Kept before LayBridges may run below, as that builds upon it.
        _land = work->land;
        Use(work->mesh);
        // A bridge has come meanwhile.
        if (laid != _timesLaid) LayBridges();
    };
    _surveys++;
    // With a key the last survey is the one that counts.
    engine::RunOnWorker(this, survey, use, std::uint64_t(Object().Id()));
}

void WalkableLand::DrawAhead(const Template& scene) {
    for (auto& ground : scene.Root().FindAllBelow<Ground>())
        engine::RunOnWorker(engine::Nobody, [land = ground->Land] { land->Drawn(); }, {});
}

void WalkableLand::LayBridges() {
    // Counted even while there is no land yet, because this is how a survey under way learns that
    // its decks are out of date.
    _timesLaid++;
    if (_land) Use(WithBridges(*_land, Decks()));
}

void WalkableLand::Use(std::shared_ptr<const NavigationMesh> mesh) {
    _mesh = std::move(mesh);
    _mesh->MakeReady();
    // A land that is disabled keeps the mesh to itself, and OnEnabled hands it over later.
    if (ActiveAndEnabled()) Navigation->Mesh = _mesh;
}

// A land that was hidden comes back with its mesh. One that goes leaves the mesh of another alone.
void WalkableLand::OnEnabled() {
    if (_mesh) Navigation->Mesh = _mesh;
}
void WalkableLand::OnDisabled() {
    if (Navigation->Mesh == _mesh) Navigation->Mesh = nullptr;
}

// ---------------------------------------------------------------------- Bridges

void Crossing::Describe(Fields& fields) { ENGINE_FIELDS(Reach, Height); }

void Crossing::OnEnabled() {
    if (auto land = engine::FindComponent<WalkableLand>()) land->LayBridges();
}

engine::Rect Crossing::Deck::Place() const {
    // The strip does not lie around the middle: in z it runs from 1.02 to 0.42 below it.
    constexpr float behind = 0.72f, width = 0.6f;
    return {middle.x - reach, middle.z - behind - width / 2, 2 * reach, width};
}
std::optional<float> Crossing::Deck::HeightAt(engine::Vector2 place) const {
    if (!Place().Contains(place)) return {};
    // The deck is an arch. With reach 2 and height 0.5, a place 1 away from the middle has a way
    // of 0.5 and is raised by 0.375, while both ends are level with the middle's y.
    float way = std::abs(place.x - middle.x) / reach;
    return middle.y + height * (1 - way * way);
}
