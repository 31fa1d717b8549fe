#pragma once
#include "core/constants/shader_values.h"
#include "engine/render/camera.h"
#include "engine/render/material.h"

// How strong the world's two fogs are. The one of the distance is mixed in by each material of the engine. The one over
// what the player hasn't reached yet is drawn by WorldRender (world/fog/world_render.h).
namespace FogManager {

inline void EnableKivoFog(bool enable) { engine::Fog->Enabled = enable; }
inline void SetKivoFogProperties(float startDistance, float endDistance, engine::Color fogColor) {
    engine::Fog->Start = startDistance;
    engine::Fog->End = endDistance;
    engine::Fog->Tint = fogColor;
}

// 1 is all of it, 0 none.
inline void SetFogBias(float fogBias) { engine::GlobalValues->SetFloat(GameConst::SG_FLOAT_FOG_AMOUNT, fogBias); }
}
