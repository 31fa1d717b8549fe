// Of all effects. Light says how much of a picture adds to what lies behind it instead of covering it: 0 for solid
// things, 1 for pure light. So the parts of an effect need no materials of their own and are drawn together.
own float Light;
vec4 Paint() {
    vec4 color = Picture(Uv) * Tint;
    color.a *= 1.0 - Light;
    return color;
}
