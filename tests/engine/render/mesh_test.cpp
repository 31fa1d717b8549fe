/*
 * Checks lines, trails and meshes: how they look, how many triangles and draw calls they cost, and
 * what is sent to the graphics chip again. Most tests build a mesh in code, run frames and then
 * read LastDraw, the bounds or a row of pixels. With the orthographic camera of MakeCamera the
 * middle row is 360 and a world x lies at column 640 + 100 * x, which is where the columns in the
 * checks come from.
 */
#include "engine/render/chip/graphics.h"
#include "engine/render/line.h"
#include "engine/render/mesh.h"
#include "tests/engine/render/drawn.h"
#include "tests/support/allocations.h"

using namespace engine;

using MeshTest = DrawnTest;

TEST_F(MeshTest, Meshes) {
    MakeCamera();
    auto line = Make("line")->Add<LineView>();
    line->Points = {{-5, 2}, {-4, 3}, {-3, 2}, {-2, 3}, {-1.8f, 2}, {-1.4f, 2}};
    // The width runs from 0.3 at the first point to 0.1 at the last.
    line->Width = Curve::Line(0, 0.3f, 1, 0.1f);
    line->SetTint({1, 0.9f, 0.3f, 1});
    line->EndTint = {1, 0.3f, 0.3f, 0.3f};
    auto loop = Make("loop")->Add<LineView>();
    loop->Object().SetPosition({1, 2.5f});
    loop->Object().SetLocalScale(0.8f);
    // The points now count from the object, so its place and scale apply: {1, 0.6} is drawn at
    // {1.8, 2.98}.
    loop->WorldSpace = false;
    loop->Loop = true;
    loop->Points = {{-1, -0.6f}, {1, -0.6f}, {1, 0.6f}, {-1, 0.6f}};
    loop->Width = Curve::Line(0, 0.2f, 1, 0.2f);
    auto trail = Make("trail")->Add<Trail>();
    // A trail follows where its object has been, so each step needs a frame of its own. The object
    // goes from x = -5 to x = -1 along a sine.
    for (int i = 0; i <= 40; i++) {
        trail->Object().SetPosition({-5 + float(i) * 0.1f, std::sin(float(i) * 0.3f)});
        RunFrames(1);
    }
    auto wheel = Make("wheel")->Add<MeshView>();
    wheel->Object().SetPosition({3, -1});
    Mesh& mesh = wheel->OwnMesh();
    // Corner 0 is the hub and corners 1 to 12 are the rim.
    mesh.Positions.push_back({});
    mesh.Colors.push_back({});
    mesh.Triangles.resize(2);
    for (int i = 0; i < 12; i++) {
        float angle = float(i) * Pi / 6;
        mesh.Positions.push_back(Vector3(std::cos(angle), std::sin(angle)) * 1.5f);
        mesh.Colors.push_back({i % 3 / 2.f, i % 4 / 3.f, 1, 1});
        // Even wedges go to the first sub-mesh, odd ones to the second. The remainder closes the
        // wheel: for i = 11 the corners are 0, 12 and 1.
        mesh.Triangles[i % 2].insert(mesh.Triangles[i % 2].end(), {0, i + 1, (i + 1) % 12 + 1});
    }
    // One material for a mesh of two sub-meshes.
    wheel->Materials = {Material::Make("Sprite", Blend::Add)};
    ExpectPicture("Meshes");
}

TEST_F(MeshTest, AMeshMayChangeInEveryFrame) {
    MakeCamera();
    // Corner 3 and corner -1 don't exist, so of these three triangles one is left for each view.
    Write("Figures/Fin.record",
          R"({"Mesh": {"Positions": [[0, 0], [1, 0], [0, 2]], "Triangles": [[0, 1, 2, 0, 1, 3, -1, 0, 1]]}})");
    auto shared = Resources->Load<Mesh>("Figures/Fin");
    auto fin = Make("fin")->Add<MeshView>(), other = Make("other")->Add<MeshView>();
    fin->SharedMesh = other->SharedMesh = shared;
    fin->Object().SetPosition({3, 0});
    fin->Object().SetLocalScale(2);
    // Bounds are a middle and a size. Scaled by 2 and moved by 3, the corners span x from 3 to 5
    // and y from 0 to 4.
    EXPECT_EQ(fin->WorldBounds(), (Bounds{{4, 2}, {2, 4}}));
    Mesh& own = fin->OwnMesh();
    // The second call must return the same mesh, as the test goes on writing through the first
    // reference.
    EXPECT_EQ(&own, &fin->OwnMesh());
    auto move = [&](float height) {
        own.Positions[2].y = height;
        // The corners are written through a kept reference, so the mesh has to be told.
        own.Changed();
        RunFrame(1.f / 60);
    };
    move(3);
    // Triangles whose corners don't exist are left out.
    EXPECT_EQ(LastDraw().triangles, 2);
    // The height of 3 is doubled by the scale, while the other view still shows the shared mesh
    // with its height of 2.
    EXPECT_EQ(fin->WorldBounds().size.y, 6);
    EXPECT_EQ(other->WorldBounds().size.y, 2);
    // Frames to let the buffers grow before allocations are counted.
    for (int i = 0; i < 5; i++) move(1);
    auto before = allocations::Count();
    for (int i = 0; i < 5; i++) move(float(i));
    EXPECT_EQ(allocations::Count(), before);

    // More corners than one call can hold.
    own.Positions.assign(70000, {});
    own.Positions[69999] = {1, 1};
    own.Triangles = {{}};
    // Each triangle uses the last corner, far beyond the reach of a 16-bit index, so wherever the
    // mesh is divided, that corner is needed again.
    for (int i = 0; i < 30000; i++) own.Triangles[0].insert(own.Triangles[0].end(), {0, i + 1, 69999});
    own.Changed();
    RunFrame(1.f / 60);
    // The other view adds the one triangle to the 30000.
    EXPECT_EQ(LastDraw().triangles, 30001);
}

