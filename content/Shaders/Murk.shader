// What makes a pond murky: its dirty water, and the spots that hang over it.
own float FootX;
own float FootZ;
uniform sampler2D _FogMaskTex;
uniform highp vec4 _FogSettings;
uniform float _FogAmount;
uniform float _Fade;   // of a spot; 0: it is gone
uniform float _Blend;  // of water; 1: it is clear

// Under fog it is gone as a whole, like all that stands in the world.
float Seen() {
    if (_FogSettings.z <= 0.0) return 1.0;
    float clear = texture(_FogMaskTex, vec2(FootX, FootZ) / _FogSettings.z * 0.5 + 0.5).r;
    return 1.0 - smoothstep(0.3, 0.55, (1.0 - clear) * _FogAmount);
}

vec4 Paint() { return Picture(Uv) * Tint * _Fade * (1.0 - _Blend) * Seen(); }
