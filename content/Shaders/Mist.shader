// A sea of fog around the land that players can reach.
uniform sampler2D _Mist;   // puffs, as a tile that goes on beyond its edges
uniform highp vec4 _Clear; // the land without fog: x and z of its middle, half its width and half its depth
uniform vec4 _EnvironmentAmbientSkyLightColor;

float Waves(highp vec2 place) {
    return sin(place.x + 1.4 * sin(place.y * 0.46)) + sin(place.y * 1.2 + 1.7 * sin(place.x * 0.38));
}

vec4 Paint() {
    highp vec2 place = World.xz;
    const float corner = 20.0;
    highp vec2 beyond = abs(place - _Clear.xy) - _Clear.zw + corner;
    float outside = length(max(beyond, 0.0)) - corner + 0.7 * Waves(place * 0.5);

    // The tile is stretched, since the land is seen at a slant.
    vec3 puffs = texture(_Mist, vec2(place.x, place.y * 0.72) / -22.0).rgb;
    float haze = smoothstep(-3.0, 3.0, outside) * 0.6, cover = smoothstep(0.0, 2.0, outside + 16.0 * (puffs.r - 0.93));
    puffs = mix(vec3(0.79, 0.905, 0.915), vec3(1.0), smoothstep(0.875, 0.99, puffs.r)); // as in Ground
    puffs *= mix(vec3(1.0), vec3(0.84, 0.93, 0.92), 0.25 * (2.0 + Waves(place * 0.13)) * smoothstep(4.0, 16.0, outside));
    vec4 color = mix(vec4(0.851, 0.933, 0.918, 1.0) * haze, vec4(puffs, 1.0), cover);
    if (_EnvironmentAmbientSkyLightColor.a > 0.0) color.rgb *= _EnvironmentAmbientSkyLightColor.rgb;
    return color;
}
