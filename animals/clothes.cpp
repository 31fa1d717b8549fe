/*
 * Swaps plain pictures for clothed ones on the sprites found below the figure at creation. It
 * repeats this each late update, as a clip may have set a plain one again.
 */
#include "animals/clothes.h"
#include "engine/render/renderer.h"

static const Register<Clothes> registered("Clothes");

void ClothedPart::Describe(Fields& fields) { ENGINE_FIELDS(Plain, Clothed); }
void Clothes::Describe(Fields& fields) { ENGINE_FIELDS(Parts); }

void Clothes::OnCreated() {
    _sprites = Object().FindAllBelow<engine::Sprite>(Self::Include, Hidden::Include);
    PutOn();
}
void Clothes::PutOn() {
    for (auto& sprite : _sprites) {
        if (!sprite) continue;
        auto part = std::ranges::find(Parts, sprite->Image(), &ClothedPart::Plain);
        if (part != Parts.end()) sprite->SetImage(part->Clothed);
    }
}
