/*
 * Holds three steps for the start of play: one brings saved progress up to date, one marks the
 * first run and gives the starting gifts, one plays the introductory film. The first two do their
 * work in OnEnter and leave at once. The film stays active over many updates: Open builds the
 * player, Prepared starts it, and OnUpdate handles captions and skipping. Its end, a failure, a
 * skip or a film that can't be played lead to VideoEndReached, then through a transition to
 * Shutdown, while OnExit puts picture and sound back.
 */
#include "app/flow/first_play_steps.h"
#include "app/config/animals/animal_config.h"
#include "app/config/config_sections.h"
#include "app/config/game_config.h"
#include "app/config/soak_test.h"
#include "app/config/world/story_graph.h"
#include "app/config/world/world_config.h"
#include "app/game/game_manager.h"
#include "app/player/player_animals.h"
#include "app/player/player_state.h"
#include "app/player/player_world.h"
#include "app/player/state_key.h"
#include "app/player/story_progress.h"
#include "app/store/inventory_cosmetics.h"
#include "app/store/player_rewards.h"
#include "app/store/redeemable_item.h"
#include "core/constants/menus.h"
#include "core/constants/state_keys.h"
#include "core/log/log.h"
#include "core/text/localizer.h"
#include "core/util/safe_call.h"
#include "core/util/spawn.h"
#include "engine/animation/film_player.h"
#include "engine/audio/audio.h"
#include "engine/base/registry.h"
#include "engine/input/input.h"
#include "engine/render/camera.h"
#include "engine/render/text/label.h"
#include "engine/ui/canvas.h"
#include "engine/ui/tweens.h"
#include "engine/ui/ui_rect.h"
#include "hud/status_menu.h"
#include "hud/title_screen.h"
#include "services/analytics.h"
#include "services/device_manager.h"
#include "services/input_controller.h"
#include "services/qubo_client.h"
#include "services/service_manager.h"
#include "services/sound_manager.h"
#include "ui/camera_manager.h"
#include "ui/menu_manager.h"
#include "ui/text_fixer.h"
#include "ui/transition_manager.h"
#include "world/task_state_manager.h"
#include "world/world_task.h"

// The registry is given the text, not the class name, so a renamed class should keep its old text
// here.
static const engine::Register<ActionPatchProgression> patchProgression("ActionPatchProgression");
static const engine::Register<ActionFirstRun> firstRun("ActionFirstRun");
static const engine::Register<ActionIntroVideo> introVideo("ActionIntroVideo");

// A newer version may have added places and stories to chapters that lie behind the player, where nothing leads any more.
static void CompletePassedTasks() {
    for (auto& graph : GameManager->WorldEntry().StoryGraphs) {
        auto* chapter = graph ? graph->GetChapterNode() : nullptr;
        // For a player in chapter 5 this completes chapters 1 to 4 and leaves 5 alone. Graphs
        // without a chapter node are skipped.
        if (!chapter || chapter->Chapter >= StoryUtil::GetPlayerChapter()) continue;
        for (auto* story : graph->GetAllNodes<StoryNode>())
            if (!story->IsCompleteNoRepeat()) story->SetComplete();
        for (auto* task : graph->GetAllNodes<TaskNode>()) {
            // The node in the story and the state of the place in the world are kept apart, so
            // both have to be set. States other than INCOMPLETE are left as they are.
            if (!task->IsComplete()) task->SetComplete();
            if (TaskStateManager::GetWorldTaskState(task->TaskId) != TaskState::INCOMPLETE) continue;
            TaskStateManager::SetWorldTaskState(task->TaskId, TaskState::COMPLETE);
            // Places that are already loaded would still look unfinished. The loop goes on after a
            // match, because more than one place can carry the same id.
            for (auto& place : TaskStateManager::GetLoadedTasks())
                if (place->TaskId == task->TaskId) place->SetTaskVisual();
        }
    }
}

