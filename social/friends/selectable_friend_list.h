#pragma once
#include "app/player/social_friend.h"
#include "core/engine.h"
#include "core/events/event.h"
#include <map>

class NameFieldDetection;
class ProfilePicture;
namespace engine {
class Toggle;
class UIRect;
}

// A friend in a list from which the player picks some.
class FriendElement : public Component {
public:
    void Describe(Fields& fields) override;

    // Neither this nor SetSelected tells anybody.
    void Init(const SocialFriend& contact, bool isSelected);
    void SetSelected(bool isSelected);

    const SocialFriend& Context() const { return _context; }

    // Its number in the list.
    int Row = 0;

    // The player has picked the friend, or no longer wants that one.
    OzmEvent<FriendElement&, bool> OnElementSelected;

    Ref<engine::Toggle> MyToggle;
    Ref<NameFieldDetection> MyText;
    Ref<ProfilePicture> FriendImageUpdater;

private:
    void OnSelected(bool on) { OnElementSelected.Invoke(*this, on); }
    SocialFriend _context;
};

// Friends of the social network, of whom the player picks some. At first all are picked. GlobalEvent->FriendSelectionUpdated
// tells whether any is.
class SelectableFriendList : public Component {
public:
    void Describe(Fields& fields) override;
    void Init(const std::vector<SocialFriend>& friends);

    // Takes all rows away.
    void Clear();

    // Those who are picked, in the order in which that was done.
    std::vector<SocialFriend> SelectedFriends() const;

    // The number of rows, made even.
    int GetCount() const { return _count; }

    // For all at once.
    Ref<engine::Toggle> SelectAllToggle;

    // The rows are its children.
    Ref<engine::UIRect> ScrollContent;

    std::shared_ptr<Template> FriendPrefab;

private:
    void OnSelectAllToggled(bool on);
    void OnElementSelected(FriendElement& element, bool on);
    void SelectAll(bool on);
    bool IsSelected(int row) const { return std::ranges::find(_selected, row) != _selected.end(); }
    void Broadcast() const;

    // By the numbers of their rows, which are there only while they are in sight.
    std::map<int, SocialFriend> _friends;

    // The rows that are picked, in the order in which that was done.
    std::vector<int> _selected;

    int _count = 0;
};
