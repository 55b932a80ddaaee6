//! shader Water
//! color _Color 1 1 1 1
//! float _Speed 1

// Flowing water in the colours of its vertices: lighter bands run down where it falls, and light glitters where it is
// level.

uniform vec4 _Color;
uniform float _Speed;

#ifdef VERTEX

SURFACE out vec3 lit;
SURFACE out float falls;
out vec3 at;

void main()
{
    mat3x4 place = findPlace();
    vec3 world = vec4(position, 1.0) * place;
    vec3 facing = normalize(vec4(normal, 0.0) * place);
    falls = 1.0 - smoothstep(0.5, 0.9, facing.y);
    at = world;
    float time = eye.w * _Speed;
    world += facing * (0.012 * falls * sin(world.y * 14.0 + time * 11.0));   // an uneven surface for falling water
    gl_Position = worldToClip * vec4(world, 1.0);
    lit = color.rgb * _Color.rgb * (skyAndGround(facing) * 1.2 + vec3(0.22, 0.34, 0.36) + lampLight(world, facing) * 0.8 + sunColor.rgb * 0.2);
}

#else

SURFACE in vec3 lit;
SURFACE in float falls;
in vec3 at;
out vec4 result;

void main()
{
    float time = eye.w * _Speed;
    float band = abs(fract(at.y * 1.9 + time * 1.7 + at.x * 0.6 + at.z * 0.9) * 2.0 - 1.0);
    vec2 wave = at.xz * 3.1 + vec2(sin(at.z * 2.3 + time * 0.9), cos(at.x * 2.7 - time * 0.8));
    float glitter = abs(sin(wave.x + time * 0.7) + sin(wave.y - time * 0.6));
    float light = mix((1.0 - smoothstep(0.0, 0.12, glitter)) * 0.5, band * band * 0.45, falls);
    result = vec4(throughFog(lit * (0.92 + light) + vec3(0.16, 0.2, 0.22) * light), 1.0);
}

#endif
