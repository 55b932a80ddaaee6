//! shader Scenery
//! shader Scenery_Alpha define=SEE_THROUGH blend=Alpha queue=3000
//! shader Unit
//! shader Unit_Alpha define=SEE_THROUGH blend=Alpha queue=3000
//! color _Color 1 1 1 1
//! color _RimColor 0 0 0 1
//! float _RimPower 3
//! float _Alpha 1

// Everything solid: flat surfaces in the colours of their corners, lit by the sun, the sky and lanterns.

uniform vec4 _Color;
uniform vec4 _RimColor;
uniform float _RimPower;
uniform float _Alpha;

#ifdef VERTEX

SURFACE out vec3 inShadow;
SURFACE out vec3 fromSun;
out vec3 shadowPlace;

void main()
{
    mat3x4 place = findPlace();
    vec3 world = vec4(position, 1.0) * place;
    vec3 facing = normalize(vec4(normal, 0.0) * place);
    gl_Position = worldToClip * vec4(world, 1.0);
    shadowPlace = (worldToShadow * vec4(world + facing * 0.035, 1.0)).xyz;   // else a surface would shade itself

    vec3 paint = color.rgb * _Color.rgb;
    vec3 light = skyAndGround(facing) + lampLight(world, facing);
    inShadow = paint * mix(vec3(1.15), light, color.a);
    fromSun = paint * sunColor.rgb * max(0.0, dot(facing, sunDirection.xyz)) * color.a;

    float edge = 1.0 - max(0.0, dot(facing, normalize(eye.xyz - world)));
    inShadow += _RimColor.rgb * pow(edge, _RimPower);
}

#else

SURFACE in vec3 inShadow;
SURFACE in vec3 fromSun;
in vec3 shadowPlace;
out vec4 result;

void main()
{
    vec3 seen = throughFog(inShadow + fromSun * sunAt(shadowPlace));
#ifdef SEE_THROUGH
    result = vec4(seen, 1.0) * _Alpha;
#else
    result = vec4(seen, 1.0);
#endif
}

#endif
