// What is locked or spent. The tint says what is left: red is the saturation, green a quarter of the brightness from -1
// on, blue half the contrast (UIDesaturationData).
vec4 Paint() {
    vec4 color = Picture(Uv);
    vec3 left = Tint.rgb / max(Tint.a, 0.001);
    vec3 plain = color.rgb / max(color.a, 0.001);
    plain = mix(vec3(dot(plain, vec3(0.299, 0.587, 0.114))), plain, left.r);
    plain = (plain - 0.5) * left.b * 2.0 + 0.5 + left.g * 4.0 - 1.0;
    return vec4(clamp(plain, 0.0, 1.0), 1.0) * color.a * Tint.a;
}
