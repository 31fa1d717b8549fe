#include "animals/clothes.h"
#include "engine/render/renderer.h"

static const Register<Clothes> registered("Clothes");

void ClothedPart::Describe(Fields& fields) {
    fields("Plain", Plain);
    fields("Clothed", Clothed);
}
void Clothes::Describe(Fields& fields) { fields("Parts", Parts); }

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
