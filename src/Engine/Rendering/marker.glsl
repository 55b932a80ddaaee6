//! shader MarkerCircle blend=Alpha queue=2450 depth=Read
//! shader MarkerArc define=ARC blend=Alpha queue=2450 depth=Read
//! shader MarkerBox define=BOX blend=Alpha queue=2450 depth=Read
//! color _Color 0.85 0.38 0.30 1
//! float _Alpha 1
//! float _Progress 1
//! float _BorderScale 1
//! float _XBorderScale 1
//! float _YBorderScale 1
//! float _AngleCos -1
//! float _AngleSin 0

// Where a blow will land. The inside fills up with _Progress. The border scales are 1 / size, so that the line around is as
// wide on every marker. An arc opens towards the top of the picture, _AngleCos and _AngleSin to either side.

uniform vec4 _Color;
uniform float _Alpha;
uniform float _Progress;
uniform float _BorderScale;
uniform float _XBorderScale;
uniform float _YBorderScale;
uniform float _AngleCos;
uniform float _AngleSin;

#ifdef VERTEX

uniform mat4 worldToPicture;
out vec3 at;

void main()
{
    vec3 world = vec4(position, 1.0) * findPlace();
    gl_Position = worldToClip * vec4(world, 1.0);
    at = (worldToPicture * vec4(world, 1.0)).xyz;
}

#else

in vec3 at;
out vec4 result;

const float line = 0.07;   // metres

void main()
{
    float inside, filled;   // how far the edge is, in metres; the part that is full
#ifdef BOX
    inside = min((1.0 - abs(at.x)) / _XBorderScale, (1.0 - abs(at.y)) / _YBorderScale);
    filled = step(at.y * 0.5 + 0.5, _Progress);
#else
    float distance = length(at.xy);
    inside = (1.0 - distance) / _BorderScale;
    filled = step(distance, _Progress);
#ifdef ARC
    float side = _AngleSin * at.y - _AngleCos * abs(at.x);   // from the nearer of the two straight edges
    float along = _AngleCos * at.y + _AngleSin * abs(at.x);
    inside = min(inside, (along < 0.0 && side > 0.0 ? distance : side) / _BorderScale);
#endif
#endif
    float shown = step(0.0, inside) * step(abs(at.z), 1.0);
    float border = 1.0 - smoothstep(line, line * 1.5, inside);
    float alpha = shown * _Alpha * _Color.a * max(border * 0.95, mix(0.16, 0.46, filled));
    result = vec4(_Color.rgb + border * 0.15, 1.0) * alpha;
}

#endif
