#pragma once
#include "core/engine.h"
#include <memory>
#include <vector>

class GoalTrackerModel;
namespace engine {
class Animator;
class Image;
class Label;
class Picture;
class UIRect;
}

// What the player still lacks, shown to those who run out of moves or want to leave. A cross over it says that it would
// be lost.
class OOMItem : public Component {
public:
    void Describe(Fields& fields) override;
    virtual void ShowCross(bool show);

    Ref<engine::UIRect> ThisRect;
    Ref<engine::Label> AmountLabel;
    Ref<engine::Animator> Crossmark;

protected:
    // It pops up after the delay.
    void PopUp(int amount, float delay);
};

// A goal, or the way that is left, and how many are missing. It shows the way to the flag until it is given a picture.
class OOMPieceItem : public OOMItem {
public:
    void Describe(Fields& fields) override;
    void Init(std::shared_ptr<engine::Picture> icon, int amount, float delay);
    void ShowCross(bool show) override;

    Ref<engine::Image> Icon, Checkmark;

    // The same number for other difficulties.
    Ref<engine::Label> AmountLabelHard, AmountLabelSuperHard;

private:
    bool _isMet = false;
};

// Coins that were collected in this level.
class OOMCoinItem : public OOMItem {
public:
    void Init(int amount, float delay) { PopUp(amount, delay); }
};

// Pieces that an event collects.
class OOMCollectionItem : public OOMItem {
public:
    void Describe(Fields& fields) override;
    void Init(int have, int needed, std::shared_ptr<engine::Picture> icon, float delay);
    void ShowCross(bool show) override;

    Ref<engine::Image> PieceIcon;
    Ref<SceneObject> Checkmark;

private:
    int _needed = 0, _haveAmount = 0;
};

class OOMFashionItem : public OOMItem {
public:
    void Describe(Fields& fields) override;
    void Init(int have, float delay);
    void ShowCross(bool show) override;
    Ref<SceneObject> Checkmark;
};

// All of them in a row.
class OOMItems : public Component {
public:
    void Describe(Fields& fields) override;

    // False when there is nothing to show. Then the row is hidden.
    bool InitTopPanelItems(const std::vector<std::shared_ptr<GoalTrackerModel>>& goalTrackers, bool isPathOrRace);

    void Show(bool show);
    void ShowCross(bool show);
    static std::shared_ptr<engine::Picture> GetGoalSprite(const GoalTrackerModel* goal);

    Ref<SceneObject> TopPanel;
    std::vector<Ref<OOMPieceItem>> PieceItems;
    Ref<OOMCollectionItem> CollectionItem;
    Ref<OOMCoinItem> CoinItem;
    Ref<OOMFashionItem> FashionItem;

private:
    int FillGoals(const std::vector<std::shared_ptr<GoalTrackerModel>>& goalTrackers);
    void FillPath();
};
