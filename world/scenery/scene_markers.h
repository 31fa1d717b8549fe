#pragma once
#include "core/engine.h"
#include "engine/render/shader.h"

// Notes in a scene for those who make it. They do nothing in the game.

// The scenes whose light belongs to this part of the land.
class LightmapBiomeSettings : public Component {
public:
    std::vector<std::shared_ptr<Template>> ExternalScenes;
    void Describe(Fields& fields) override { ENGINE_FIELDS(ExternalScenes); }
};

// Shaders that only code asks for.
class Preserve : public Component {
public:
    std::vector<std::shared_ptr<engine::Shader>> Shaders;
    void Describe(Fields& fields) override { ENGINE_FIELDS(Shaders); }
};

// A point that shapes the land, and how softly.
class TerrainPointController : public Component {
public:
    float Falloff = 0.3f;
    float GetFalloff() const { return Falloff; }
    void Describe(Fields& fields) override { ENGINE_FIELDS(Falloff); }
};

// Things that belong together.
class GenericReference : public Component {
public:
    std::vector<Ref<SceneObject>> Refs;
    void Describe(Fields& fields) override { ENGINE_FIELDS(Refs); }
};

// The light of a stage where somebody talks: on what stands there, and on the animals.
class DialogAmbientLight : public Component {
public:
    Color EnvironmentAmbientColor, CharacterAmbientColor;
    void Describe(Fields& fields) override { ENGINE_FIELDS(EnvironmentAmbientColor, CharacterAmbientColor); }
};

// The object that holds the world's scenes.
class WorldScenes : public Component {};