// The graphics chip keeps a large mesh as long as it stays where it is and as it is.
TEST_F(MeshTest, ALargeMeshIsSentOnceAndAgainWhenItHasChanged) {
    MakeCamera();
    auto view = Make("land")->Add<MeshView>();
    Mesh& mesh = view->OwnMesh();
    mesh.Triangles.resize(2);
    // A strip of 500 pairs, one corner below and one above, from x = -2.5 to 2.49. Each corner
    // from the third on closes a triangle, which makes 998.
    for (int i = 0; i < 1000; i++) {
        float x = float(i / 2) / 100 - 2.5f;
        mesh.Positions.push_back({x, i % 2 ? 1.f : -1.f});
        mesh.Colors.push_back({1, float(i) / 1000, 0, 1});
        // The comparison serves as an index: triangles up to i = 499 go to sub-mesh 1, the others
        // to sub-mesh 0.
        if (i > 1) mesh.Triangles[i < 500].insert(mesh.Triangles[i < 500].end(), {i - 2, i - 1, i});
    }
    auto row = [&] {
        RunFrame(1.f / 60);
        return Row(360);
    };
    auto first = row();
    // Another still frame or more, so that the chip can take the mesh over. The next row must then
    // look the same when drawn from there.
    row();
    EXPECT_TRUE(row() == first);
    RunFrame(1.f / 60);
    EXPECT_EQ(TheGraphics->sentBytes, 0);
    EXPECT_EQ(LastDraw().triangles, 998);

    // The changes add up, as none is undone, so each is compared with the row just before it.
    struct {
        const char* what;
        std::function<void()> change;
    } changes[] = {{"its colours",
                    [&] {
                        // No call of Changed follows here: asking for the own mesh anew has to be
                        // enough. Corner 500 lies at x = 0, so its colour reaches the middle of
                        // the row.
                        view->OwnMesh().Colors[500] = {0, 0, 1, 1};
                    }},
                   {"its place",
                    [&] {
                        view->Object().SetPosition({1, 0});
                    }},
                   {"its tint",
                    [&] {
                        view->SetTint({0.5f, 1, 1, 1});
                    }},
                   {"its size", [&] { view->Object().SetLocalScale(0.5f); }}};
    for (auto& [what, change] : changes) {
        SCOPED_TRACE(what);
        auto before = row();
        change();
        auto after = row();
        EXPECT_TRUE(after != before);
        row();
        // The picture must not change when the mesh is again drawn from the chip's memory, and the
        // frame after it sends nothing.
        EXPECT_TRUE(row() == after);
        RunFrame(1.f / 60);
        EXPECT_EQ(TheGraphics->sentBytes, 0);
    }
}

TEST_F(MeshTest, AMeshMayMoveBetweenTwoCameras) {
    auto first = MakeCamera(), second = MakeCamera();
    second->Depth = 1;
    // The second camera keeps the colours of the first, so both places of the tile can be seen in
    // one picture.
    second->Clear = CameraClear::Depth;
    auto view = Make("tile")->Add<MeshView>();
    Mesh& mesh = view->OwnMesh();
    // Four corners are used. The others make the mesh as large as the one in the test above.
    mesh.Positions.resize(1000);
    std::ranges::copy(std::vector<Vector3>{{-0.2f, -1}, {0.2f, -1}, {0.2f, 1}, {-0.2f, 1}}, mesh.Positions.begin());
    mesh.Triangles = {{0, 1, 2, 0, 2, 3}};
    RunFrame(1.f / 60);
    RunFrame(1.f / 60);
    // The tile moves after the first camera has drawn it and before the second does. It is 40
    // pixels wide, around column 640 for the first and around 740 for the second.
    first->AfterDraw.Register(view.Get(), [&](Camera&) { view->Object().SetPosition({1, 0}); });
    auto row = Row(360);
    EXPECT_EQ(row[640], Color(1, 1, 1, 1));
    EXPECT_EQ(row[740], Color(1, 1, 1, 1));
}

