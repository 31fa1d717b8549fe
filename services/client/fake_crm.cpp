#include "services/client/fake_crm.h"
#include "engine/render/screen.h"
#include "engine/ui/control.h"
#include "engine/ui/ui_rect.h"
#include "gs/data/data.h"

static const Register<FakePopupSizer> registered("FakePopupSizer");

void FakePopupSizer::Describe(Fields& fields) { fields("Target", Target); }
void FakePopupSizer::SetupForPopupValues(float x, float y, float width, float height) {
    // Popups count from the upper edge.
    Target->SetPosition({x, -y});
    Target->SetSize({width, height});
}

void FakePopup::show() {
    _shown = _template ? engine::Instantiate(_template) : nullptr;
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

namespace {

using gs::data::Data;

// A popup that is so high on a screen of 1080 rows.
std::shared_ptr<FakePopup> PopupOf(const char* path, int size) {
    auto popup = std::make_shared<FakePopup>(engine::Resources->Load<Template>(path), "click");
    popup->Width = engine::Screen->Width() * size / 1080;
    popup->Height = engine::Screen->Height() * size / 1080;
    return popup;
}
std::shared_ptr<FakePopup> Badge() { return PopupOf("Menus/TESTING CRM/TestCrmBadge", 256); }
std::shared_ptr<FakePopup> FullPage() { return PopupOf("Menus/TESTING CRM/TestFullPageCrm", 500); }

using Event = std::shared_ptr<FakeCustomerRelationshipEvent>;
Event BadgeEvent() {
    return std::make_shared<FakeCustomerRelationshipEvent>(Badge(), "map_badge", Data::Obj("type", "fizzwhirl"));
}
Event PageEvent(const char* type, gs::data::Dictionary data = {}) {
    return std::make_shared<FakeCustomerRelationshipEvent>(FullPage(), type, std::move(data));
}

struct Response {
    std::string_view trigger;
    Event (*make)();
};
constexpr Response responses[] = {
    // Without a link nothing is opened.
    {"back_to_map",
     [] { return PageEvent("deep_link", Data::Obj("type", "web_url", "url", "https://example.org/a")); }},
    {"map_badge_click_fizzwhirl", [] { return PageEvent("map_badge_click_fizzwhirl"); }},
    {"game_launch", BadgeEvent},
    {"play_screen",
     [] { return PageEvent("deep_link", Data::Obj("type", "web_url", "link", "https://example.org/news")); }},
    {"end_of_content", BadgeEvent},
    // The presenter never shows what costs real money.
    {"out_of_currency", [] { return PageEvent("sale", Data::Obj("package", "currencyTier2", "price", 2.99)); }},
    {"map_ready", BadgeEvent},
};
const Response* Find(std::string_view trigger) {
    auto found = std::ranges::find(responses, trigger, &Response::trigger);
    return found == std::end(responses) ? nullptr : found;
}
}

std::shared_ptr<gs::crm::CustomerRelationshipEvent>
FakeCustomerRelationshipManager::CheckForEvent(std::string_view trigger) const {
    return IsEventAvailable(trigger) ? Find(trigger)->make() : nullptr;
}
bool FakeCustomerRelationshipManager::IsEventAvailable(std::string_view trigger) const {
    return Active && Find(trigger);
}
