// White in the picture becomes the one colour, black the other.
uniform vec4 _ColorTop;
uniform vec4 _ColorBottom;
vec4 Paint() {
    vec4 color = Picture(Uv) * Tint;
    return vec4(mix(_ColorBottom.rgb * color.a, _ColorTop.rgb * color.a, color.a > 0.0 ? color.r / color.a : 0.0), color.a);
}