void ActionPatchProgression::OnEnter() {
    PlayerState::SetWorldSaturation(1);
    // Comes before the other patches, so that tasks completed here count when they ask for
    // completed tasks.
    CompletePassedTasks();
    // Nobody is muddy before a story has said so, also not who came before there was any mud.
    for (auto& animal : AnimalConfig::instance()->AnimalList)
        if (!PlayerState::HasValue(StateKey(GameConst::PLAYER_ANIMALS_CLEANED_PREFIX, animal.Name)))
            PlayerState::CleanAnimal(animal.Name, AnimalConfig::instance(), true);
    // The tortoise that walks about doesn't stand at the table of its party as well.
    if (PlayerState::IsAnimalUnlocked("TortoiseFriend")) PlayerState::RemoveWorldObjectById("tortoise");
    // Whoever left the game in the middle of the story of the rain is told it anew, in a dry garden.
    constexpr int rainChapter = 4;
    constexpr auto rainStory = "ru5kWUUOuvdrjS9OhUmAmQ";
    // In chapter 4 with the story untold the object is removed. Once the story is complete, or
    // from chapter 5 on, it stays.
    if (StoryUtil::GetPlayerChapter() <= rainChapter && BaseNode::GetNodeState(rainStory) != NodeState::COMPLETE)
        PlayerState::RemoveWorldObjectById("AfterRain");
    // These stories give clothes that they didn't give at first.
    for (auto [task, outfit] : {std::pair("ch2_lionbed", 33), std::pair("ch7_hut", 36), std::pair("ch7_hut", 37)})
        if (StoryUtil::IsTaskComplete(task)) InventoryManager::UnlockOutfit(outfit);
    // That of the gong left the soup in its pot.
    if (StoryUtil::IsTaskComplete("ch5_gong")) TaskStateManager::SetWorldTaskState("clue_soup", TaskState::COMPLETE);
    // Nothing above waits for the player, so the step ends in the same call in which it began.
    ExitState();
}

void ActionFirstRun::OnEnter() {
    constexpr int version = 3;
    PlayerState::SetValue(GameConst::GAMECONFIG_VERSION, version);
    PlayerState::SetValue(GameConst::PLAYER_FIRST_RUN, version);
    // Read before it is set below, because the decision about sending the progress still needs the
    // old value.
    bool wasGranted = PlayerState::GetBool(GameConst::PLAYER_START_CURRENCY_AWARDED);
    Log::Debug(this, "GrantFreeCoins startCurrencyGranted {0}", wasGranted ? "True" : "False");
    if (!wasGranted) {
        // Marked before the gifts are added, so that entering this step again doesn't give them
        // twice.
        PlayerState::SetValue(GameConst::PLAYER_START_CURRENCY_AWARDED, true);
        PlayerState::AddGameBonus(RedeemableItem::Create(GameConfig::instance().FirstStartupGifts), "FirstStartup",
                                  false);
    }
    // The progress is sent with the next change; before there is a world, that is soon enough.
    if (wasGranted || StatusMenu::instance()) ServiceManager::QuboClient().UpdateServer();
    ExitState();
}

// ---------------------------------------------------------------------- The film

bool ActionIntroVideo::CanPlayVideo() {
    // It is enough that a value is stored, whatever it is. In the log below, True means the film
    // was played before, and False that the device can't play it.
    bool hasPlayed = PlayerState::HasValue(GameConst::PLAYED_VIDEO);
    if (hasPlayed || !DeviceManager::CanPlayVideo()) {
        Log::Info("ActionIntroVideo", std::string("Intro skipped. Has Value: ") + (hasPlayed ? "True" : "False"));
        return false;
    }
    // Asked last, so the line about the test is logged only for players who would otherwise have
    // seen the film.
    if (GameConfig::instance().AbTests->ShowIntroVideo) return true;
    Log::Info("ActionIntroVideo", "Intro skipped for AB test.");
    return false;
}

// Phones always show the film that ships with them.
std::string ActionIntroVideo::GetUrl() {
    // Elsewhere the configured film is used, but only if it is among the resources; otherwise the
    // one that ships is shown there too.
    auto& other = GameConfig::instance().IntroVideoUrl;
    return engine::Device->IsMobile || !engine::Resources->Has(other) ? "Films/intro_video" : other;
}

void ActionIntroVideo::OnEnter() {
    // Even without a film the step leaves by the usual transition. VideoEndReached copes with a
    // missing player.
    if (!CanPlayVideo()) return VideoEndReached();
    SoundManager::StopPlaylist();
    // Stored before the film is opened, so one that fails or is broken off isn't tried again at
    // the next start.
    PlayerState::SetValue(GameConst::PLAYED_VIDEO, true);
    // Remembered now, because it decides at the end which transition is used and whether the state
    // goes back to WORLD.
    _isFromSettings = bool(MenuManager->GetMenu(GameConst::Menu_SettingsMenu));
    GameManager->SetHUDState(HUDState::NONE);
    CameraEffects->ShowWorld(false);
    if (Open()) return ServiceManager::Analytics().TutorialStep("IntroVideo");
    Log::Error(this, "Video player failed to instantiate.");
    VideoEndReached();
}

