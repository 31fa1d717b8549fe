/*
 * Shows test promotions. A popup instantiates its template, lets the sizer place it, reports that
 * it is shown and turns a press of its button into a click with a fixed argument. The manager gets
 * promotions from the makers in FakeGSFactory, once Active is set.
 */
#include "services/client/fake_crm.h"
#include "engine/ui/control.h"
#include "engine/ui/ui_rect.h"
#include "services/client/fake_gs_factory.h"

static const Register<FakePopupSizer> registered("FakePopupSizer");

void FakePopupSizer::Describe(Fields& fields) { ENGINE_FIELDS(Target); }
void FakePopupSizer::SetupForPopupValues(float x, float y, float width, float height) {
    // Popups count from the upper edge.
    Target->SetPosition({x, -y});
    Target->SetSize({width, height});
}

void FakePopup::show() {
    _shown = _template ? engine::Instantiate(_template) : nullptr;
    // Without a template nothing is shown, and onPopupShown isn't invoked.
    if (!_shown) return;
    if (auto sizer = _shown->FindBelow<FakePopupSizer>())
        sizer->SetupForPopupValues(float(X), float(Y), float(Width), float(Height));
    onPopupShown.Invoke();
    if (auto button = _shown->FindBelow<engine::Button>())
        button->Clicked.Register(this, [this] { click(_clickArgument); });
}

void FakePopup::hide() {
    if (_shown) engine::Destroy(_shown);
    _shown = nullptr;
}

std::shared_ptr<gs::crm::CustomerRelationshipEvent>
FakeCustomerRelationshipManager::CheckForEvent(std::string_view trigger) const {
    // The check comes first, since an unknown trigger has no maker to call.
    return IsEventAvailable(trigger) ? FakeGSFactory::MakerFor(trigger)() : nullptr;
}
bool FakeCustomerRelationshipManager::IsEventAvailable(std::string_view trigger) const {
    return Active && FakeGSFactory::MakerFor(trigger);
}
