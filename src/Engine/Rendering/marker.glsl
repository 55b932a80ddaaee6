//! shader MarkerCircle blend=Alpha queue=2450 depth=Read
//! shader MarkerArc define=ARC blend=Alpha queue=2450 depth=Read
//! shader MarkerBox define=BOX blend=Alpha queue=2450 depth=Read
//! color _Color 0.85 0.38 0.30 1
//! float _Alpha 1
//! float _Tint 0
//! float _Progress 1
//! float _BorderScale 1
//! float _XBorderScale 1
//! float _YBorderScale 1
//! float _AngleCos -1
//! float _AngleSin 0

// Marks the area that an attack will hit. The inside fills up with _Progress. The border scales are 1 / size, so that
// the outline is equally wide on all markers. An arc opens towards the top of the picture; _AngleCos and _AngleSin are
// those of half its angle.

uniform vec4 _Color;
uniform float _Alpha;
uniform float _Tint;   // makes the whole inside more opaque, for a thin red on grass looks brown
uniform float _Progress;
uniform float _BorderScale;
uniform float _XBorderScale;
uniform float _YBorderScale;
uniform float _AngleCos;
uniform float _AngleSin;

#ifdef VERTEX

uniform mat4 worldToPicture;
out vec3 at, metres;

void main()
{
    vec3 world = vec4(position, 1.0) * findPlace();
    gl_Position = worldToClip * vec4(world, 1.0);
    at = (worldToPicture * vec4(world, 1.0)).xyz;
    mat3 axes = transpose(mat3(worldToPicture));
    metres = at / vec3(length(axes[0]), length(axes[1]), length(axes[2]));
}

#else

in vec3 at, metres;   // position in the picture from -1 to 1, and in metres from its middle; z points down
out vec4 result;

const float seam = 0.045, line = 0.11;   // metres

// 0 on walls and trunks, where the picture would be stretched, and on roofs and treetops, which are too high to be a
// slope.
float onGround()
{
    float level = abs(normalize(cross(dFdx(metres), dFdy(metres))).z);
    return smoothstep(0.4, 0.55, level) * step(-metres.z, 1.0 + 0.6 * length(metres.xy));
}

void main()
{
    float inside, behindFront;   // metres from the edge, and behind the front of the filled part
#ifdef BOX
    inside = min((1.0 - abs(at.x)) / _XBorderScale, (1.0 - abs(at.y)) / _YBorderScale);
    behindFront = (_Progress * 2.0 - 1.0 - at.y) / _YBorderScale;
#else
    float distance = length(at.xy);
    inside = (1.0 - distance) / _BorderScale;
    behindFront = (_Progress - distance) / _BorderScale;
#ifdef ARC
    float side = _AngleSin * at.y - _AngleCos * abs(at.x);   // distance from the nearer straight edge
    float along = _AngleCos * at.y + _AngleSin * abs(at.x);
    inside = min(inside, (along < 0.0 && side > 0.0 ? distance : side) / _BorderScale);
#endif
#endif
    float soft = fwidth(inside);
    float shown = smoothstep(0.0, soft, inside) * step(abs(at.z), 1.0) * onGround() * _Alpha * _Color.a;
    float filled = smoothstep(0.0, soft, behindFront);
    float front = filled * (1.0 - smoothstep(0.0, 0.45, behindFront)) * step(_Progress, 0.999);
    float halo = 1.0 - smoothstep(0.0, 0.5, inside);
    vec4 body = vec4(_Color.rgb + front * 0.2, 1.0) * (mix(0.18, 0.44, filled) + _Tint + halo * 0.14 + front * 0.3);

    // A dark line around a bright one, so that one of them is visible on any ground.
    vec4 edge = mix(vec4(_Color.rgb * 0.12, 0.75), vec4(_Color.rgb * 0.85 + 0.25, 0.97), smoothstep(seam, seam + soft, inside));
    result = mix(edge, body, smoothstep(line, line + soft, inside)) * shown;
}

#endif