// True means that the player was built, not that the film can be shown. That is reported later by
// Prepared or Failed.
bool ActionIntroVideo::Open() {
    auto screen = CGUtil::SpawnFromPrefab("Menus/VideoPlayer", engine::Ref<engine::SceneObject>());
    if (!screen) return false;
    auto camera = screen->Add<engine::Camera>();
    camera->Clear = engine::CameraClear::Depth;
    camera->Background = {0, 0, 0, 1};
    camera->Mask = engine::MaskOf({"Cutscene"});
    camera->Near = 1;
    camera->Far = 100;
    camera->Depth = 20;
    // Needs the camera added above, because the captions are placed by its aspect.
    FindLabels(screen);
    auto speaker = screen->Add<engine::AudioSource>();
    speaker->Volume = 0.7f;
    speaker->Group = "Music";
    _videoPlayer = screen->Add<engine::FilmPlayer>();
    _videoPlayer->Viewer = camera;
    _videoPlayer->Speaker = speaker;
    _videoPlayer->Url = GetUrl();
    _videoPlayer->EndReached.Register(this, &ActionIntroVideo::VideoEndReached);
    _videoPlayer->Prepared.Register(this, &ActionIntroVideo::Prepared);
    // A failure takes the same way out as the end of the film, so the player isn't left before a
    // dark screen.
    _videoPlayer->Failed.Register(this, [this](const std::string& message) {
        Log::Error(this, "Video playback error: " + message);
        VideoEndReached();
    });
    // Comes after the handlers are registered, so that a film which is ready or fails at once is
    // still heard.
    _videoPlayer->Prepare();
    return true;
}

void ActionIntroVideo::FindLabels(const engine::Ref<engine::SceneObject>& screen) {
    auto find = [&](const char* path) {
        // A label that isn't in the prefab becomes null, and those who use the labels check for
        // that.
        auto object = screen->Child(path);
        return object ? object->Find<engine::Label>() : nullptr;
    };
    _videoText = find("Canvas/Text");
    _finalText = find("Canvas/FinalText");
    _skipText = find("Canvas/Skip");
    // Captions keep clear of the lower edge on screens that aren't as long as the film.
    constexpr float longest = 2.1653333f, rise = 16.6f;
    // On a screen of aspect 1.7778 about 0.3876 is missing, and the captions rise by 0.3876 *
    // 16.6, about 6.43. On longer screens the value is negative and they stay where they are.
    float missing = longest - screen->Find<engine::Camera>()->Aspect();
    for (auto& label : {_videoText, _finalText, _skipText})
        if (label && missing > 0)
            label->Object().SetLocalPosition(label->Object().LocalPosition() + engine::Vector3(0, missing * rise, 0));
}

void ActionIntroVideo::Prepared() {
    constexpr float untilItIsSeen = 0.33f;
    // Lifted again in OnExit, whichever way the step ends.
    SoundManager::SetMuteAllAudio(true);
    engine::FadeIn(_videoPlayer->Object().Child("Canvas"), untilItIsSeen);
    _videoPlayer->Play();
    // The title screen stays until the film has faded in over it, so no gap shows between them.
    engine::After(this, untilItIsSeen, [] { TitleScreen::KillTitleScreen(); });
}

// The makers learn how much of the film was seen, from 0 to 1.
static void ReportSkip(double completion) {
    constexpr double places = 1e10;
    auto data = gs::data::Dictionary::New();
    // Rounded to ten places: a third of the film is sent as 0.3333333333.
    data.Set("completion", std::round(completion * places) / places);
    ServiceManager::Analytics().AppItemClickedWithData("introMovie", data);
}

