/*
 * Works out where walkers may go. Survey collects the ground under standing pictures and ledges as
 * thick lines, then builds a mesh whose callback tests each spot against the water and these
 * lines. The result goes to the shared Navigation, and disabling the component takes it away
 * again.
 */
#include "world/walkable_land.h"
#include "engine/navigation/navigation_mesh.h"
#include "world/ground.h"
#include "world/standing_picture.h"

using engine::Navigation, engine::NavigationMesh;

static const Register<WalkableLand> walkableLand("WalkableLand");

void WalkableLand::Describe(Fields& fields) {
    fields("Area", Area);
    fields("Margin", Margin);
    fields("Survey", &WalkableLand::Survey);
}

namespace {

// What is nearer to a line than its radius. Places are x and z.
struct Blocked {
    Vector2 from, to;
    float radius;

    bool Holds(Vector2 place, float margin) const {
        Vector2 way = to - from, start = place - from;
        float length = Dot(way, way);
        // The share is where the nearest point lies, 0 at from and 1 at to. A line without length
        // counts as a point, which avoids a division by zero. On the line (0,0) to (4,0), the
        // place (5,1) gives 20/16, clamped to 1, so its distance is that to the end, about 1.41.
        float share = length > 0 ? std::clamp(Dot(start, way) / length, 0.f, 1.f) : 0;
        return Length(start - way * share) < radius + margin;
    }
};

// The ground that standing pictures cover.
void AddThings(std::vector<Blocked>& blocked) {
    for (auto& picture : engine::FindComponents<StandingPicture>()) {
        auto sprite = picture->Object().Find<engine::Sprite>();
        if (!sprite || !sprite->Image() || sprite->Image()->Foot() == Vector2()) continue;
        Vector3 place = picture->Object().Position();
        Vector2 foot = sprite->Image()->Foot() * (std::abs(picture->Object().WorldScale().x) / 100);
        Vector2 middle(place.x, place.z), side(std::max(0.f, foot.x - foot.y) / 2, 0);
        blocked.push_back({middle - side, middle + side, foot.y / 2});
    }
}

// A bank hides what is right behind it, so nobody walks there.
void AddBanks(std::vector<Blocked>& blocked, const GroundRecord& land) {
    for (auto& ledge : land.Ledges)
        for (std::size_t i = 1; i < ledge.Line.size(); i++) {
            Vector3 from = ledge.Line[i - 1], to = ledge.Line[i];
            // The line is moved by its own radius, so for a ledge along x the band ends at the
            // ledge itself. Ends with z 1 and 2 give 1.125.
            float reach = (from.z + to.z) / 2 * 0.75f;
            if (reach > 0.15f) blocked.push_back({{from.x, from.y - reach}, {to.x, to.y - reach}, reach});
        }
}

}

void WalkableLand::Survey() {
    auto ground = Object().Find<Ground>();
    if (!ground || !ground->Land) return;
    std::vector<Blocked> blocked;
    AddThings(blocked);
    AddBanks(blocked, *ground->Land);
    // An Area that was never set means the whole land.
    engine::Rect area = Area == engine::Rect() ? ground->Land->Area : Area;
    Navigation->Mesh = std::make_shared<NavigationMesh>(area, 0.25f, [&](Vector2 at) {
        Vector3 place(at.x, 0, at.y);
        bool isFree = !ground->IsWater(place, Margin) &&
                      std::ranges::none_of(blocked, [&](auto& thing) { return thing.Holds(at, Margin); });
        return NavigationMesh::Spot{ground->HeightAt(place), isFree};
    });
}

void WalkableLand::OnDisabled() { Navigation->Mesh = nullptr; }
