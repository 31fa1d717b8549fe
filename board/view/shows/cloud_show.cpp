/*
 * Hides clouds and later brings them in with a show. HideActiveClouds scales them to nothing and
 * puts them on a waiting list. HighlightClouds takes those in play off that list, drops one large
 * cloud into the middle of the area and throws copies from it to their cells, before the real ones
 * are scaled back up. The hiding has to come first, since the show knows only the clouds on the
 * list.
 */
#include "board/view/shows/cloud_show.h"
#include "board/model/game_resource_manager.h"
#include "board/view/board_startup_manager.h"
#include "board/view/board_view.h"
#include "board/view/obstacles/cloud_views.h"
#include "board/view/tile_view.h"
#include "services/sound_manager.h"

void CloudShow::HideActiveClouds() {
    _cloudObstacles.clear();
    View.ForAllTiles(
        [this](TileView& tile) {
            auto cloud = tile.GetBlockForLayer(TileModel::OBSTACLE_BUILDER_LAYER);
            if (!dynamic_cast<CloudView*>(cloud.Get())) return;
            cloud->SetChildScale({});
            _cloudObstacles.push_back(cloud);
        },
        true);
}

bool CloudShow::HasActiveClouds() const {
    return std::ranges::any_of(_cloudObstacles, [this](auto& cloud) { return cloud && IsInPlay(*cloud); });
}
bool CloudShow::IsInPlay(const BlockView& view) const { return _board && _board->IsActiveRange(view.X(), view.Y()); }

static void InitBlockModelForCloudType(const Ref<SceneObject>& go, std::string_view typeName) {
    auto cloud = go ? go->Find<CloudView>() : nullptr;
    auto model = cloud ? NewBlock(typeName) : nullptr;
    if (model) cloud->InitFromBlockModel(*model);
}

// The middle of the area in play, on a cell.
Vector3 CloudShow::MiddleOfArea() const {
    auto& board = *_board;
    // Upper bounds are exclusive and halves round down: ActiveMinX 0 and ActiveMaxX 9 give 4, the
    // middle of columns 0 to 8. With ActiveMaxX 8 it is 4 as well, the right one of the two middle
    // columns.
    int x = board.ActiveMinX + (board.ActiveMaxX - board.ActiveMinX) / 2;
    int y = board.ActiveMinY + (board.ActiveMaxY - board.ActiveMinY) / 2;
    return Object().Position() + Vector3(float(x), float(y));
}

static void ShowClouds(const std::vector<engine::SpawnRef<BlockView>>& clouds) {
    for (auto& cloud : clouds)
        if (cloud) cloud->SetChildScale({1, 1, 1});
}

float CloudShow::HighlightClouds(bool isPregame) {
    constexpr float drop = 1, rest = 0.3f, settle = 0.3f, toss = 0.3f;
    auto* manager = GameResourceManager::instance();
    if (!manager || !HasActiveClouds()) return 0;
    auto isBuilder = [](auto& cloud) { return cloud && dynamic_cast<AdjacentBuilderView*>(cloud.Get()); };
    auto builders = std::ranges::count_if(_cloudObstacles, isBuilder);
    // A strict majority of the whole waiting list decides, not just of those in play: 3 of 4 give
    // the adjacent builder, 2 of 4 the web builder.
    std::string name = 2 * builders > std::ssize(_cloudObstacles) ? "adjacent_builder" : "web_builder";
    Clouds shown;
    std::erase_if(_cloudObstacles, [&](auto& cloud) {
        bool isShown = cloud && IsInPlay(*cloud);
        if (isShown) shown.push_back(cloud);
        return isShown || !cloud;
    });
    auto large = manager->SpawnGameObject(name);
    auto view = large ? large->Find<BlockView>() : nullptr;
    if (!view) {
        // They are off the list already, so no later call would make them visible.
        ShowClouds(shown);
        return 0;
    }
    InitBlockModelForCloudType(large, name);
    large->SetParent(&Object(), Keep::LocalValues);
    view->SetSpriteSortingLayer("Foreground");
    Vector3 middle = MiddleOfArea();
    large->SetPosition(middle + Vector3(0, 9, 0));
    large->SetLocalScale(4);
    SoundManager::PlaySFX("cloud_presentation_start_1");
    engine::Move(large, middle, drop).With(Ease::Spring);
    engine::Scale(large, 1, settle).Delay(drop + rest).With(Ease::OutSine).Then(&View, [this, shown, view, isPregame] {
        ThrowClouds(shown);
        if (view) view->DespawnBlock();
        After(toss, [shown, isPregame] {
            ShowClouds(shown);
            if (isPregame) BoardStartupManager::AdvanceState();
        });
    });
    // 1 + 0.3 + 0.3 + 0.3, so 1.9 seconds until the real clouds stand on their cells.
    return drop + rest + settle + toss;
}

void CloudShow::ThrowClouds(const Clouds& clouds) const {
    SoundManager::PlaySFX("cloud_presentation_start_2");
    for (auto& cloud : clouds) {
        // The copy takes its name from the model, so a cloud without one isn't thrown. ShowClouds
        // still scales it up.
        if (!cloud || !cloud->Model()) continue;
        auto name = cloud->Model()->ToString();
        auto copy = BoardFlights::FlyBlockOnBoard(name, MiddleOfArea(), cloud->Object().Position(), 1, 0.3f,
                                                  Ease::OutSine, {}, true);
        InitBlockModelForCloudType(copy, name);
    }
}
