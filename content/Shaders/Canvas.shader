// What a map holds so far, as the ground of a canvas: its colours, or its alpha as a grey.
vec4 Paint() {
#ifdef ALPHA
    return vec4(vec3(Picture(Uv).a), 1.0);
#else
    return vec4(Picture(Uv).rgb, 1.0);
#endif
}