void ActionIntroVideo::OnUpdate() {
    constexpr double untilInputCounts = 0.5, neverShown = 3.5;
    // Once the end has begun, a further tap must not report a second skip.
    if (!_videoPlayer || _isEnding) return;
    double time = _videoPlayer->Time(), length = _videoPlayer->Length();
    UpdateText(time);
    if (!_videoPlayer->Playing()) return;
    // The hint appears at the moment from which input counts. A tap meant for the screen before
    // the film is thus ignored for half a second.
    if (_skipText && time >= untilInputCounts) _skipText->Object().SetActive(true);
    if (time >= untilInputCounts && WantsToSkip()) {
        // A length of 0 would mean a division by zero, so the skip is then reported as 0.
        ReportSkip(length > 0 ? time / length : 0);
        return VideoEndReached();
    }
    // A film of 60 seconds ends here at 56.5.
    if (time >= length - neverShown) VideoEndReached();
}

bool ActionIntroVideo::WantsToSkip() {
    // A soak test has nobody to tap, so it skips as soon as input counts.
    return InputController::Now->DoubleTap || engine::Input->WasReleased(engine::Key::Escape) || SoakTest::Active();
}

void ActionIntroVideo::UpdateText(double time) {
    constexpr float step = 0.1f;
    auto& captions = GameConfig::instance().VideoText;
    if (captions.empty() || !_videoText || !_finalText) return;
    // The start belongs to a caption and the end doesn't: with captions from 2 to 4 and from 4 to
    // 6, the second one shows at exactly 4.
    auto caption = std::ranges::find_if(captions, [=](auto& each) { return each.start <= time && time < each.end; });
    bool isTextOn = caption != captions.end();
    if (isTextOn) {
        FixedText(_videoText, Localizer::Key(caption->locKey));
        _finalText->SetText("");
    }
    // Ten updates take a caption from hidden to full, so the speed follows the frame rate. Its
    // text is left in place after its time, so that it can fade out rather than vanish.
    _videoText->SetAlpha(std::clamp(_videoText->Alpha() + (isTextOn ? step : -step), 0.f, 1.f));
    _finalText->SetTint(_videoText->Tint());
}

// ---------------------------------------------------------------------- Its end

void ActionIntroVideo::VideoEndReached() {
    // Noted even while another step covers this one, so that OnResume can start the ending later.
    // The test below asks IsActive first: were _isEnding set while covered, the later call would
    // return at once and the step would never finish.
    _isOver = true;
    // Under another step nobody would see the clouds.
    if (!IsActive() || std::exchange(_isEnding, true)) return;
    auto& ui = *GameConfig::instance().UI;
    // Its music goes with the picture.
    if (auto speaker = _videoPlayer ? _videoPlayer->Speaker : nullptr)
        engine::Schedule->Value(speaker, speaker->Volume, 0, ui.CloudTransitionIntroDuration,
                                [speaker](float volume) { speaker->Volume = volume; });
    // Started from the settings, nothing else follows that would open the picture again, so the
    // logo is ended here. The clouds below are left closed by this step.
    if (_isFromSettings)
        return TransitionManager::BeginLogo(CGUtil::SafeAction(this, [this] {
            TransitionManager::End({}, 0.5f);
            Shutdown();
        }));
    TransitionManager::Begin(TransitionType::CLOUD, ui.CloudTransitionIntroDuration,
                             CGUtil::SafeAction(this, [this] { Shutdown(); }), ui.FogTransitionColorPrimary,
                             ui.FogTransitionColorSecondary);
}
void ActionIntroVideo::OnResume() {
    // Finishes an ending that was held back while the step was covered. If one has already begun,
    // _isEnding stops the call.
    if (_isOver) VideoEndReached();
}

void ActionIntroVideo::Shutdown() {
    // ExitState may lead to OnExit, which destroys the player as well. The second call finds it
    // null and does nothing.
    DestroyVideoPlayer();
    if (_isFromSettings) GameManager->SetState(GameState::WORLD);
    ExitState();
}

void ActionIntroVideo::OnExit() {
    // Repeated here for the case that the step is left without passing through Shutdown. The
    // buttons hidden in OnEnter aren't brought back here.
    DestroyVideoPlayer();
    CameraEffects->ShowWorld(true);
    SoundManager::SetMuteAllAudio(false);
}

void ActionIntroVideo::DestroyVideoPlayer() {
    // Takes the whole screen with it, including camera, speaker and labels. Resetting the pointer
    // also keeps OnUpdate from touching those labels afterwards.
    if (_videoPlayer) engine::Destroy(&_videoPlayer->Object());
    _videoPlayer = nullptr;
}
