/*
 * Keeps one slot for each service and fills it when it is first read. A getter goes to
 * Place::Read, which answers with the live service, else runs the maker that a DefaultService
 * registered, else falls back to the slot's own do-nothing object. Makers of components come back
 * here through ServiceFactory::AddPersistentObject, which puts a child below the manager's object
 * and makes the manager if need be. The setters replace what a slot holds. All slots and the
 * manager's reference share one global, and a maker has to be registered before a read can make
 * its service.
 */
#include "app/config/world/story_teller.h"
#include "app/game/level_flow.h"
#include "app/game/start_flow.h"
#include "app/game/world_touch.h"
#include "app/store/audit_logger.h"
#include "engine/base/log.h"
#include "services/achievement_service.h"
#include "services/analytics.h"
#include "services/asset_manager.h"
#include "services/crm.h"
#include "services/daily_quest_manager.h"
#include "services/environment.h"
#include "services/notification_service.h"
#include "services/platform_achievement_service.h"
#include "services/qubo_client.h"
#include "services/screenshot_director.h"
#include "services/service_factory.h"
#include "services/social/challenge_service.h"
#include "services/social/chat_service.h"
#include "services/social/clan_gifting_service.h"
#include "services/social/clan_service.h"
#include "services/social/mail_service.h"
#include "services/social/player_display_data_tracker.h"
#include "services/social/social_events_manager.h"
#include "services/social/social_login.h"
#include "services/social/social_service.h"
#include "services/ticket_manager.h"
#include "services/time_manager.h"

static const engine::Register<ServiceManager> registered("ServiceManager");

namespace {

// What a slot does once the object of its component was destroyed: None stays with the do-nothing
// answer, MakeAnew runs the maker again. Plain objects don't come to this, as the slot shares
// their ownership.
enum class WhenDestroyed { None, MakeAnew };

template <class T, WhenDestroyed whenDestroyed = WhenDestroyed::None> class Place {
public:
    T& Read() {
        if (T* service = _service.Get()) return *service;
        // Present() stays true after the object's end, which tells a service that is gone from one
        // that was never made. When the mail component is destroyed, Get() is null and Present()
        // true, so ended is true and the fallback answers from then on. For the time manager ended
        // is false, and the maker runs again.
        bool ended = _service.Present() && whenDestroyed == WhenDestroyed::None;
        // A service may ask for itself while it is made.
        if (ended || _making) return _none;
        // While this is set, a nested read of the same slot gets _none instead of starting the
        // maker a second time. A reference kept from such a read stays with the do-nothing object
        // even when the real service is in place.
        _making = true;
        engine::Guard("a service", [&] { _service = ServiceMaker<T>::Make(); });
        _making = false;
        if (T* service = _service.Get()) return *service;
        // Clears what the attempt left, such as a service whose object has already ended.
        // Otherwise Present() would be true and a slot with None would count as ended; now the
        // next read tries again.
        _service = nullptr;
        return _none;
    }
    // Logs first, while the slot still knows the old class name. An empty service resets the slot,
    // so that even one that had ended runs its maker at the next read. A plain object that nobody
    // else shares dies with the assignment, and references to it with it.
    void Swap(std::string_view label, const Service<T>& service) {
        Log::Debug("ServiceManager", "The {0} service was hotswapped from {1} to {2}", label, _service.ClassName(),
                   service.ClassName());
        _service = service;
    }
    bool Present() const { return _service.Present(); }

private:
    Service<T> _service;
    bool _making = false;
    // Being a plain T, it needs an interface that can be constructed by default and has no pure
    // virtual methods. A new method in an interface therefore needs a body that does nothing or
    // gives a harmless answer.
    T _none;
};

struct Services {
    // The one manager in charge, set in OnCreated and cleared in OnDestroyed.
    engine::Ref<ServiceManager> instance;
    Place<ISocialService> social;
    Place<ISocialLogin> socialLogin;
    Place<IMailService> mail;
    Place<QuboClientInterface> quboClient;
    Place<IAnalytics> analytics;
    Place<IAuditLogger> auditLogger;
    Place<IAchievementService> achievement;
    Place<ICrm> crm;
    Place<IEnvironment> environment;
    Place<IClanService> clan;
    Place<IClanGiftingService> clanGifting;
    Place<IChatService> chat;
    Place<IChallengeService> challenge;
    Place<IPlatformAchievementService> platformAchievement;
    Place<ISocialEventsManager> socialEvents;
    Place<IDailyQuestManager> dailyQuests;
    Place<ITicketManager> tickets;
    Place<IStartFlow> startFlow;
    Place<ILevelFlow> levelFlow;
    Place<IWorldTouch> worldTouch;
    Place<IStoryTeller> storyTeller;
    Place<IScreenshotDirector, WhenDestroyed::MakeAnew> screenshotDirector;
    Place<IPlayerDisplayDataTracker, WhenDestroyed::MakeAnew> playerDisplayData;
    Place<IAssetManager, WhenDestroyed::MakeAnew> assetManager;
    Place<ITimeManager, WhenDestroyed::MakeAnew> timeManager;
    Place<INotificationService, WhenDestroyed::MakeAnew> notifications;
};
// constinit rules out dynamic initialization of this holder, so static initializers in other files
// can't run ahead of it.
constinit engine::Global<Services> services;
}

