#include "social/friends/selectable_friend_list.h"
#include "core/constants/sfx_names.h"
#include "core/events/global_event.h"
#include "core/util/objects.h"
#include "engine/render/text/label.h"
#include "engine/ui/toggle.h"
#include "engine/ui/ui_rect.h"
#include "services/sound_manager.h"
#include "social/friends/name_field_detection.h"
#include "ui/profile_picture.h"

static const Register<FriendElement> element("FriendElement");
static const Register<SelectableFriendList> list("SelectableFriendList");

void FriendElement::Describe(Fields& fields) {
    fields("MyToggle", MyToggle);
    fields("MyText", MyText);
    fields("FriendImageUpdater", FriendImageUpdater);
    fields("OnSelected", &FriendElement::OnSelected);
}

void FriendElement::Init(const SocialFriend& contact, bool isSelected) {
    _context = contact;
    if (!FriendImageUpdater || !MyToggle || !MyText || !MyText->Label) return;
    SetSelected(isSelected);
    MyText->Label->SetText(contact.Name);
    MyText->TextUpdated();
    FriendImageUpdater->Init(contact);
}
void FriendElement::SetSelected(bool isSelected) {
    if (MyToggle) MyToggle->SetSilently(isSelected);
}

void SelectableFriendList::Describe(Fields& fields) {
    fields("SelectAllToggle", SelectAllToggle);
    fields("ScrollContent", ScrollContent);
    fields("FriendPrefab", FriendPrefab);
    fields("OnSelectAllToggled", &SelectableFriendList::OnSelectAllToggled);
}

void SelectableFriendList::Init(const std::vector<SocialFriend>& friends) {
    constexpr float friendHeight = 30;
    if (!FriendPrefab || !SelectAllToggle || !ScrollContent) return;
    for (auto& contact : friends) {
        auto row = engine::Instantiate(FriendPrefab, &ScrollContent->Object())->Find<FriendElement>();
        if (!row) continue;
        row->Init(contact, false);
        row->OnElementSelected.Register(this, &SelectableFriendList::OnElementSelected);
        _friendElements.push_back(row);
    }
    // Two stand side by side.
    _count = int(_friendElements.size() + 1) / 2 * 2;
    ScrollContent->SetSize({ScrollContent->Size().x, friendHeight * float(_count)});
    CGUtil::SetActive(SelectAllToggle, _count > 0);
    SelectAllToggle->SetSilently(true);
    SelectAll(true);
    Broadcast();
}

std::vector<SocialFriend> SelectableFriendList::SelectedFriends() const {
    std::vector<SocialFriend> friends;
    for (auto& row : _selectedElements)
        if (row) friends.push_back(row->Context());
    return friends;
}

void SelectableFriendList::SelectAll(bool on) {
    _selectedElements.clear();
    for (auto& row : _friendElements) {
        if (!row) continue;
        if (on) _selectedElements.push_back(row);
        row->SetSelected(on);
    }
}
void SelectableFriendList::Broadcast() const { GlobalEvent->FriendSelectionUpdated.Invoke(!_selectedElements.empty()); }

void SelectableFriendList::OnSelectAllToggled(bool on) {
    if (!Object().ActiveInTree()) return;
    SoundManager::PlaySFX(SFXNames::BUTTON_PRESS);
    SelectAll(on);
    Broadcast();
}
void SelectableFriendList::OnElementSelected(FriendElement& element, bool on) {
    SoundManager::PlaySFX(SFXNames::BUTTON_PRESS);
    std::erase(_selectedElements, Ref(&element));
    if (on) _selectedElements.push_back(&element);
    if (SelectAllToggle) SelectAllToggle->SetSilently(_selectedElements.size() == _friendElements.size());
    Broadcast();
}
