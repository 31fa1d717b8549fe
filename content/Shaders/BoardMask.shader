// The picture of the background, as it shows at each place of the world.
uniform vec4 _Color;
uniform highp vec4 _Background;      // its lower left corner at the start, and its size
uniform highp vec4 _PosOffsetCenter; // how far back it has moved since, and its middle at the start
uniform highp vec4 _RotationMatrix;
vec4 Paint() {
    highp vec2 way = World.xy + _PosOffsetCenter.xy - _PosOffsetCenter.zw;
    highp vec2 turned = vec2(dot(_RotationMatrix.xz, way), dot(_RotationMatrix.yw, way));
    highp vec2 place = turned + _PosOffsetCenter.zw - _Background.xy;
    vec4 color = vec4(Picture(place / _Background.zw).rgb * _Color.rgb, 1.0);
#ifdef FEATHER
    color *= Tint.a;
#endif
    return color;
}