// Callers should ask again at each use rather than keep the reference, since a swap, or the end of
// an object, changes what the slot answers.
ISocialService& ServiceManager::SocialService() { return services->social.Read(); }
ISocialLogin& ServiceManager::SocialLogin() { return services->socialLogin.Read(); }
IMailService& ServiceManager::Mail() { return services->mail.Read(); }
QuboClientInterface& ServiceManager::QuboClient() { return services->quboClient.Read(); }
IAnalytics& ServiceManager::Analytics() { return services->analytics.Read(); }
IAuditLogger& ServiceManager::AuditLogger() { return services->auditLogger.Read(); }
IAchievementService& ServiceManager::Achievement() { return services->achievement.Read(); }
ICrm& ServiceManager::CRM() { return services->crm.Read(); }
IEnvironment& ServiceManager::Environment() { return services->environment.Read(); }
IClanService& ServiceManager::ClanService() { return services->clan.Read(); }
IClanGiftingService& ServiceManager::ClanGiftingService() { return services->clanGifting.Read(); }
IChatService& ServiceManager::ChatService() { return services->chat.Read(); }
IChallengeService& ServiceManager::ChallengeService() { return services->challenge.Read(); }
IPlatformAchievementService& ServiceManager::PlatformAchievement() { return services->platformAchievement.Read(); }
ISocialEventsManager& ServiceManager::SocialEventsManager() { return services->socialEvents.Read(); }
IDailyQuestManager& ServiceManager::DailyQuestManager() { return services->dailyQuests.Read(); }
ITicketManager& ServiceManager::TicketManager() { return services->tickets.Read(); }
IStartFlow& ServiceManager::StartFlow() { return services->startFlow.Read(); }
ILevelFlow& ServiceManager::LevelFlow() { return services->levelFlow.Read(); }
IWorldTouch& ServiceManager::WorldTouch() { return services->worldTouch.Read(); }
IStoryTeller& ServiceManager::StoryTeller() { return services->storyTeller.Read(); }
IScreenshotDirector& ServiceManager::ScreenshotDirector() { return services->screenshotDirector.Read(); }
IPlayerDisplayDataTracker& ServiceManager::PlayerDisplayDataTracker() { return services->playerDisplayData.Read(); }
IAssetManager& ServiceManager::AssetManager() { return services->assetManager.Read(); }
ITimeManager& ServiceManager::TimeManager() { return services->timeManager.Read(); }
INotificationService& ServiceManager::NotificationService() { return services->notifications.Read(); }

// Still true after the service's object was destroyed, when SocialService() answers with the
// do-nothing object.
bool ServiceManager::HasSocialService() { return services->social.Present(); }

// The label serves the log alone and needn't match the getter: the clan gifting service is logged
// as "clanGifts".
void ServiceManager::SetSocialService(const Service<ISocialService>& service) {
    services->social.Swap("social", service);
}
void ServiceManager::SetSocialLogin(const Service<ISocialLogin>& service) {
    services->socialLogin.Swap("Social Login", service);
}
void ServiceManager::SetMail(const Service<IMailService>& service) { services->mail.Swap("mail", service); }
void ServiceManager::SetQuboClient(const Service<QuboClientInterface>& service) {
    services->quboClient.Swap("qubo client", service);
}
void ServiceManager::SetAnalytics(const Service<IAnalytics>& service) {
    services->analytics.Swap("analytics", service);
}
void ServiceManager::SetAuditLogger(const Service<IAuditLogger>& service) {
    services->auditLogger.Swap("auditLogger", service);
}
void ServiceManager::SetAchievement(const Service<IAchievementService>& service) {
    services->achievement.Swap("achievement", service);
}
void ServiceManager::SetCRM(const Service<ICrm>& service) { services->crm.Swap("crm", service); }
void ServiceManager::SetEnvironment(const Service<IEnvironment>& service) {
    services->environment.Swap("environment", service);
}
void ServiceManager::SetClanService(const Service<IClanService>& service) { services->clan.Swap("clan", service); }
void ServiceManager::SetClanGiftingService(const Service<IClanGiftingService>& service) {
    services->clanGifting.Swap("clanGifts", service);
}
void ServiceManager::SetChatService(const Service<IChatService>& service) { services->chat.Swap("chat", service); }
void ServiceManager::SetChallengeService(const Service<IChallengeService>& service) {
    services->challenge.Swap("challenge", service);
}

// The new object isn't returned directly: adding the component has to run OnCreated, which sets
// the instance that the last line reads. If no object can be made, the result is null.
engine::Ref<engine::SceneObject> ServiceManager::MyObject() {
    if (!services->instance)
        if (auto object = engine::SceneObject::Make("Service Manager")) object->Add<ServiceManager>();
    return services->instance ? &services->instance->Object() : nullptr;
}

void ServiceManager::OnCreated() {
    // The first manager wins. A later one takes its whole object with it, before it can replace
    // the instance or become persistent.
    if (services->instance) return engine::Destroy(Object());
    services->instance = this;
    Object().SetPersistent(true);
}
void ServiceManager::OnDestroyed() {
    // A surplus manager that OnCreated turned away ends here too, and must not clear the reference
    // to the one in charge.
    if (services->instance.Raw() == this) services->instance = nullptr;
}

engine::Ref<engine::SceneObject> ServiceFactory::AddPersistentObject(std::string_view name) {
    auto manager = ServiceManager::MyObject();
    // Without a manager the null travels up: AddPersistentComponent returns an empty reference,
    // the maker an empty service, and Place::Read answers with its fallback.
    return manager ? manager->AddChild(std::string(name)) : nullptr;
}
