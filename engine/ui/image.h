#pragma once
#include "engine/render/renderer.h"
#include "engine/ui/ui_rect.h"

namespace engine {

// Simple stretches the whole picture; Sliced leaves its borders as they are, if it has any.
ENGINE_ENUM(ImageMode, Simple, Sliced, Tiled, Filled)

ENGINE_ENUM(FillWay, LeftToRight, RightToLeft, BottomToTop, TopToBottom, Clockwise, CounterClockwise)

// A picture that fills its UIRect. Without a picture it is a plain area of its tint.
class Image : public Renderer {
public:
    void Describe(Fields& fields) override;
    const std::shared_ptr<Picture>& GetPicture() const { return _picture; }
    void SetPicture(std::shared_ptr<Picture> picture) { _picture = std::move(picture); }
    ImageMode Mode = ImageMode::Sliced;

    // Clockwise and CounterClockwise begin at the top.
    FillWay Fill = FillWay::LeftToRight;

    float FillAmount = 1;

    // Whether the middle of a nine-part picture is drawn.
    bool FillCenter = true;

    bool KeepAspect = false;
    bool CatchesPointer = true;
    Bounds WorldBounds() const override;
    void Paint(Painter& painter) override;

    // Paints it as the shape of a mask, also when its tint is transparent.
    void PaintShape(Painter& painter);

    void OnCreated() override;

private:
    std::shared_ptr<Picture> _picture;
};

// A whole texture, or a part of it: what cameras draw into.
class RawImage : public Renderer {
public:
    void Describe(Fields& fields) override;
    std::shared_ptr<Texture> Source;
    Rect Part{0, 0, 1, 1};
    bool CatchesPointer = true;
    Bounds WorldBounds() const override;
    void Paint(Painter& painter) override;
    void OnCreated() override;
};

// What lies below it shows only inside its rectangle, or inside its Image's shape.
class UIMask : public Component {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;
    Bounds WorldBounds() const;
    bool ByShape = false, ShowImage = true;
};
}
