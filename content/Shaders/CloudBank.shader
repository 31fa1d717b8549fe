// White in the picture becomes the highlight, black the colour of the shade.
uniform vec4 _Color1;
uniform vec4 _Color2;
uniform vec4 _EnvironmentAmbientSkyLightColor;
vec4 Paint() {
    vec4 color = Picture(Uv) * Tint;
    vec3 cloud = mix(_Color1.rgb, _Color2.rgb, color.a > 0.0 ? color.r / color.a : 0.0) * color.a;
    if (_EnvironmentAmbientSkyLightColor.a > 0.0) cloud *= _EnvironmentAmbientSkyLightColor.rgb;
    return vec4(cloud, color.a);
}
