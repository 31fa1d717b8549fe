// Whatever stands in the world, and figures anywhere. Under fog it is gone as a whole: its foot decides.
#pragma picture_only
own float FootX;
own float FootZ;
// Where in its sprite a pixel lies. A part that can get dirty moves it to a place in the picture of mud; all else lies
// outside of it.
own float PlaceX;
own float PlaceY;
uniform sampler2D _FogMaskTex;
uniform highp vec4 _FogSettings;

// Light: what is higher takes on more of the sky's colour, and less of the ground's. Animals have colours of their own.
uniform vec4 _EnvironmentAmbientSkyLightColor;
uniform vec4 _EnvironmentAmbientGroundLightColor;
uniform vec4 _CharacterAmbientSkyLightColor;
uniform vec4 _CharacterAmbientGroundLightColor;
uniform highp vec4 _CloudShadow;  // x, z, and one by its width and depth

// The foot of an animal is moved by 100 units, which is beyond all land.
bool IsAnimal() { return FootX > 50.0; }
highp vec2 Foot() { return vec2(IsAnimal() ? FootX - 100.0 : FootX, FootZ); }

// How much the shadow of a cloud darkens a place: three soft discs.
float Shade(highp vec2 place) {
    highp vec2 at = (place - _CloudShadow.xy) * _CloudShadow.zw;
    highp float away = min(length(at), min(length((at - vec2(0.75, 0.2)) * 1.5), length((at + vec2(0.8, -0.15)) * 1.6)));
    return _CloudShadow.z > 0.0 ? 1.0 - smoothstep(0.5, 1.0, away) : 0.0;
}

vec3 Light() {
    vec4 ground = IsAnimal() ? _CharacterAmbientGroundLightColor : _EnvironmentAmbientGroundLightColor;
    vec4 sky = IsAnimal() ? _CharacterAmbientSkyLightColor : _EnvironmentAmbientSkyLightColor;
    vec4 light = mix(ground, sky, clamp(World.y / 3.0, 0.0, 1.0));
    // Animals walk in and out of it within a second: they would seem to change their colour.
    float shade = Shade(Foot()) * (IsAnimal() ? 0.4 : 1.0);
    vec3 shadow = mix(vec3(1.0), vec3(0.83, 0.9, 0.95), shade);
    return light.a > 0.0 ? light.rgb * shadow : shadow;
}

uniform sampler2D _MudTex;
uniform vec4 _MudPlace;          // its lower left corner and its size, in units
uniform vec4 _DirtyColor;        // tints the mud, and fades it with its alpha
// Mud covers all but the dark outlines.
vec4 WithMud(vec4 color) {
    vec4 mud = texture(_MudTex, (vec2(PlaceX, PlaceY) - _MudPlace.xy) / _MudPlace.zw);
    float light = dot(color.rgb, vec3(0.299, 0.587, 0.114)) / max(color.a, 0.01);
    vec3 tone = mud.rgb / max(mud.a, 0.01) * _DirtyColor.rgb * color.a;
    return vec4(mix(color.rgb, tone, mud.a * _DirtyColor.a * smoothstep(0.3, 0.4, light)), color.a);
}

uniform float _FogAmount;
uniform float _WorldSaturation;  // 0 is grey
uniform float _saturation;       // the same for one thing, with _SATURATION_ON
vec4 Paint() {
    vec4 color = Picture(Uv) * Tint;
    if (color == vec4(0.0)) return color;
#ifdef _CHARACTERDIRTY_ON
    color = WithMud(color);
#endif
#ifdef _SATURATION_ON
    color.rgb = mix(vec3(dot(color.rgb, vec3(0.299, 0.587, 0.114))), color.rgb, _saturation);
#endif
    if (_FogSettings.z <= 0.0) return color;
    color.rgb = mix(vec3(dot(color.rgb, vec3(0.299, 0.587, 0.114))), color.rgb, _WorldSaturation);
    float clear = texture(_FogMaskTex, Foot() / _FogSettings.z * 0.5 + 0.5).r;
    color.rgb *= Light();
    return color * (1.0 - smoothstep(0.3, 0.55, (1.0 - clear) * _FogAmount));
}
