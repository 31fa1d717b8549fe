// A bank of the land. Fog covers it bit by bit, as it does the ground.
uniform sampler2D _FogMaskTex;
uniform highp vec4 _FogSettings;
uniform float _FogAmount;
vec4 Paint() {
    vec4 color = Picture(Uv) * Tint;
    if (_FogSettings.z <= 0.0) return color;
    float clear = texture(_FogMaskTex, World.xz / _FogSettings.z * 0.5 + 0.5).r;
    return color * (1.0 - smoothstep(0.2, 0.5, (1.0 - clear) * _FogAmount));
}
