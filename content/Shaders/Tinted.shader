// A figure in the colour of a power: light parts take it on, dark ones stay dark.
uniform vec4 _Color;

vec4 Paint() {
    vec4 color = Picture(Uv) * Tint;
    return vec4(color.rgb * _Color.rgb, color.a);
}