TEST_F(MeshTest, TrailsEndAfterTheirTime) {
    auto trail = Make("trail")->Add<Trail>();
    trail->Time = 0.5f;
    // The length of the trail without its rim.
    auto length = [&] { return trail->WorldBounds().size.x - 0.4f; };
    // The object moves one unit a second, so the length of the trail in units equals the seconds
    // it remembers.
    for (int i = 0; i <= 60; i++) {
        trail->Object().SetPosition({float(i) / 60, 0});
        RunFrame(1.f / 60);
    }
    EXPECT_NEAR(length(), 0.5f, 0.02f);
    trail->WidthScale = 3;
    // The trail is level, so its height is nothing but its width.
    EXPECT_NEAR(trail->WorldBounds().size.y, 3 * 0.4f, 0.01f);
    trail->WidthScale = 1;
    trail->Emitting = false;
    // Without new points the end catches up: 0.25 of the 0.5 seconds are left, and after 0.3 more
    // there is nothing.
    RunSeconds(0.25f);
    EXPECT_NEAR(length(), 0.25f, 0.02f);
    RunSeconds(0.3f);
    EXPECT_EQ(trail->WorldBounds().size, Vector3());
}

// Merged meshes keep their places, colours and pictures, and cost one draw call.
TEST_F(MeshTest, ManyMeshesMergeIntoOne) {
    MakeCamera();
    auto fan = std::make_shared<Mesh>();
    fan->Positions = {{0, 0}, {1, 0}, {1, 1}, {0, 1}};
    // Fewer coordinates and colours than corners; the merged mesh has to fill in what is missing.
    fan->Uvs = {{0, 0}, {1, 0}};
    fan->Colors = {{1, 0, 0, 1}};
    fan->Triangles = {{0, 1, 2}, {0, 2, 3, 0, 2, 9}};
    auto at = [](Vector3 place, float scale) { return Matrix4::Pose(place, {}, {scale, scale, 1}); };
    // The last three parts name a sub-mesh that isn't there or no mesh at all, and add nothing.
    auto merged = Merge(std::vector<MeshPart>{
        {fan, 0, at({-3, 0}, 1)}, {fan, 1, at({2, 0}, 2)}, {fan, 2, {}}, {nullptr, 0, {}}, {fan, -1, {}}});
    // The first part spans x from -3 to -2 and the second, doubled, from 2 to 4 with a height of
    // 2. Together that is 7 wide around 0.5.
    EXPECT_EQ(merged->GetBounds(), (Bounds{{0.5f, 1}, {7, 2}}));
    ASSERT_EQ(merged->Triangles.size(), 1u);
    // Each part brings only the corners of its sub-mesh.
    EXPECT_EQ(merged->Positions, (std::vector<Vector3>{{-3, 0}, {-2, 0}, {-2, 1}, {2, 0}, {4, 2}, {2, 2}}));
    // Merged corner 3 is corner 0 of the fan, which is red. Merged corner 4 is its corner 2, which
    // has no colour and gets the default.
    EXPECT_EQ(merged->Colors[3], (Color{1, 0, 0, 1}));
    EXPECT_EQ(merged->Colors[4], Color());
    EXPECT_EQ(merged->Uvs[1], Vector2(1, 0));
    auto view = Make("merged")->Add<MeshView>();
    view->SharedMesh = merged;
    RunFrame(1.f / 60);
    EXPECT_EQ(LastDraw().drawCalls, 1);
    EXPECT_EQ(LastDraw().triangles, 2) << "one names a corner that isn't there";
}

