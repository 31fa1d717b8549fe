#pragma once
#include "engine/scene/component.h"

class IAchievementService;
class IAnalytics;
class IAssetManager;
class IAuditLogger;
class IChallengeService;
class IChatService;
class IClanGiftingService;
class IClanService;
class ICrm;
class IDailyQuestManager;
class IEnvironment;
class ILevelFlow;
class IMailService;
class INotificationService;
class IPlatformAchievementService;
class IPlayerDisplayDataTracker;
class IScreenshotDirector;
class ISocialEventsManager;
class ISocialLogin;
class ISocialService;
class IStartFlow;
class IStoryTeller;
class ITicketManager;
class ITimeManager;
class IWorldTouch;
class QuboClientInterface;
template <class T> class Service;

// The way to the services that live for the whole run:
//     ServiceManager::Analytics().AppInitEnd();
// Each is made at its first use, by the class that its folder has registered (services/service_factory.h, also for the
// setters). There is always an answer: where a service is missing, or its object was destroyed, it is an object of the
// interface itself, which does nothing.
class ServiceManager : public engine::Component {
public:
    static ISocialService& SocialService();
    static ISocialLogin& SocialLogin();
    static IMailService& Mail();
    static QuboClientInterface& QuboClient();
    static IAnalytics& Analytics();
    static IAuditLogger& AuditLogger();
    static IAchievementService& Achievement();
    static ICrm& CRM();
    static IEnvironment& Environment();
    static IClanService& ClanService();
    static IClanGiftingService& ClanGiftingService();
    static IChatService& ChatService();
    static IChallengeService& ChallengeService();
    static IPlatformAchievementService& PlatformAchievement();
    static ISocialEventsManager& SocialEventsManager();
    static IDailyQuestManager& DailyQuestManager();
    static ITicketManager& TicketManager();

    // What lies below the start, the levels, the menus and the stories asks them here.
    static IStartFlow& StartFlow();
    static ILevelFlow& LevelFlow();
    static IWorldTouch& WorldTouch();
    static IStoryTeller& StoryTeller();

    // These are made anew when their object was destroyed.
    static IScreenshotDirector& ScreenshotDirector();
    static IPlayerDisplayDataTracker& PlayerDisplayDataTracker();
    static IAssetManager& AssetManager();
    static ITimeManager& TimeManager();
    static INotificationService& NotificationService();

    // Asks without making the service.
    static bool HasSocialService();

    // Puts another service in place. The old one stays on its object. After nullptr the next use makes the usual one
    // again.
    static void SetSocialService(const Service<ISocialService>& service);
    static void SetSocialLogin(const Service<ISocialLogin>& service);
    static void SetMail(const Service<IMailService>& service);
    static void SetQuboClient(const Service<QuboClientInterface>& service);
    static void SetAnalytics(const Service<IAnalytics>& service);
    static void SetAuditLogger(const Service<IAuditLogger>& service);
    static void SetAchievement(const Service<IAchievementService>& service);
    static void SetCRM(const Service<ICrm>& service);
    static void SetEnvironment(const Service<IEnvironment>& service);
    static void SetClanService(const Service<IClanService>& service);
    static void SetClanGiftingService(const Service<IClanGiftingService>& service);
    static void SetChatService(const Service<IChatService>& service);
    static void SetChallengeService(const Service<IChallengeService>& service);

    // The object "Service Manager", which all of them stand below. It survives changes of the scene.
    static engine::Ref<engine::SceneObject> MyObject();

    void OnCreated() override;
    void OnDestroyed() override;
};
