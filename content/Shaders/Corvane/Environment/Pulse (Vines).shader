// Vines that choke a place of the world. When they are cleared they glow, tremble and dissolve from their ends.
own float FootX;
own float FootZ;
uniform sampler2D _FogMaskTex;
uniform highp vec4 _FogSettings;
uniform float _FogAmount;
uniform highp float _CutOff;     // 1: nothing is left
uniform highp float _Amplitude;  // of the trembling, in shares of the picture
uniform float _TintAmount;

// Under fog it is gone as a whole, like all that stands in the world.
float Seen() {
    if (_FogSettings.z <= 0.0) return 1.0;
    float clear = texture(_FogMaskTex, vec2(FootX, FootZ) / _FogSettings.z * 0.5 + 0.5).r;
    return 1.0 - smoothstep(0.3, 0.55, (1.0 - clear) * _FogAmount);
}

// Round patches between 0 and 1, one to a unit.
highp float Chance(highp vec2 bit) { return fract(sin(dot(bit, vec2(12.99, 78.23))) * 43.75); }
highp float Patches(highp vec2 place) {
    highp vec2 bit = floor(place), way = smoothstep(0.0, 1.0, fract(place));
    highp float near = mix(Chance(bit), Chance(bit + vec2(1, 0)), way.x);
    return mix(near, mix(Chance(bit + vec2(0, 1)), Chance(bit + vec2(1, 1)), way.x), way.y);
}

vec4 Paint() {
    // It trembles more the more of it is gone.
    highp float phase = 40.0 * (_CutOff + _TintAmount);
    vec4 color = Picture(Uv + _Amplitude * vec2(sin(Uv.y * 17.0 + phase), 0.6 * sin(Uv.x * 21.0 - phase))) * Tint;
    color.rgb = mix(color.rgb, vec3(1.0, 0.96, 0.62) * color.a, _TintAmount);
    highp float hold = 0.55 * Patches(Uv * 16.0) + 0.45 * Uv.y;
    float left = smoothstep(_CutOff * 1.12 - 0.12, _CutOff * 1.12, hold);
    color.rgb = mix(vec3(1.0, 0.93, 0.5) * color.a, color.rgb, _CutOff > 0.0 ? smoothstep(0.2, 1.0, left) : 1.0);
    return color * (_CutOff > 0.0 ? left : 1.0) * Seen();
}
