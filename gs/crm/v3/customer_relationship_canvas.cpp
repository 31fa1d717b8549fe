/*
 * Loads one popup document at a time, builds it on a canvas of its own, and slides it in and out.
 * PreparePopup replaces the document, OpenPopup builds the elements, and ClosePopup or the next
 * PreparePopup removes them through Teardown. Slide runs over many frames, so the state and the
 * arriving flag decide what a call in between may do. Listeners hear of a popup that was opened in
 * a fixed order: way in started, way in finished, way out started, way out finished.
 */
#include "gs/crm/v3/customer_relationship_canvas.h"
#include "engine/base/clock.h"
#include "engine/platform/files.h"
#include "engine/render/picture.h"
#include "engine/render/text/font.h"
#include "engine/ui/canvas.h"
#include "gs/crm/promotion_limits.h"
#include "gs/crm/v3/displayable_action_helper.h"
#include "gs/data/errors.h"

namespace gs::crm::v3::ui {

using namespace containers;
using engine::Vector2;

static const engine::Register<CustomerRelationshipCanvas> registered("gs.crm.v3.ui.CustomerRelationshipCanvas");

// The canvas is as wide as this, and popups move as far as it is large.
static constexpr Vector2 referenceSize{1080, 1920};

engine::Ref<CustomerRelationshipCanvas> CustomerRelationshipCanvas::GetCanvas() {
    if (auto present = engine::FindComponent<CustomerRelationshipCanvas>()) return present;
    auto object = engine::SceneObject::Make("CRMCanvas");
    if (!object) return nullptr;
    object->SetPersistent(true);
    auto canvas = object->Add<engine::Canvas>();
    canvas->SortingOrder = 100;
    canvas->ReferenceSize = referenceSize;
    canvas->MatchHeight = 0;
    return object->Add<CustomerRelationshipCanvas>();
}

int CustomerRelationshipCanvas::PreparePopup(const data::Dictionary& description, Helper& helper) {
    // Built before anything is touched, so that an error in the description leaves the present
    // popup as it is.
    auto root = std::make_unique<PopupRoot>(description, helper);
    // The popup that is open makes way at once, and its action hears of it.
    if (_state == State::Open) {
        // A popup that is still sliding in reports its arrival first. DisplayableAction starts on
        // that call, and without it the Finish on the way out would be ignored.
        Arrive();
        OnAnimationDidStart.Invoke(false);
    }
    // Also covers a popup that was already Closing. Its way out has been announced, so only the
    // end is still to be told.
    if (_state != State::Closed) {
        Teardown();
        OnAnimationDidFinish.Invoke(false);
    }
    // Comes after the last calls to the old listeners and before the caller registers its own.
    for (auto* handlers : {&OnAnimationDidStart, &OnAnimationDidFinish}) handlers->Clear();
    OnButtonPressed.Clear();
    _root = std::move(root);
    _popupReady = false;
    try {
        LoadAssets(helper);
        _popupReady = true;
    } catch (const APIError& error) {
        _logger.Warn("All assets weren't available. Aborting!");
        _logger.Warn("{0}", error.Message());
    } catch (const std::exception& error) {
        _logger.Warn("Unknown exception: {0}", error.what());
    }
    // The document counts even if loading failed, and then PopupReady stays false. The first
    // number is 1, so the 0 that an action begins with matches no prepared document.
    return ++_document;
}

void CustomerRelationshipCanvas::LoadAssets(const Helper& helper) {
    // Elements may share a picture.
    std::map<std::string, std::shared_ptr<engine::Picture>> loaded;
    auto load = [&](const std::string& url) {
        auto& picture = loaded[url];
        // An empty url is no error. It gives an empty picture, so a button may go without one for
        // hit or over.
        if (picture || url.empty()) return picture;
        auto path = helper.ResolvePath(url, false);
        auto bytes = path.empty() ? std::nullopt : engine::Files->Read(path);
        if (!bytes || bytes->empty()) throw APIError("Couldn't read image " + url + " bytes");
        auto texture = ReadPicture(std::move(*bytes));
        if (!texture) {
            DropPicture(path);
            throw FormatError(url + " is no picture that can be shown");
        }
        picture = engine::Picture::From(texture);
        return picture;
    };
    for (auto& asset : _root->assets) {
        if (auto* image = dynamic_cast<PopupImage*>(asset.get())) image->imageSprite = load(image->url);
        if (auto* button = dynamic_cast<PopupButton*>(asset.get())) {
            button->hitSprite = load(button->hitUrl);
            button->overSprite = load(button->overUrl);
        }
        if (auto* text = dynamic_cast<PopupTextAsset*>(asset.get())) {
            text->font.font = engine::Resources->Peek<engine::Font>(text->font.url);
            if (!text->font.font) throw APIError("Couldn't find " + text->font.url + " font file!");
        }
    }
}

void CustomerRelationshipCanvas::OpenPopup() {
    if (!_popupReady || _state != State::Closed) throw APIError("Popup isn't ready!");
    Vector2 start;
    try {
        _container = ElementsPopulator::InstantiateRoot(*_root, Object());
        for (auto& asset : _root->assets)
            _instantiatedAssets[asset->id] = ElementsPopulator::InstantiateAsset(
                *asset, _container->Object(), [this](const PopupButton& button) { ButtonPressed(button); });
        // Worked out inside the try, so that an error here also removes the elements already
        // built.
        if (!_root->intro.IsStatic()) start = Outside(_root->intro.Direction(), true);
    } catch (...) {
        // Half a popup must not stay over the game.
        Teardown();
        throw;
    }
    // Set before the listeners are called, so that one of them can close the popup at once.
    // ClosePopup does nothing unless the state is Open.
    _state = State::Open;
    _isArriving = true;
    OnAnimationDidStart.Invoke(true);
    // Somebody may have closed it already.
    if (!_isArriving) return;
    if (_root->intro.IsStatic()) return Arrive();
    Vector2 place = _container->Position();
    _container->SetPosition(start);
    Start(&CustomerRelationshipCanvas::Slide, place, _root->intro.speed, true);
}

void CustomerRelationshipCanvas::Arrive() {
    // The flag is cleared before the call. A listener that closes the popup gets here again
    // through ClosePopup, and the arrival is still told only once.
    if (std::exchange(_isArriving, false)) OnAnimationDidFinish.Invoke(true);
}

void CustomerRelationshipCanvas::ClosePopup() {
    if (_state != State::Open) return;
    _state = State::Closing;
    // Otherwise the slide inwards would go on and pull against the slide outwards.
    StopRoutines();
    Arrive();
    OnAnimationDidStart.Invoke(false);
    try {
        if (!_root->outro.IsStatic()) {
            Vector2 end = Outside(_root->outro.Direction(), false);
            Start(&CustomerRelationshipCanvas::Slide, end, _root->outro.speed, false);
            return;
        }
    } catch (const APIError& error) {
        _logger.Warn("The popup leaves at once: {0}", error.Message());
    }
    Teardown();
    OnAnimationDidFinish.Invoke(false);
}

Vector2 CustomerRelationshipCanvas::Outside(PopupDirection direction, bool isIntro) const {
    // Only one coordinate changes, the other keeps the popup's place. With a place of {0, 0}, Left
    // gives {1080, 0} for the way in and {-1080, 0} for the way out.
    Vector2 place = _container->Position();
    // Who moves to the left comes from the right.
    float side = isIntro ? 1 : -1;
    switch (direction) {
    case PopupDirection::Left: return {side * referenceSize.x, place.y};
    case PopupDirection::Right: return {-side * referenceSize.x, place.y};
    case PopupDirection::Up: return {place.x, -side * referenceSize.y};
    default: return {place.x, side * referenceSize.y};
    }
}

// The pull grows with time, so that the popup is there after 1 / speed seconds at the latest.
engine::Routine CustomerRelationshipCanvas::Slide(Vector2 destination, float speed, bool isIntro) {
    // Close enough to end the loop. The exact place is set after it.
    constexpr float MinimumDistanceThreshold = 0.3f;
    float progress = 0;
    co_await engine::EndOfFrame();
    while (_container && engine::Distance(destination, _container->Position()) > MinimumDistanceThreshold) {
        Vector2 place = _container->Position();
        // Each frame covers a growing share of what is left. With speed 2 and frames of 0.1
        // seconds the shares are 0, 0.2, 0.4, 0.6, 0.8 and 1, so 1080 units shrink to 1080, 864,
        // 518.4, 207.36, 41.47 and 0. The limit of 1 keeps a long frame from carrying the popup
        // past its destination.
        _container->SetPosition(place + (destination - place) * std::min(progress, 1.f));
        progress += engine::Time->FrameTime() * speed;
        co_await engine::EndOfFrame();
    }
    if (_container) _container->SetPosition(destination);
    // Leaves the popup at its destination for one frame before anybody hears of it or it is
    // removed.
    co_await engine::EndOfFrame();
    if (isIntro) co_return Arrive();
    Teardown();
    OnAnimationDidFinish.Invoke(false);
}

void CustomerRelationshipCanvas::Teardown() {
    StopRoutines();
    // Found by its name and not through _container, which is still empty if InstantiateRoot has
    // thrown.
    if (auto root = Object().Child("root")) engine::Destroy(root);
    _container = nullptr;
    _instantiatedAssets.clear();
    _root = nullptr;
    // The document keeps its number but is no longer ready, so each PreparePopup allows one
    // showing at most.
    _popupReady = _isArriving = false;
    // Teardown itself tells nobody. Its callers do that afterwards, and listeners then find the
    // canvas Closed.
    _state = State::Closed;
}

void CustomerRelationshipCanvas::ButtonPressed(const PopupButton& button) {
    if (_state != State::Open) return;
    // The first of the actions may end the popup, and the button with it.
    auto id = button.id;
    auto actions = button.relatedActions;
    OnButtonPressed.Invoke(id, actions);
}

void CustomerRelationshipCanvas::SetVisible(const std::string& id, bool isVisible) {
    auto found = _instantiatedAssets.find(id);
    // After Teardown the map is empty, so a late call for an element of a closed popup does
    // nothing.
    if (found != _instantiatedAssets.end() && found->second) found->second->SetActive(isVisible);
}
}
