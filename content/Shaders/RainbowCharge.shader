// All colours run over a picture, and its dark rim glows.
uniform float _RainbowMultiplier;
uniform float _RimAmount;
vec4 Paint() {
    vec4 color = Picture(Uv) * Tint;
    float place = World.x + World.y + 2.0 * _RainbowMultiplier;
    vec3 rainbow = 0.5 + 0.5 * cos(6.283 * place + vec3(0.0, 2.1, 4.2));
    float rim = color.a - dot(color.rgb, vec3(0.333));
    return vec4(color.rgb + rainbow * color.a * _RainbowMultiplier * (0.35 + 0.5 * rim * _RimAmount), color.a);
}
