/*
 * Plays one scripted session in the Controls scene twice, first without a window and then with
 * one, and expects the same log lines from both. Handlers on the controls log what happens with
 * the game time in front, and the frame loop adds samples of the animation and the particles. Both
 * runs need a reset engine, the same folders and the same seeds before the scene loads, or they
 * differ from the start. In the end some phrases are looked for, so that two equally empty runs
 * don't pass.
 */
#include "engine/animation/animator.h"
#include "engine/base/random.h"
#include "engine/input/input.h"
#include "engine/platform/window.h"
#include "engine/render/particles.h"
#include "engine/render/text/label.h"
#include "engine/scene/scenes.h"
#include "engine/scene/template.h"
#include "engine/scene/tweens.h"
#include "engine/ui/controls.h"
#include "tests/engine/scene/content_folder.h"
#include "tests/support/source_dir.h"

using namespace engine;

namespace {

using SameRunTest = ContentFolderTest;

// A menu with a figure and effects in it, played by a script. What happens in it depends on layout, measured text,
// clips, chance and what the mouse hits.
std::vector<std::string> PlayMenu() {
    Time->SetStepped(true);
    // The handlers draw from Random too, so one draw more in either run would change what the
    // later ones give.
    Random->Seed(7);
    Chance->Seed(7);
    LogLines lines;
    auto say = [](const std::string& what) { Log->Info(ToText(Time->GameTime()) + " " + what); };
    LoadScene("Controls");
    RunFrames(4);
    auto panel = FindObject("Menu/Settings");
    auto lion = Instantiate("Figures/Lion/Lion", panel);
    lion->SetLocalScale(100);
    auto animator = lion->Find<Animator>();

    for (auto& button : FindComponents<Button>())
        button->Clicked.Register(button, [=] {
            say("clicked " + button->Object().Name());
            animator->SetTrigger(Random->Range(0, 2) ? "Happy" : "Wave");
            auto pop = Instantiate("Effects/Pop", panel);
            pop->SetLocalScale(100);
            Move(pop, button->Object().Position(), 0.3f).Then(pop, [=] {
                say("landed at " + ToText(pop->Position().y));
            });
        });
    for (auto& toggle : FindComponents<Toggle>())
        toggle->Changed.Register(toggle, [=](bool on) { say(toggle->Object().Name() + (on ? " on" : " off")); });
    for (auto& slider : FindComponents<Slider>())
        slider->Changed.Register(slider, [=](float value) { say(slider->Object().Name() + " " + ToText(value)); });
    FindComponent<TextField>()->Ended.Register(Nobody, [=](const std::string& text) { say("wrote " + text); });
    FindComponent<DropDown>()->Changed.Register(Nobody, [=](int index) { say("chose " + std::to_string(index)); });
    auto list = FindComponent<ScrollView>();
    list->Changed.Register(list, [=](Vector2 position) { say("scrolled to " + ToText(position.y)); });

    Input->Play(R"(
        click 230 530
        drag 500 530 400 535 0.2
        click 250 337
        type Leo
        click 510 337
        wait 0.3
        click 510 190
        drag 900 250 900 420 0.1
        wait 1.5
        click 900 385
        click 1070 115)");
    // The script may be over while a pop is still moving; waiting for it keeps its landing in the
    // lines.
    while (Input->Playing() || Schedule->IsBusy(FindObject("Pop(Clone)"))) {
        RunFrame(1.f / 60);
        // One sample in ten frames, so six for a second of frame time.
        if (Time->Frame() % 10) continue;
        say("the head is at " + ToText(lion->Child("Body/Head")->Position().y));
        for (auto& emitter : FindComponents<Emitter>())
            if (auto& particles = emitter->Particles(); !particles.empty())
                say(std::to_string(particles.size()) + " " + emitter->Object().Name() + ", the first at " +
                    ToText(particles[0].position.x));
    }
    return lines.Take();
}

}

TEST_F(SameRunTest, DrawnAndHeadlessAlike) {
    // SDL reads this when its video starts, so it has to be set before the window opens.
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    std::vector<std::string> runs[2];
    for (bool drawn : {false, true}) {
        ResetEngine();
        Files->SetFolders(SourceDir("/content"), folder + "_kept", folder + "_temporary");
        // Without drawing, Open isn't even called and false equals false; with drawing, a window
        // that fails to open ends the test.
        ASSERT_EQ(drawn && Window->Open("Test"), drawn);
        runs[drawn] = PlayMenu();
    }
    EXPECT_EQ(runs[true], runs[false]);
    std::string all;
    for (auto& line : runs[false]) all += line + "\n";
    for (auto part : {"Sound off", "SoundVolume", "wrote Leo", "chose 1", "scrolled", "clicked Level", "clicked Play",
                      "landed", "Shards"})
        EXPECT_NE(all.find(part), all.npos) << part << " in\n" << all;
}
