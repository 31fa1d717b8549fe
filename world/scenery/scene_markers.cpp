/*
 * Registers the marker components under their names, so that scenes can hold them although they
 * add no behaviour of their own.
 */
#include "world/scenery/scene_markers.h"

static const Register<LightmapBiomeSettings> biome("LightmapBiomeSettings");
static const Register<Preserve> preserve("Preserve");
static const Register<TerrainPointController> terrainPoint("TerrainPointController");
static const Register<GenericReference> references("GenericReference");
static const Register<DialogAmbientLight> ambientLight("DialogAmbientLight");
static const Register<WorldScenes> worldScenes("WorldScenes");
