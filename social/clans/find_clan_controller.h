#pragma once
#include "services/social/clan_models.h"
#include "story/tutorials/pack_tabs.h"

class ForegroundManipulator;
class NameFieldDetection;
namespace engine {
class Button;
class DropDown;
class Image;
class Label;
class TextField;
class Toggle;
class UIRect;
}

ENGINE_ENUM(FindTabs, Browse, Create, Search, None)

// The menu for players without a clan: open clans to join, a form to found one, and a search by name.
class FindClanController : public PackTabs {
public:
    // None while it isn't open.
    static Ref<FindClanController> instance();

    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnStart() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnDestroyed() override;

    // The toggles of the tabs call them when they are switched on or off.
    void BrowsePressed(bool isOn);
    void CreatePressed(bool isOn);
    void SearchPressed(bool isOn);

    void SearchEnterPressed();
    void CreateClanPressed();
    void UpdateBadge();
    void ClanNameTextChange(const std::string& name);
    void OnClosedPressed();

    // Leads back to the panel from which it was opened.
    static void Close();

    // It hides while the info of a clan is in front.
    void ShowPanel(bool show);

    void NextTab() override;

    FindTabs CurrentTab() const { return _currentTab; }

    Ref<SceneObject> CanvasObject, CloseButton;
    std::shared_ptr<Template> RowTemplate;

    Ref<engine::Toggle> BrowseToggle, CreateToggle, SearchToggle;
    Ref<SceneObject> BrowsePanel, CreatePanel, SearchPanel;
    Ref<engine::UIRect> BrowseScrollView, SearchScrollView;

    // What a new clan shall be like.
    Ref<engine::TextField> NameText, MottoText;
    Ref<engine::Image> BadgeIcon;
    Ref<engine::DropDown> BadgeSelection, TypeText, LocationText;
    Ref<engine::Button> CreateButton;

    Ref<engine::TextField> SearchText;

    // Say why there is nothing in the list.
    Ref<engine::Label> BrowseNotice, SearchNotice;

private:
    void Open(FindTabs tab);
    void Search(const Ref<engine::UIRect>& list, const std::optional<std::string>& text, bool browse);
    static void Clear(const Ref<engine::UIRect>& list);
    void Fill(const Ref<engine::UIRect>& list, const ClanSearchResult& found);
    void Explain(const Ref<engine::UIRect>& list, const std::string& text);
    static void OnCreatedClan(const std::string& name, const ClanUpdateResult& result);
    void ShowCloseButton();
    void OnClansDisabled();

    FindTabs _currentTab = FindTabs::None;

    // How high a row is, and how much more the list is than its rows: so much for each, less one.
    float _lbEntrySize = 45, _spacing = 2;

    // The number of each list's last search. Only its answer fills the list.
    int _lastBrowse = 0, _lastSearch = 0;
    bool _isTaught = false;

    // A new clan is on its way.
    bool _isFounding = false;
};

// A clan that was found. A press tells more of it.
class ClanListElement : public Component {
public:
    void Describe(Fields& fields) override;
    void Init(std::shared_ptr<ClanModel> clan);
    void ClanPressed();

    std::shared_ptr<ClanModel> MyClanModel;
    Ref<NameFieldDetection> NameLabel;
    Ref<engine::Label> AvgLevelLabel, MemberAmountLabel;
    Ref<engine::Image> ClanBadge;
};
