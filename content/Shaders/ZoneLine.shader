// A band of light, softest at its edges. Dashes wander along it.
uniform float _Width; // in units, to each side
uniform highp float _Time;
vec4 Paint() {
    float across = 1.0 - abs(Uv.x * 2.0 - 1.0);
    float dash = 0.75 + 0.25 * sin(Uv.y * 150.0 - _Time * 3.0);
    float light = smoothstep(0.0, 0.9, across) * dash * Tint.a;
    return vec4(vec3(1.0, 0.93, 0.62) * light, light * 0.6) + 0.0 * _Width;
}
