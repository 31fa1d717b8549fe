#pragma once
#include "engine/animation/animator.h"
#include "tests/engine/scene/content_folder.h"

// A figure with a Head and an Arm, played by a controller or clips that the test writes. Frames are 1/64 s, which adds
// up exactly.
class FigureTest : public ContentFolderTest {
protected:
    static constexpr float Step = 1.f / 64;
    engine::Ref<engine::Animator> Figure(std::string_view controller) {
        Write("Figure.controller", controller);
        auto figure = Make("figure");
        figure->AddChild("Head")->SetLocalPosition({0, 2});
        figure->AddChild("Arm");
        figure->Add<Probe>();
        auto animator = figure->Add<engine::Animator>();
        animator->SetController(engine::Resources->Load<engine::Controller>("Figure"));
        journal->Take();
        return animator;
    }
    std::string Frames(int count, float seconds = Step) {
        journal->Take();
        for (; count > 0; count--) engine::RunFrame(seconds);
        return journal->Take();
    }
    static engine::Ref<engine::SceneObject> Part(std::string_view path) {
        return engine::FindObject("figure")->Child(path);
    }
};
