/*
 * Lays a rectangle of one colour over a camera's whole view after the camera has drawn, as long as
 * the shared settings ask for it.
 */
#include "ui/camera/qv_fade.h"
#include "engine/render/camera.h"
#include "engine/render/mesh.h"

static const Register<Qv_Fade> registered("Qv_Fade");

void Qv_Fade::OnCreated() {
    if (auto camera = Object().Find<engine::Camera>())
        camera->AfterDraw.Register(this, [this](engine::Camera& drawn) { Cover(drawn); });
}

void Qv_Fade::Cover(engine::Camera& camera) const {
    if (!Now->FadeEnabled || !FadeMat) return;
    constexpr float ahead = 1;
    // Built for each draw from the corners of the viewport, so it fits wherever the camera stands
    // and however wide it sees.
    auto view = std::make_shared<engine::Mesh>();
    for (Vector2 corner : {Vector2(0, 0), Vector2(0, 1), Vector2(1, 1), Vector2(1, 0)}) {
        view->Positions.push_back(camera.ViewportToWorld({corner.x, corner.y, ahead}));
        view->Uvs.push_back(corner);
        view->Colors.push_back(Now->FadeColor);
    }
    // Two triangles that share the diagonal from corner 0 to corner 2.
    view->Triangles = {{0, 1, 2, 0, 2, 3}};
    camera.Draw(view, FadeMat);
}
