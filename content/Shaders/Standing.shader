// Whatever stands in the world, and figures anywhere. Under fog it is gone as a whole: its foot decides. Its top takes on
// the colour of the sky, its foot that of the ground, and those of animals are their own.
own float FootX;
own float FootY;
own float FootZ;
// Where in its sprite a pixel lies. A part that can get dirty moves it to a place in the picture of mud; all else lies
// outside of it.
own float PlaceX;
own float PlaceY;
own float IsCharacter;
uniform sampler2D _FogMaskTex;
uniform highp vec4 _FogSettings;
uniform float _FogAmount;
uniform float _WorldSaturation;  // 0 is grey
uniform sampler2D _MudTex;
uniform vec4 _MudPlace;          // its lower left corner and its size, in units
uniform vec4 _DirtyColor;        // tints the mud, and fades it with its alpha
uniform vec4 _EnvironmentAmbientSkyLightColor;
uniform vec4 _EnvironmentAmbientGroundLightColor;
uniform vec4 _CharacterAmbientSkyLightColor;
uniform vec4 _CharacterAmbientGroundLightColor;

uniform highp vec4 _CloudShadow;  // x, z, and one by its width and depth

// How much the shadow of a cloud darkens a place: three soft discs.
float Shade(highp vec2 place) {
    highp vec2 at = (place - _CloudShadow.xy) * _CloudShadow.zw;
    highp float away = min(length(at), min(length((at - vec2(0.75, 0.2)) * 1.5), length((at + vec2(0.8, -0.15)) * 1.6)));
    return _CloudShadow.z > 0.0 ? 1.0 - smoothstep(0.5, 1.0, away) : 0.0;
}
const vec3 shadow = vec3(0.83, 0.9, 0.95);

// Mud covers all but the dark outlines.
vec4 WithMud(vec4 color) {
    vec4 mud = texture(_MudTex, (vec2(PlaceX, PlaceY) - _MudPlace.xy) / _MudPlace.zw);
    float light = dot(color.rgb, vec3(0.299, 0.587, 0.114)) / max(color.a, 0.01);
    vec3 tone = mud.rgb / max(mud.a, 0.01) * _DirtyColor.rgb * color.a;
    return vec4(mix(color.rgb, tone, mud.a * _DirtyColor.a * smoothstep(0.3, 0.4, light)), color.a);
}

vec3 Light() {
    vec4 ground = mix(_EnvironmentAmbientGroundLightColor, _CharacterAmbientGroundLightColor, IsCharacter);
    vec4 sky = mix(_EnvironmentAmbientSkyLightColor, _CharacterAmbientSkyLightColor, IsCharacter);
    vec4 light = mix(ground, sky, clamp((World.y - FootY) / 2.5, 0.0, 1.0));
    return light.a > 0.0 ? light.rgb : vec3(1.0);
}

vec4 Paint() {
    vec4 color = Picture(Uv) * Tint;
#ifdef _CHARACTERDIRTY_ON
    color = WithMud(color);
#endif
    color.rgb *= Light() * mix(vec3(1.0), shadow, Shade(vec2(FootX, FootZ)));
    if (_FogSettings.z <= 0.0) return color;
    color.rgb = mix(vec3(dot(color.rgb, vec3(0.299, 0.587, 0.114))), color.rgb, _WorldSaturation);
    float clear = texture(_FogMaskTex, vec2(FootX, FootZ) / _FogSettings.z * 0.5 + 0.5).r;
    return color * (1.0 - smoothstep(0.3, 0.55, (1.0 - clear) * _FogAmount));
}
