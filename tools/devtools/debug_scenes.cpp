/*
 * Plays animation clips, moves masses of sprites and steps through a row of objects, for
 * developers. The clips are played in two stages: ListTemplates reads the asset manifest, opens
 * the bundles it names and fills _templates, then the routine PlayAll empties that list, one
 * figure at a time. The list has to be full before the routine starts, as PlayAll ends once it
 * finds it empty. The other two components that do work here react to mouse clicks in OnUpdate.
 */
#include "tools/devtools/debug_scenes.h"
#include "core/constants/resource_names.h"
#include "core/records/manifests.h"
#include "core/util/json.h"
#include "engine/animation/animator.h"
#include "engine/animation/clip_player.h"
#include "engine/bundles/bundle.h"
#include "engine/input/input.h"
#include "engine/input/picks.h"
#include "engine/platform/files.h"
#include "engine/render/camera.h"
#include "engine/render/renderer.h"
#include "engine/ui/canvas.h"
#include "services/assets/asset_manager.h"

static const Register<AnimTest> animTest("AnimTest");
static const Register<TweenTest> tweenTest("TweenTest");
static const Register<SwitchRigs> switchRigs("SwitchRigs");
static const Register<HUDFPS> hudFps("HUDFPS");

// ---------------------------------------------------------------------- All clips of all figures

void AnimTest::Describe(Fields& fields) { ENGINE_FIELDS(locator); }

// Menus and parts of the game have clips, too, but would start here. They bring a canvas or a camera.
static bool IsFigure(const Template& from) {
    auto& root = from.Root();
    // The type_identity argument only carries the type T, so the calls below needn't name a
    // template argument of the lambda. Hidden objects count too: a canvas that is switched off
    // still rules a template out.
    auto has = [&]<class T>(std::type_identity<T>) { return bool(root.FindBelow<T>(Self::Include, Hidden::Include)); };
    using std::type_identity;
    return (has(type_identity<engine::Animator>()) || has(type_identity<engine::ClipPlayer>())) &&
           !has(type_identity<engine::Canvas>()) && !has(type_identity<engine::Camera>());
}

// Opens a bundle on first use and keeps it in _bundles for later assets. Returns null if that
// fails. A failure isn't kept, so the next asset of that bundle tries the file again.
std::shared_ptr<engine::Bundle> AnimTest::BundleOf(const std::string& name) {
    auto path = engine::Files->Content() + "/Bundles/" + AssetManager::GetPlatformPrefix() + name;
    if (auto known = _bundles.find(name); known != _bundles.end()) return known->second;
    std::shared_ptr<engine::Bundle> bundle;
    // Whether the file gives no bytes or something in here throws, the pointer stays null and the
    // branch below logs the path. The catch adds the reason and lets the listing go on with other
    // bundles.
    try {
        if (auto bytes = engine::Files->Read(path)) bundle = engine::Bundle::Read(std::move(*bytes));
    } catch (const std::exception& error) {
        Log::Info(this, error.what());
    }
    if (bundle) {
        bundle->Open();
        _bundles[name] = bundle;
    } else {
        Log::Info(this, "no bundle " + path);
    }
    return bundle;
}

// Without a manifest the list stays empty, and PlayAll then only logs that it is done.
void AnimTest::ListTemplates() {
    constexpr std::string_view ending = ".prefab";
    auto manifest = CGUtil::FromJson<InternalAssetManifest>(GameConst::ASSET_MANIFEST);
    if (!manifest) return;
    for (auto& asset : manifest->assetList) {
        std::string_view name = asset.AssetName;
        if (!name.ends_with(ending)) continue;
        auto bundle = BundleOf(asset.BundleName);
        if (!bundle) continue;
        // The name is a view into asset.AssetName, so cutting it leaves the full name for the log.
        // "Animals/Zebra.prefab" is then used as the path "Animals/Zebra", while "Zebra.prefab" is
        // looked up in its bundle as "Zebra.template".
        name.remove_suffix(ending.size());
        // Some are known by their path, all others by their bare name.
        bool isPath = name.find('/') != name.npos;
        auto path = isPath ? std::string(name) : bundle->PathOf(std::string(name) + ".template");
        auto from = engine::Resources->Peek<Template>(path);
        if (!from)
            Log::Info(this, "no asset " + asset.AssetName);
        else if (IsFigure(*from))
            _templates.push_back(std::move(from));
    }
}

void AnimTest::OnStart() {
    constexpr float fast = 8;
    Log::Info(this, "hi");
    ListTemplates();
    engine::Time->SetTimeScale(fast);
    Start(&AnimTest::PlayAll);
}
// The time scale belongs to the engine and not to this component, so it would stay at 8 for
// whatever runs next.
void AnimTest::OnDestroyed() { engine::Time->SetTimeScale(1); }

