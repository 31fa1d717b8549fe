// White in the picture becomes the highlight, black the colour of the shade.
uniform vec4 _Color1;
uniform vec4 _Color2;
vec4 Paint() {
    vec4 color = Picture(Uv) * Tint;
    return vec4(mix(_Color1.rgb * color.a, _Color2.rgb * color.a, color.a > 0.0 ? color.r / color.a : 0.0), color.a);
}
