// The sky. A cutscene can give it the light of another hour.
uniform vec4 _Color;  // alpha: how strong it is

vec4 Paint() {
    vec3 sky = Picture(vec2(fract(Uv.x), Uv.y)).rgb;
    return vec4(mix(sky, sky * _Color.rgb, _Color.a), 1.0);
}