namespace {
// The reference is taken by value because the routine outlives the call and needs its own copy
// across the waits. Once the animator is gone, the remaining states are skipped without waiting.
Routine PlayClips(Ref<engine::Animator> animator) {
    auto controller = animator->GetController();
    if (!controller) co_return;
    for (int layer = 0; layer < int(controller->Layers().size()); layer++)
        for (auto& state : controller->Layers()[std::size_t(layer)].states) {
            // A figure can end by itself.
            if (!animator || !state.clip) continue;
            Log::Info("AnimTest", "PLAYING CLIP: " + state.clip->Name);
            animator->Play(state.name, layer);
            co_await engine::Seconds(state.clip->Length);
        }
}
Routine PlayClips(Ref<engine::ClipPlayer> player) {
    // This copies the list, as the player can vanish during a wait and the loop still has to step
    // through valid clips.
    auto clips = player->Clips;
    for (auto& clip : clips) {
        if (!player) co_return;
        Log::Info("AnimTest", "PLAYING CLIP: " + clip->Name);
        player->Play(clip->Name);
        co_await engine::Seconds(clip->Length);
    }
}

// Children come before their parent.
template <class T> Ref<T> FindDeepest(const Ref<SceneObject>& object) {
    // The first branch with a match wins, even if a later one reaches deeper. If a root and its
    // child both have a T, the child's is returned and the root's isn't.
    for (auto& child : object->Children())
        if (auto found = FindDeepest<T>(child)) return found;
    return object->Find<T>();
}
}

// Works from the back, so the template listed last is played first. Each one leaves the list
// before its figure is made, so Left() doesn't count the figure on show.
Routine AnimTest::PlayAll() {
    while (!_templates.empty()) {
        auto from = std::move(_templates.back());
        _templates.pop_back();
        auto figure =
            locator ? engine::Instantiate(from, locator->Position(), locator->Rotation()) : engine::Instantiate(from);
        if (!figure) continue;
        if (auto animator = FindDeepest<engine::Animator>(figure)) co_await PlayClips(animator);
        // It may have gone by itself.
        auto player = figure ? FindDeepest<engine::ClipPlayer>(figure) : nullptr;
        if (player) co_await PlayClips(player);
        engine::Destroy(figure);
    }
    Log::Info(this, "DONE");
}

// ---------------------------------------------------------------------- Thousands of sprites

void TweenTest::Describe(Fields& fields) { ENGINE_FIELDS(gos, tweenTime); }
void TweenTest::OnStart() { engine::Schedule->Reserve(20000); }

void TweenTest::OnUpdate() {
    auto& input = *engine::Input;
    auto camera = engine::Camera::Main();
    if (!camera || !input.WasPressed(engine::Key::Mouse0)) return;
    auto mouse = input.MousePosition();
    auto hits = engine::CollidersAt(camera->ScreenToWorld({mouse.x, mouse.y, 0}).XY());
    if (hits.empty()) return;
    // Only the first collider under the mouse counts. The buttons are told apart by the names of
    // their objects, so renaming one in the scene cuts it off.
    auto& name = hits[0]->Object().Name();
    if (name == "TweenTestButton") MoveAll();
    if (name == "ResetButton") SetUp("blue");
}

void TweenTest::SetUp(const std::string& color) {
    // The old sprites go before the list is cleared, since it holds the references needed to
    // destroy them.
    for (auto& each : gos) engine::Destroy(each);
    gos.clear();
    auto picture = engine::Resources->Load<engine::Picture>("Sprites/" + color);
    for (int i = 0; i < Count; i++) {
        auto made = SceneObject::Make("Sprite");
        // Stopping here leaves a shorter list, which MoveAll handles, as it walks the list and
        // doesn't rely on Count.
        if (!made) return;
        made->Add<engine::Sprite>()->SetImage(picture);
        gos.push_back(made);
    }
}

void TweenTest::MoveAll() {
    constexpr float reach = 2;
    auto draw = [&] { return engine::Chance->Range(-reach, reach); };
    for (auto& each : gos) {
        // Two declarations fix the order, x before y. As arguments of one call, the two draws
        // could happen in either order.
        float x = draw(), y = draw();
        engine::Move(each, Vector3(x, y, 0), tweenTime).With(Ease::OutExpo);
    }
}

// ---------------------------------------------------------------------- One at a time

void SwitchRigs::OnUpdate() {
    if (!engine::Input->WasPressed(engine::Key::Mouse0)) return;
    auto rigs = Object().Children();
    auto active = std::ranges::find_if(rigs, [](auto& rig) { return rig->Active(); });
    // With children A, B and C and B active, a click hides B and shows C. The next click hides C
    // and reaches the end, so nothing is shown, and the one after finds no active child and starts
    // with A. Only the first active child is hidden, so the scene should start with at most one.
    auto next = rigs.begin();
    if (active != rigs.end()) {
        (*active)->SetActive(false);
        next = active + 1;
    }
    if (next == rigs.end()) return;
    (*next)->SetActive(true);
    Log::Info(this, " Currently seeing " + (*next)->Name());
}
