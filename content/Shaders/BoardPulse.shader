// What the board's camera has drawn, lit and bent around the place where a special piece goes off. ParticleManager sets
// these values while a pulse runs.
uniform highp vec4 _LightPos;
uniform highp float _LightIntensity;
uniform highp float _LightRange;  // in cells, like the next one
uniform highp float _WarpIntensity;
uniform highp float _WarpRange;
uniform highp vec4 _RipplePos;
uniform highp float _RippleRadius;  // in cells, like its height
uniform highp float _RippleHeight;

vec4 Paint() {
    highp vec2 away = World.xy - _LightPos.xy;
    highp float distance = length(away);

    // A lens: most of the push is a range away from the middle, and none in it.
    highp float along = distance / max(_WarpRange, 0.01);
    highp float push = 0.22 * _WarpIntensity * along * exp(0.5 - 0.5 * along * along);
    highp vec2 imagePerCell = vec2(dFdx(Uv.x) / dFdx(World.x), dFdy(Uv.y) / dFdy(World.y));
    highp vec2 bent = Uv - away / max(distance, 0.01) * push * imagePerCell;

    // A ring, one cell wide.
    highp vec2 fromRipple = World.xy - _RipplePos.xy;
    highp float beside = (length(fromRipple) - _RippleRadius) * 2.0;
    highp float lift = _RippleHeight * exp(-beside * beside);
    vec4 color = Picture(bent - fromRipple / max(length(fromRipple), 0.01) * lift * imagePerCell);

    // Warm light that never goes as far as white.
    highp float near = distance / max(_LightRange, 0.01);
    vec3 light = vec3(1.0, 0.7, 0.32) * min(0.5 * _LightIntensity * exp(-near * near), 0.7);
    color.rgb = 1.0 - (1.0 - color.rgb) * (1.0 - light);
    return color;
}
