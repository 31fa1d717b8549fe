// A green band with white edges, so that it shows on fog and land. Dashes wander along it.
uniform float _Width; // in units, to each side
uniform highp float _Time;
vec4 Paint() {
    float across = 1.0 - abs(Uv.x * 2.0 - 1.0);
    float dash = smoothstep(-0.5, 0.3, sin(Uv.y * 150.0 - _Time * 3.0));
    vec3 green = mix(vec3(0.62, 0.88, 0.5), vec3(0.31, 0.72, 0.235), dash);
    vec3 color = mix(vec3(1.0), green, smoothstep(0.3, 0.55, across));
    float cover = smoothstep(0.0, 0.3, across) * Tint.a;
    return vec4(color * cover, cover) + 0.0 * _Width;
}
