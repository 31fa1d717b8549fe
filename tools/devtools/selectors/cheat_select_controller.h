#pragma once
#include "core/engine.h"
#include "engine/render/text/label.h"
#include "engine/ui/text_field.h"
#include "engine/ui/ui_rect.h"
#include "ui/filtered_button.h"
#include <functional>

// A list for developers: entries in chapters that open and close, and a field that searches them. The menu is always
// Menus/CheatSelectMenu; a class that derives from this one says what is in it:
//     MenuManager->PushMenu("CheatSelectMenu")->Find<CheatSelectController>()->Load<CutsceneSelectController>();
// While it is open the camera over the world stays where it is.
class CheatSelectController : public Component {
public:
    using Press = std::function<void(const std::string& entry)>;

    void Describe(Fields& fields) override;

    // Takes the place of this one.
    template <std::derived_from<CheatSelectController> T> Ref<T> Load() {
        auto selector = Object().Add<T>();
        selector->TakeOver(*this);
        selector->Fill();
        engine::Destroy(this);
        return selector;
    }

    // Fills the list.
    virtual void Fill() {}

    void OnFilterUpdated();
    void Close();

    Ref<engine::Label> Title;

    // What each entry and the head of each chapter are copies of.
    Ref<engine::Button> DefaultButton, ChapterButton;

    Ref<engine::UIRect> ContentRT;
    Ref<engine::TextField> FilterInput;

protected:
    void Begin(const std::string& menuName);

    // The heads count from 0. What is created next belongs to the last one.
    void AddChapter(bool isShown = true);
    void AddEntry(const std::string& name, Press press);
    int Chapters() const { return int(_chapterButtons.size()); }

    void showChapter(int chapter);
    void Resize();
    void ClearPrefabs();
    void SetPrefabButtonsActive(bool active);
    void ClearButtons();

    // The selector goes before what was chosen begins.
    void CloseMenu();

private:
    void TakeOver(const CheatSelectController& other);
    Ref<engine::Button> Copy(const Ref<engine::Button>& from, const std::string& text);
    std::vector<Ref<engine::Button>> _chapterButtons;
    std::vector<std::vector<FilteredButton>> _buttons;
};
