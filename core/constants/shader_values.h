/*
 * Ties shared shader values to constants whose prefix tells the kind, FLOAT, VECT, COL or TEX,
 * which is a reminder for the caller only, since the compiler sees the same string type for them
 * all.
 */
#pragma once

// Values that all shaders can read, by name.

namespace GameConst {
constexpr auto SG_FLOAT_WORLD_SATURATION = "_WorldSaturation";
constexpr auto SG_FLOAT_FOG_AMOUNT = "_FogAmount";
constexpr auto SG_FLOAT_FOG_WORLD_SIZE = "_FogWorldSize";
constexpr auto SG_FLOAT_LIGHT_INTENSITY = "_LightIntensity";
constexpr auto SG_FLOAT_LIGHT_RANGE = "_LightRange";
constexpr auto SG_FLOAT_WARP_RANGE = "_WarpRange";
// A ripple is described by four values, this position and the radius, height and width below. Set
// them together, or the shader mixes a new ripple with parts of the last one.
constexpr auto SG_VECT_RIPPLE_POS = "_RipplePos";
constexpr auto SG_FLOAT_RIPPLE_RADIUS = "_RippleRadius";
constexpr auto SG_FLOAT_RIPPLE_HEIGHT = "_RippleHeight";
constexpr auto SG_FLOAT_RIPPLE_WIDTH = "_RippleWidth";
constexpr auto SG_VECT_BLUR_POS = "_BlurPos";
constexpr auto SG_FLOAT_BLUR_INTENSITY = "_BlurIntensity";
constexpr auto SG_FLOAT_WATER_INTENSITY = "_WaterIntensity";
constexpr auto SG_COL_WATER_TINT = "_WaterTint";
constexpr auto SG_FLOAT_DROPS_INTENSITY = "_DropsIntensity";
constexpr auto SG_FLOAT_WARP_INTENSITY = "_WarpIntensity";
constexpr auto SG_TEX_FOG_MASK = "_FogMaskTex";
constexpr auto SG_TEX_FOG = "_FogTex";
constexpr auto SG_TEX_FOG_1 = "_FogTex1";
constexpr auto SG_TEX_FOG_2 = "_FogTex2";
constexpr auto SG_VECT_LIGHT_POS = "_LightPos";
constexpr auto SG_VECT_FOG_SETTINGS = "_FogSettings";
// The name of the texture _FogTex1 with _ST added. Rename the two together, and likewise the
// second pair.
constexpr auto SG_VECT_FOG_TEXTURE_1_TILING = "_FogTex1_ST";
constexpr auto SG_VECT_FOG_TEXTURE_2_TILING = "_FogTex2_ST";
constexpr auto SG_VECT_FOG_SCROLL_SETTINGS = "_FogScrollSettings";
// The shader's name is the text on the right, which is spelled differently from the constant.
constexpr auto SG_COL_DESATURAIOTN = "_DesaturationColor";
constexpr auto SG_COL_TRANSITION = "_TransitionColor";
// Ambient light comes in pairs of sky and ground, one pair each for characters, the environment
// and the interface.
constexpr auto SG_COL_CHARACTER_AMBIENT_SKY = "_CharacterAmbientSkyLightColor";
constexpr auto SG_COL_CHARACTER_AMBIENT_GROUND = "_CharacterAmbientGroundLightColor";
constexpr auto SG_COL_ENVIRONMENT_AMBIENT_SKY = "_EnvironmentAmbientSkyLightColor";
constexpr auto SG_COL_ENVIRONMENT_AMBIENT_GROUND = "_EnvironmentAmbientGroundLightColor";
constexpr auto SG_COL_UI_AMBIENT_SKY = "_UIAmbientSkyLightColor";
constexpr auto SG_COL_UI_AMBIENT_GROUND = "_UIAmbientGroundLightColor";
constexpr auto MATERIAL_MAIN_TEX_PROPERTY = "_MainTex";
}
