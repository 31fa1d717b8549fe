#pragma once
#include "engine/ui/control.h"

namespace engine {

class Label;
class Picture;

// One choice of several, from a list that opens.
class DropDown : public Control {
public:
    void Describe(Fields& fields) override;
    std::vector<std::string> Options;

    // What the list shows beside the options, each in the Image of the item's child "Picture". There may be none.
    std::vector<std::shared_ptr<Picture>> Pictures;

    // Shows the present choice.
    Ref<Label> Caption;

    // The hidden list that opens below the button or, for want of room, above it. One in a ScrollView is as long as it
    // has room.
    Ref<SceneObject> List;

    // A hidden object in the list: a Toggle with a Label. Each option gets a copy.
    Ref<SceneObject> ItemTemplate;

    // Answers 0 while there are no options.
    int Index() const;

    // The index is kept in range.
    void Set(int index);

    void SetSilently(int index);
    void SetOptions(std::vector<std::string> options);
    void Open();
    void Close();
    bool IsOpen() const { return _open; }

    // Called with the new index.
    std::vector<Binding> Change;

    Handlers<int> Changed;
    bool TakesClicks() const override { return true; }
    void OnPointerClick(const PointerEvent&) override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void Pick(int index);
    void Show();
    void PlaceList();
    int _index = 0;
    bool _open = false;
    std::vector<Ref<SceneObject>> _items;
};
}