// A mesh without an object shows for one frame, in its order. From the hook of a camera it lies over all else, in the
// camera's own target.
TEST_F(MeshTest, CamerasDrawMeshesWithoutObjects) {
    auto camera = MakeCamera();
    auto tile = std::make_shared<Mesh>();
    tile->Positions = {{-1, -1}, {1, -1}, {1, 1}, {-1, 1}};
    tile->Triangles = {{0, 1, 2, 0, 2, 3}};
    auto red = std::make_shared<Mesh>(*tile);
    red->Colors.assign(4, {1, 0, 0, 1});
    MakeSprite("Disc", {})->SetTint({0, 0, 0, 1});
    constexpr Color black{0, 0, 0, 1};

    // The camera stands at z = -10, so z = 1 is farther away than the disc at 0.
    camera->Draw(red, nullptr, Matrix4::Pose({0, 0, 1}, {}, {1, 1, 1}));
    auto row = Row(360);
    EXPECT_EQ(row[640], black) << "it lies behind the disc";
    // Column 735 is x = 0.95, still on the tile, whose edge is at 740, but outside the disc.
    EXPECT_EQ(row[735], (Color{1, 0, 0, 1}));
    RunFrame(1.f / 60);
    // The background has a red of 0.4, so less than 0.5 means that the tile isn't there.
    EXPECT_LT(Row(360)[735].r, 0.5f) << "gone";

    int drawn = 0;
    camera->AfterDraw.Register(Nobody, [&](Camera& hooked) {
        hooked.Draw(red, nullptr);
        drawn++;
    });
    EXPECT_EQ(Row(360)[640], (Color{1, 0, 0, 1}));
    EXPECT_GT(drawn, 0);

    camera->Target = RenderTexture::Make(8, 8);
    // The first byte of the pixel in column 4 of row 4, with 8 pixels a row and 4 bytes a pixel.
    constexpr std::size_t middle = (4 * 8 + 4) * 4;
    auto seen = [&] {
        camera->DrawOnce();
        auto pixels = camera->Target->ReadPixels();
        return Vector2(pixels[middle], pixels[middle + 1]);
    };
    EXPECT_EQ(seen(), Vector2(255, 0));

    // A veil that comes before each picture lies over it once, however often the camera draws in a frame.
    camera->AfterDraw.Clear();
    // The green under the veil, taken while no hook is registered.
    float bare = seen().y;
    auto veil = std::make_shared<Mesh>(*tile);
    veil->Colors.assign(4, {1, 1, 1, 0.5f});
    camera->BeforeDraw.Register(Nobody, [&](Camera& hooked) {
        hooked.Draw(veil, nullptr, Matrix4::Pose({0, 0, -1}, {}, {1, 1, 1}));
    });
    // Half covered by white, the green lies midway between bare and 255. If veils of earlier
    // pictures piled up, it would come closer to 255 each time.
    for (int times = 0; times < 3; times++) EXPECT_NEAR(seen().y, (bare + 255) / 2, 1) << times;
}

// Only what a perspective camera sees of the world fades. Light that is added fades to nothing.
TEST_F(MeshTest, FogTakesWhatIsFar) {
    auto camera = MakeCamera();
    camera->Orthographic = false;
    camera->FieldOfView = 40;
    camera->Background = {0, 0, 1, 1};
    // Puts up a red tile, tall enough to cross the middle row, and returns the column at which the
    // camera shows it. With perspective that depends on the depth too.
    auto place = [&](float x, float z, Blend blend) {
        auto view = Make("tile")->Add<MeshView>();
        view->Object().SetPosition({x, 0, z});
        Mesh& mesh = view->OwnMesh();
        mesh.Positions = {{-1, -9}, {1, -9}, {1, 9}, {-1, 9}};
        mesh.Triangles = {{0, 1, 2, 0, 2, 3}};
        view->SetTint({1, 0, 0, 1});
        view->SetSharedMaterial(Material::Make("Sprite", blend));
        return int(camera->WorldToScreen({x, 0, z}).x);
    };
    // Seen from z = -10 the tiles are 10, 20, 30 and 30 units away. Fog from 10 to 30 therefore
    // leaves the first as it is, covers half of the second and all of the last two.
    int near = place(-3, 0, Blend::Normal), half = place(0, 10, Blend::Normal), far = place(6, 20, Blend::Normal),
        light = place(10, 20, Blend::Add);
    auto row = Row(360);
    for (int at : {near, half, far}) EXPECT_EQ(row[std::size_t(at)], (Color{1, 0, 0, 1}));
    Fog->Enabled = true;
    Fog->Start = 10;
    Fog->End = 30;
    Fog->Tint = {0, 1, 0, 1};
    row = Row(360);
    EXPECT_EQ(row[std::size_t(near)], (Color{1, 0, 0, 1}));
    EXPECT_NEAR(row[std::size_t(half)].g, 0.5f, 0.01f);
    EXPECT_EQ(row[std::size_t(far)], (Color{0, 1, 0, 1}));
    // Added light must not turn into the green of the fog; it vanishes, and the blue background
    // remains.
    EXPECT_EQ(row[std::size_t(light)], (Color{0, 0, 1, 1}));
    camera->Orthographic = true;
    // The tile in the middle was half green before; an orthographic camera shows it in plain red.
    EXPECT_EQ(Row(360)[std::size_t(640)], (Color{1, 0, 0, 1}));
}
