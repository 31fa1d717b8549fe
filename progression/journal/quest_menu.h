#pragma once
#include "core/engine.h"

class QuestTracker;
namespace engine {
class Animator;
class Image;
class Label;
class ScrollView;
class UIRect;
}

// Goals of the day and long goals on a screen of their own, without the journal. It explains them when it is opened for
// the first time.
class QuestMenuController : public Component {
public:
    enum class TabType { Daily, Feats, None };
    void Describe(Fields& fields) override;
    void OnStart() override;
    void OnDestroyed() override;
    void TabPressed(int tab);
    void ClosePressed();

    // Leads to the next level.
    void MainTaskPressed();

    // A tab's button with its looks, and its page with the list.
    struct QuestTab {
        Ref<engine::Image> Tab, Icon;
        Ref<SceneObject> Shadow, Highlight, Arrow, Panel;
        Ref<engine::ScrollView> ScrollView;
        Ref<engine::UIRect> ScrollPanel;
        std::shared_ptr<Template> EntryPrefab;
    };
    QuestTab Daily, Feat;

    Ref<engine::Animator> MainAnim;
    Ref<SceneObject> CloseButton, NoDailiesPanel;
    Ref<engine::Label> TitleLabel, NoDailiesResetLabel;

private:
    void Explain();
    void TutorialCompleted(const std::string& tutName);
    void Open(TabType tab);
    void UpdateTabs();
    Ref<SceneObject> Clear(QuestTab& tab);
    void LoadDailyEntries();
    void LoadFeatEntries();
    void ResetDailyTicker();
    TabType _currentTab = TabType::None;
    bool _tutorialPlaying = false;
};

// Tells for a few seconds that a goal is reached.
class QuestPopupController : public Component {
public:
    // As soon as the player is in the world, one after the other. Above a board or another screen it would hide what the
    // player looks at. Whoever takes the goal's reward meanwhile needn't be told, nor anybody on the next day.
    static void Show(const std::string& desc, const std::string& icon, const std::shared_ptr<QuestTracker>& goal = {});

    void Describe(Fields& fields) override;
    void Init(const std::string& desc, const std::string& icon, const std::shared_ptr<QuestTracker>& goal);
    void Hide();

    // It makes way for whatever opens, of which it would hide the buttons. Whoever hadn't the time to read it is told
    // again later.
    void OnUpdate() override;

    Ref<engine::UIRect> PopupPanel;
    Ref<engine::Image> QuestIcon;
    Ref<engine::Label> QuestDescription;
    float HoldDuration = 3;

private:
    std::string _desc, _icon;
    std::shared_ptr<QuestTracker> _goal;
    double _since = 0;
};
