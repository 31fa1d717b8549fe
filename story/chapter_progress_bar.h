#pragma once
#include "core/engine.h"

class BaseMeter;
namespace engine {
class Label;
class UIRect;
}

// Comes up at the lower edge, tells how far the player is in a chapter, and goes.
class ChapterProgressBar : public Component {
public:
    void Describe(Fields& fields) override;
    void Init(int chapterNum);

    Ref<BaseMeter> Meter;
    Ref<engine::Label> TaskText;
    Ref<engine::UIRect> Body;
};
