// The land of the world. _Shapes holds how many units a place lies inside a path (red), water (green) and the restored
// land (blue), from -1 to 1. Colours run from far to near by the height in the picture.
uniform highp sampler2D _Shapes;
uniform highp vec4 _Area;         // of the land: x, z, width, depth
uniform highp float _PictureHeight;
uniform highp float _Time;
uniform highp vec4 _Fog;          // z at which the land begins to fade, and at which it is gone
uniform highp vec4 _Warm;         // a pool of light: x, z and its radii

uniform sampler2D _FogMaskTex;       // the map of the fog: red is clear, green is lit
uniform highp vec4 _FogSettings;     // z: half the side of the land on that map; 0 without fog
uniform sampler2D _FogTex1;
uniform sampler2D _FogTex2;
uniform highp vec4 _FogTex1_ST;
uniform highp vec4 _FogTex2_ST;
uniform highp vec4 _FogScrollSettings;
uniform float _FogAmount;
uniform float _WorldSaturation;     // 0 is grey

uniform float _HasLightmap;
uniform sampler2D _Lightmap;         // painted light, over the whole area
uniform highp vec4 _LightmapArea;    // its tiling and offset
uniform vec4 _EnvironmentAmbientSkyLightColor;

uniform highp vec4 _CloudShadow;      // x, z, and one by its width and depth

// How much the shadow of a cloud darkens a place: three soft discs.
float Shade(highp vec2 place) {
    highp vec2 at = (place - _CloudShadow.xy) * _CloudShadow.zw;
    if (_CloudShadow.z <= 0.0 || dot(at, at) > 2.25) return 0.0;
    highp float away = min(length(at), min(length((at - vec2(0.75, 0.2)) * 1.5), length((at + vec2(0.8, -0.15)) * 1.6)));
    return 1.0 - smoothstep(0.5, 1.0, away);
}
const vec3 shadow = vec3(0.83, 0.9, 0.95);

vec3 Hex(float r, float g, float b) { return vec3(r, g, b) / 255.0; }

// Some drivers interpolate so coarsely that edges get teeth, so the four texels are mixed here.
highp vec3 Shapes(highp vec2 place) {
    ivec2 last = textureSize(_Shapes, 0) - 1;
    highp vec2 at = (place - _Area.xy) / _Area.zw * vec2(last + 1) - 0.5;
    at.y = float(last.y) - at.y;
    highp vec2 share = fract(at);
    ivec2 texel = clamp(ivec2(floor(at)), ivec2(0), last - 1);
    highp vec3 low = mix(texelFetch(_Shapes, texel, 0).rgb, texelFetch(_Shapes, texel + ivec2(1, 0), 0).rgb, share.x);
    highp vec3 high = mix(texelFetch(_Shapes, texel + ivec2(0, 1), 0).rgb, texelFetch(_Shapes, texel + ivec2(1, 1), 0).rgb, share.x);
    return mix(low, high, share.y) * 2.0 - 1.0;
}

highp float Chance(highp vec2 cell) { return fract(sin(dot(cell, vec2(12.9898, 78.233))) * 43758.5453); }

// Short white arcs that drift down the stream and fade in and out. `pixel` is how much of z a pixel covers.
float Ripple(highp vec2 place, highp float pixel) {
    highp vec2 grid = vec2(place.x * 0.7, (place.y - _Time * 0.12) * 1.3), cell = floor(grid);
    highp float chance = Chance(cell);
    highp vec2 at = fract(grid) - vec2(0.5, 0.35 + 0.3 * chance);
    highp float size = 0.18 + 0.2 * chance, bend = at.y - 1.1 * at.x * at.x;
    float line = 1.0 - smoothstep(0.018, 0.018 + 1.3 * pixel, abs(bend));
    float ends = 1.0 - smoothstep(size * 0.7, size, abs(at.x));
    return line * ends * step(0.45, chance) * (0.55 + 0.3 * sin(_Time * 0.8 + chance * 40.0));
}

