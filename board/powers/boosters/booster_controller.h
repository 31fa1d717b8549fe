#pragma once
#include "board/powers/boosters/booster_game_model.h"
#include "board/powers/boosters/powerup_menu_object.h"
#include "board/rules/board_model.h"

struct AnimalData;

// Joins the buttons of the boosters with the board: which booster the player has chosen, where it may be used, and that
// it is paid for. There is one in each level.
class BoosterController : public Component {
public:
    static Ref<BoosterController> instance();
    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnStart() override;
    void OnDestroyed() override;

    // Whether the boosters are there and bound to their buttons.
    bool IsReady = false;

    // The board of the level. RegisterForEvents makes the buttons follow it.
    Ref<BoardModel> Board;
    void RegisterForEvents();
    void UnRegister();

    // ------------------------------------------------------------------ What the player may do now
    bool CanSelectBooster() const;
    bool CanUseBooster() const;
    bool CanUseSwapBooster() const;
    bool canUseBoosterOnTile(BoosterType boosterType, const TileModel* tile) const;

    // The one that the player has chosen, or none.
    BoosterGameModel* SelectedBooster = nullptr;

    // ------------------------------------------------------------------ Use of the chosen one
    void UseBoosterOnBlock(TileModel* tile);
    void UseSwapPieceBooster(BlockModel* swapPiece1, BlockModel* swapPiece2);

    // Given to the animal, the one for its meter fills it. Then the animal throws.
    void RoarburstMeterBoosterUsed();

    // Another animal joins the level, which takes a while.
    void animalSelected(const AnimalData* data);

    OzmEvent<BoosterType> BoosterSelectedEvent, BoosterDeselectedEvent, BoosterUsedEvent;

    // With the column and row of the cell, or 0 and 0.
    OzmEvent<BoosterType, int, int> BoosterActivatedEvent;

    // ------------------------------------------------------------------ All buttons
    void SetAllSelected(bool isSelected);

    // One booster is chosen at a time.
    void DeselectOthers(const PowerupMenuObject& chosen);
    void SetAllBoardReady(bool isReady);
    void DisableBoosters();
    Ref<PowerupMenuObject> GetView(BoosterType type) const;
    void DisableBoosterCounterAutoUpdate(BoosterType booster);

    // Boosters that come with more moves are counted when they arrive there. Or at once again, when they don't come.
    void DisableUpdateOutOfMovesCounterReward(BoosterType booster, bool disable = true);

    // ------------------------------------------------------------------ All boosters
    BoosterGameModel* GetGameBooster(BoosterType type) const;
    const std::vector<std::unique_ptr<BoosterGameModel>>& GetAllGameBoosters() const { return _boosters; }
    std::vector<Ref<PowerupMenuObject>> GetCurrentAvailableBoosters() const;

    // Where effects of boosters begin.
    Ref<SceneObject> EffectSource;

private:
    void updateBoosterAwards();
    void onBoosterSelected(BoosterGameModel* booster);
    void onBoosterDeselected(BoosterGameModel* booster);
    void OnBoardStateChanged(BoardModel::BoardState state);
    void FinishUse(BoosterGameModel& booster, Vector2Int cell, bool withPulse);
    void Pay(BoosterGameModel& booster, Vector2Int cell, bool withPulse);
    void ResetButtons();

    // In the order of the boosters in the configuration.
    std::vector<Ref<PowerupMenuObject>> _landscapeViews;

    std::vector<std::unique_ptr<BoosterGameModel>> _boosters;

    // Shows how animals are exchanged, as soon as the board is ready.
    bool _queueSwapFtue = false;
};
