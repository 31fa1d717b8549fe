// A bank of the land. Fog covers it bit by bit, as it does the ground.
uniform sampler2D _FogMaskTex;
uniform highp vec4 _FogSettings;
uniform float _FogAmount;
uniform float _WorldSaturation;  // 0 is grey
uniform vec4 _EnvironmentAmbientSkyLightColor;
vec4 Paint() {
    vec4 color = Picture(Uv) * Tint;
    if (_FogSettings.z <= 0.0) return color;
    color.rgb = mix(vec3(dot(color.rgb, vec3(0.299, 0.587, 0.114))), color.rgb, _WorldSaturation);
    if (_EnvironmentAmbientSkyLightColor.a > 0.0) color.rgb *= _EnvironmentAmbientSkyLightColor.rgb;
    float clear = texture(_FogMaskTex, World.xz / _FogSettings.z * 0.5 + 0.5).r;
    return color * (1.0 - smoothstep(0.2, 0.5, (1.0 - clear) * _FogAmount));
}