// Two layers of puffs drift over the land that is not reached. Its edge has their shape, and what lies in front of it is
// warm. The land that comes next shimmers through.
vec3 UnderFog(vec3 color, highp vec2 place) {
    if (_FogSettings.z <= 0.0) return color;
    color = mix(vec3(dot(color, vec3(0.299, 0.587, 0.114))), color, _WorldSaturation);
    vec2 mask = texture(_FogMaskTex, place / _FogSettings.z * 0.5 + 0.5).rg;
    float edge = (1.0 - mask.r) * _FogAmount;
    if (edge <= 0.0) return color;
    highp vec2 slant = vec2(place.x, place.y * 0.72);
    vec3 puffs = texture(_FogTex1, slant * _FogTex1_ST.xy + _FogScrollSettings.xy * _Time).rgb;
    float veil = texture(_FogTex2, slant * _FogTex2_ST.xy + _FogScrollSettings.zw * _Time).r;
    color = mix(color, Hex(255.0, 238.0, 170.0), 0.35 * smoothstep(0.0, 0.3, edge));
    color = mix(color, Hex(217.0, 238.0, 234.0), 0.7 * smoothstep(0.12, 0.5, edge));
    // Shade between the puffs, and most where the fog begins: it would look like paper without.
    vec3 fog = mix(vec3(0.79, 0.905, 0.915), vec3(1.0), smoothstep(0.875, 0.99, puffs.r));
    fog *= mix(vec3(0.9, 0.965, 0.955), vec3(1.0), smoothstep(0.8, 1.0, veil));
    fog = mix(fog, fog * vec3(1.04, 0.98, 0.84), mask.g);
    return mix(color, fog, smoothstep(0.4, 0.5, edge + 3.2 * (puffs.r - 0.95)));
}

// The colours of the lands at the sides. The mesh holds their shares: green is the savannah above a half and the jungle
// below it, blue the pines and the rainforest.
vec3 Sides(vec3 color, float lower, vec3 savannah[2], vec3 jungle[2], vec3 pines[2], vec3 rainforest[2]) {
    vec2 share = Tint.gb * 2.0 - 1.0;
    if (max(abs(share.x), abs(share.y)) < 0.005) return color;
    color = mix(color, mix(savannah[0], savannah[1], lower), clamp(share.x, 0.0, 1.0));
    color = mix(color, mix(jungle[0], jungle[1], lower), clamp(-share.x, 0.0, 1.0));
    color = mix(color, mix(pines[0], pines[1], lower), clamp(share.y, 0.0, 1.0));
    return mix(color, mix(rainforest[0], rainforest[1], lower), clamp(-share.y, 0.0, 1.0));
}

