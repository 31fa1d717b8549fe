// The wings of butterflies: their light and dark parts take on the colours of a scheme.
own float FootX;
own float FootZ;
uniform sampler2D _GradientTex;
uniform sampler2D _FogMaskTex;
uniform highp vec4 _FogSettings;
uniform float _FogAmount;

vec4 Paint() {
    vec4 color = Picture(Uv) * Tint;
    float light = dot(color.rgb, vec3(0.299, 0.587, 0.114)) / max(color.a, 0.01);
    color.rgb = texture(_GradientTex, vec2(clamp(light, 0.03, 0.97), 0.5)).rgb * color.a;
    if (_FogSettings.z <= 0.0) return color;
    float clear = texture(_FogMaskTex, vec2(FootX, FootZ) / _FogSettings.z * 0.5 + 0.5).r;
    return color * (1.0 - smoothstep(0.3, 0.55, (1.0 - clear) * _FogAmount));
}
