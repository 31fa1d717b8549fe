// Frost lies on a picture: its colours turn towards that of the frost. Black is no frost.
uniform vec4 _Color;
vec4 Paint() {
    vec4 color = Picture(Uv) * Tint;
    float strength = max(_Color.r, max(_Color.g, _Color.b));
    float grey = dot(color.rgb, vec3(0.299, 0.587, 0.114));
    vec3 ice = _Color.rgb * (0.45 * color.a + 0.7 * grey);
    return vec4(mix(color.rgb, min(ice, vec3(color.a)), 0.75 * strength), color.a);
}