// Most of the land is plain meadow. All else is worked out only where it shows, since this fills the whole screen.
vec4 Paint() {
    highp vec2 place = World.xz;
    highp vec3 inside = Shapes(place);
    highp vec2 pixelSize = fwidth(place);
    highp float pixel = length(pixelSize) * 0.5;
    float near = clamp(1.0 - gl_FragCoord.y / _PictureHeight, 0.0, 1.0);

    vec3 meadow = mix(Hex(180.0, 220.0, 174.0), Hex(160.0, 210.0, 132.0), clamp(near / 0.3, 0.0, 1.0));
    meadow = mix(meadow, Hex(143.0, 202.0, 107.0), clamp((near - 0.3) / 0.35, 0.0, 1.0));
    meadow = mix(meadow, Hex(127.0, 189.0, 93.0), clamp((near - 0.65) / 0.35, 0.0, 1.0));
    float lower = clamp((near - 0.11) / 0.89, 0.0, 1.0);
    meadow = Sides(meadow, lower, vec3[2](Hex(214.0, 229.0, 142.0), Hex(166.0, 199.0, 84.0)),
                   vec3[2](Hex(176.0, 216.0, 122.0), Hex(94.0, 152.0, 58.0)),
                   vec3[2](Hex(244.0, 250.0, 253.0), Hex(206.0, 226.0, 240.0)),
                   vec3[2](Hex(170.0, 220.0, 184.0), Hex(84.0, 164.0, 112.0)));
    // The seam wanders, so that it never runs straight across the land.
    highp float seam = sin(place.y * 1.1 + 1.3 * sin(place.x * 0.5)) + sin(place.x * 0.9 + 1.6 * sin(place.y * 0.45));
    seam = 0.32 * seam - 0.3;
    float old = 1.0 - smoothstep(seam, seam + 0.7, inside.b);
    vec3 color = meadow;
    if (old > 0.0) {
        vec3 dry = mix(Hex(207.0, 201.0, 180.0), Hex(192.0, 177.0, 149.0), clamp(lower / 0.35, 0.0, 1.0));
        dry = mix(dry, Hex(169.0, 154.0, 127.0), clamp((lower - 0.35) / 0.65, 0.0, 1.0));
        dry = Sides(dry, lower, vec3[2](Hex(233.0, 208.0, 164.0), Hex(196.0, 154.0, 104.0)),
                    vec3[2](Hex(206.0, 203.0, 166.0), Hex(158.0, 152.0, 110.0)),
                    vec3[2](Hex(226.0, 231.0, 236.0), Hex(178.0, 189.0, 200.0)),
                    vec3[2](Hex(200.0, 207.0, 190.0), Hex(152.0, 162.0, 140.0)));
        color = mix(meadow, dry, old);
    }

    // Where it is in bloom, the light lies on it in wide, soft folds.
    highp float fold = sin(place.x * 0.55 + 1.3 * sin(place.y * 0.31)) + sin(place.y * 0.74 + 1.5 * sin(place.x * 0.27 + 1.0));
    color += (1.0 - color) * mix(0.02, 0.075, 1.0 - old) * smoothstep(-0.25, 0.25, fold);
    highp vec2 toWarm = (place - _Warm.xy) / _Warm.zw;
    color = mix(color, Hex(255.0, 246.0, 184.0), 0.42 * (1.0 - old) * pow(clamp(1.0 - length(toWarm), 0.0, 1.0), 1.1));
    float light = Tint.r - 0.5;
    color = mix(color, light > 0.0 ? Hex(255.0, 251.0, 208.0) : Hex(36.0, 85.0, 79.0), abs(light));

    float way = inside.r;
    if (way > -0.24 - pixel) {
        vec3 worn = mix(Hex(168.0, 151.0, 123.0), Hex(232.0, 200.0, 150.0), clamp(Tint.g * 2.0 - 1.0, 0.0, 1.0));
        vec3 edge = mix(Hex(217.0, 189.0, 132.0), worn * 0.9, old * 0.77);
        vec3 sand = mix(mix(Hex(234.0, 223.0, 188.0), Hex(240.0, 219.0, 166.0), lower), worn, old * 0.77);
        color = mix(color, Hex(51.0, 72.0, 44.0), 0.2 * smoothstep(-pixel, pixel, way + 0.24));
        color = mix(color, edge, smoothstep(-pixel, pixel, way + 0.12));
        color = mix(color, sand, smoothstep(-pixel, pixel, way));
        color = mix(color, Hex(255.0, 243.0, 207.0), 0.45 * (1.0 - old) * smoothstep(-pixel, pixel, way - 0.42));
    }

    // The water lies a little lower, so the bank shows at its far side.
    float bank = inside.g;
    if (bank > -0.62 - pixel) {
        float water = Shapes(place - vec2(0.0, 0.34)).g;
        color = mix(color, Hex(239.0, 224.0, 180.0), 0.55 * smoothstep(-pixel, pixel, bank + 0.62));
        color = mix(color, Hex(236.0, 217.0, 166.0), smoothstep(-pixel, pixel, bank + 0.42));
        color = mix(color, Hex(205.0, 178.0, 124.0), smoothstep(-pixel, pixel, bank + 0.08));
        color = mix(color, Hex(154.0, 129.0, 87.0), smoothstep(-pixel, pixel, bank));
        vec3 wet = mix(Hex(196.0, 232.0, 234.0), Hex(147.0, 214.0, 224.0), clamp(lower / 0.35, 0.0, 1.0));
        wet = mix(wet, Hex(92.0, 183.0, 208.0), clamp((lower - 0.35) / 0.65, 0.0, 1.0));
        float wave = 0.05 * sin(place.y * 2.0 + _Time * 0.7) + 0.04 * sin(place.x * 3.0 - place.y + _Time * 0.5);
        wet = mix(wet, Hex(47.0, 147.0, 192.0), 0.18 * smoothstep(-pixel, pixel, water - 0.5 + wave));
        wet = mix(wet, Hex(47.0, 147.0, 192.0), 0.18 * smoothstep(-pixel, pixel, water - 0.85 + wave));
        wet = mix(wet, vec3(1.0), Ripple(place, pixelSize.y));
        wet = mix(wet, Hex(233.0, 251.0, 255.0), 0.75 * (1.0 - smoothstep(-pixel, pixel, water - 0.06)));
        color = mix(color, wet, smoothstep(-pixel, pixel, water) * smoothstep(-pixel, pixel, bank));
    }

    if (_HasLightmap > 0.0)
        color *= texture(_Lightmap, (place - _Area.xy) / _Area.zw * _LightmapArea.xy + _LightmapArea.zw).rgb;
    color *= mix(vec3(1.0), shadow, Shade(place));
    color = mix(color, Hex(217.0, 238.0, 234.0), clamp((place.y - _Fog.x) / (_Fog.y - _Fog.x), 0.0, 1.0));
    color = UnderFog(color, place);
    // Fog gets dark in the evening, as the land does.
    if (_EnvironmentAmbientSkyLightColor.a > 0.0) color *= _EnvironmentAmbientSkyLightColor.rgb;
    return vec4(color, 1.0);
}
