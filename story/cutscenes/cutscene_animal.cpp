/*
 * Chooses an animal's model from its AnimalConfig entry and readies it once it hangs in place.
 * Spawn passes the chosen name to the inherited Load, which calls OnLoaded before LoadedEvent goes
 * out.
 */
#include "animals/animal_base.h"
#include "app/config/animals/animal_config.h"
#include "effects/standing_picture.h"
#include "services/asset_manager.h"
#include "services/service_manager.h"
#include "story/cutscenes/cutscene_object.h"
#include "world/walking_figure.h"

static const Register<CutsceneAnimal> registered("CutsceneAnimal");

void CutsceneAnimal::Describe(Fields& fields) {
    CutsceneObject::Describe(fields);
    ENGINE_FIELDS(LowRes, HatName);
}

const AnimalData* CutsceneAnimal::Data() const { return AnimalConfig::Find(Name.empty() ? Object().Name() : Name); }

std::string CutsceneAnimal::GetPrefabName() const {
    auto* data = Data();
    // GoOver asks for this name too, not just Spawn, so an unknown animal has to be survived here.
    if (!data) return "";
    auto name = data->GetPrefabName(LowRes ? PrefabType::LoRes : PrefabType::Cutscene);
    // An outfit that nobody has made for cutscenes is not worn there.
    if (ServiceManager::AssetManager().HasBundleForAsset(name)) return name;
    return LowRes ? data->LoResPrefabName : data->CutscenePrefabName;
}

void CutsceneAnimal::Spawn() {
    if (Data()) return Load(GetPrefabName());
    Log::Error(this, "Cannot find animal " + (Name.empty() ? Object().Name() : Name) +
                         ". Reference AnimalConfig for animal name");
    // Load isn't reached on this path, so whoever waits for the event is answered here.
    LoadedEvent.Invoke();
}

void CutsceneAnimal::OnLoaded(const Ref<SceneObject>& model) {
    StandInFog(*model);
    if (auto figure = model->FindBelow<AnimalBase>()) figure->Init(Data());
    if (auto walking = model->FindBelow<WalkingFigure>()) walking->IsCarried = true;
}
