#pragma once
#include "services/social/clan_models.h"
#include "social/friends/clan_info.h"

class AnimalIcon;
class ClanInfoPack;
class ClanInfoPlayer;
class ClanSettingsController;
class ImageUpdater;
class NameFieldDetection;
namespace engine {
class Animator;
class Button;
class DropDown;
class Image;
class Label;
class TextField;
class UIRect;
}

// The popup that tells of a clan or of a member. While it shows the player's own clan, it follows what happens there.
class ClanInfoController : public ClanInfo {
public:
    // None where there are no clans.
    static Ref<ClanInfoController> instance();

    void Describe(Fields& fields) override;
    void OnEnabled() override;
    void OnDisabled() override;

    void ShowPlayerInfo(const std::string& playerId) override;
    void ShowPlayerInfo(std::shared_ptr<ClanPlayerModel> player) override;
    void ShowClanInfo(std::shared_ptr<ClanModel> clan) override;
    void CloseInfo(bool playerPanel) override;

    // Each is about the member or about the clan.
    void KickPressed();
    void ReportButtonPressed(bool player);

    void OpenClanSettings();
    void CloseClanSettings();

    Ref<engine::Animator> MainAnimator;
    Ref<ClanInfoPlayer> PlayerPackController;
    Ref<ClanInfoPack> PackController;
    Ref<ClanSettingsController> SettingsPanel;

    // What it shows. None of it while it is closed.
    std::shared_ptr<ClanPlayerModel> MyPlayerModel;
    std::shared_ptr<ClanModel> MyClanModel;

private:
    void Animate(bool playerPanel, bool isIn);

    // The key closes this popup and not the page below it, and neither of them while something is asked.
    void TakeBackKey(bool take);

    void SetClanShowing(bool isShowing);
    void ShowClanSettings(bool show);
    void FollowClan(bool follow);
    void OnClanUpdate();
    void OnClansDisabled();

    // The clan is open, perhaps below one of its members.
    bool _isClanShowing = false;

    // It is one that the player has asked to be let in.
    bool _waits = false;
};

// A clan: what it is like, and its members. The page of the player's own clan has one, too.
class ClanInfoPack : public Component {
public:
    void Describe(Fields& fields) override;
    void OnEnabled() override;
    void OnDisabled() override;

    void InitInfo(std::shared_ptr<ClanModel> clan, bool isOwn);
    void UpdateInfo(std::shared_ptr<ClanModel> clan);

    void LeaveButtonPressed();
    void SettingsButtonPressed();
    void RequestJoinPressed();

    Ref<NameFieldDetection> ClanNameLabel, MottoLabel;
    Ref<engine::Label> ClanLocationLabel, MemberAmountLabel, AverageLevelLabel, VisibilityLabel;
    Ref<engine::Image> ClanBadgeIcon;
    Ref<engine::UIRect> LBScrollView;
    std::shared_ptr<Template> RowTemplate;

    // For members of this clan, and for others.
    Ref<SceneObject> InClanView, OutClanView;

    // In place of the latter while the clan thinks about the player's request.
    Ref<engine::Label> AskedLabel;

    Ref<SceneObject> ClanSettingsButton;

    // It shows the player's own clan by itself, and follows it.
    bool FollowsOwnClan = false;

private:
    void LoadDetails();
    void ListMembers();
    void ExplainRequests();
    void ShowOwnClan();
    static void Leave();
    void SetJoining(bool isJoining);

    std::shared_ptr<ClanModel> _clanModel;
    bool _inThisClan = false;

    // A clan was asked to take the player in. Until it answers, its button is off.
    bool _isJoining = false;
    float _lbEntrySize = 45, _lbEntrySpacing = 5;
};

// A member, and what those who lead the clan can do.
class ClanInfoPlayer : public Component {
public:
    void Describe(Fields& fields) override;
    void InitInfo(std::shared_ptr<ClanPlayerModel> player, std::shared_ptr<ClanModel> clan);
    void UpdateInfo(std::shared_ptr<ClanPlayerModel> player);

    // Offers the ranks that the player can give, and gives the chosen one.
    void ChangeRolePressed();
    void ChangeRoleSubmitted();
    void ChangeRoleCancelled();

    Ref<NameFieldDetection> PlayerNameLabel, PlayerClanLabel;
    Ref<engine::Image> PlayerBadgeIcon;
    Ref<ImageUpdater> PlayerPicture;
    Ref<AnimalIcon> PlayerAnimal;
    Ref<engine::Label> PlayerLocationLabel, CurrentLevelLabel, LastOnlineLabel, PlayerClanRankLabel;
    Ref<SceneObject> LeaderOptionsPanel, ChangeRolePanel;

    // Nobody removes himself, or reports himself.
    Ref<SceneObject> KickButton, ReportButton;

    Ref<engine::DropDown> ChangeRoleDropdown;

private:
    void LoadDetails();
    Routine FadeAnimalIn();
    void ChangeRole();

    // The ranks that the list offers, in its order.
    std::vector<ClanRank> _changeRoleIndexer;

    std::string _playerName;
    std::shared_ptr<ClanPlayerModel> _playerModel;
    std::shared_ptr<ClanModel> _clanModel;
};

// Where the player's clan gets another motto, badge, or way in.
class ClanSettingsController : public Component {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnEnabled() override;
    void SubmitPressed();
    void UpdateBadge();

    Ref<engine::Image> NewClanIcon;
    Ref<engine::DropDown> IconChangeField, ChangeTypeField;
    Ref<engine::TextField> MottoChangeField;
    Ref<engine::Button> SubmitButton;

private:
    void Submit();

    // What the fields say, and what they said at first.
    ClanModel Entered() const;
    ClanModel _before;
};
