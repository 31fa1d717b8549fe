#pragma once
#include "engine/base/handlers.h"
#include "engine/scene/component.h"
#include "gs/crm/v3/elements_populator.h"
#include "gs/data/log.h"
#include <map>

namespace gs::crm::v3::ui {

// Shows the popups of actions, over all of the game. There is one for the whole run, and it has one document at a time.
//     canvas->PreparePopup(description, helper);
//     if (canvas->PopupReady()) canvas->OpenPopup();
class CustomerRelationshipCanvas : public engine::Component {
public:
    using Helper = containers::PopupRoot::Helper;

    // None while the app ends.
    static engine::Ref<CustomerRelationshipCanvas> GetCanvas();

    // Reads a document and loads what it shows. From now on only those who register after this call hear of it. A document
    // that can't be read is an error, and then the one before stays. The number names the document.
    int PreparePopup(const data::Dictionary& description, Helper& helper);

    // Whether everything in the document is there, and whether it is still this one.
    bool PopupReady() const { return _popupReady; }
    bool IsShowing(int document) const { return _document == document; }

    // A popup that isn't ready or can't be built is an error. Then nothing is open.
    void OpenPopup();
    void ClosePopup();

    // Unknown ids are ignored.
    void ShowAsset(const std::string& id) { SetVisible(id, true); }
    void HideAsset(const std::string& id) { SetVisible(id, false); }

    // True is for the way in, false for the way out. One that leaves while it arrives has first arrived.
    engine::Handlers<bool> OnAnimationDidStart, OnAnimationDidFinish;

    engine::Handlers<const std::string&, const std::vector<RelatedAction>&> OnButtonPressed;

private:
    enum class State { Closed, Open, Closing };

    void LoadAssets(const Helper& helper);
    void Arrive();
    void ButtonPressed(const containers::PopupButton& button);
    void SetVisible(const std::string& id, bool isVisible);

    // Where a popup comes from when it moves in, or goes to when it moves out.
    engine::Vector2 Outside(containers::PopupDirection direction, bool isIntro) const;
    engine::Routine Slide(engine::Vector2 destination, float speed, bool isIntro);
    void Teardown();

    std::unique_ptr<containers::PopupRoot> _root;
    int _document = 0;
    bool _popupReady = false;
    State _state = State::Closed;

    // The open popup is on its way in.
    bool _isArriving = false;

    // The part of the open popup that moves, and the elements on it.
    engine::Ref<engine::UIRect> _container;
    std::map<std::string, engine::Ref<engine::SceneObject>> _instantiatedAssets;

    log::Logger _logger = LoggerFactory::GetLogger("gs.crm.v3.ui.CustomerRelationshipCanvas");
};
}
