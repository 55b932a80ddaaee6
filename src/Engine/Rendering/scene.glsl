// Put before the source of every shader for models.

layout(std140) uniform Frame
{
    mat4 worldToClip;
    mat4 worldToShadow;
    vec4 eye;             // position of the camera; the time in seconds
    vec4 sunDirection;    // direction towards the sun; strength of the shadows, 0 to 1
    vec4 sunColor;
    vec4 skyLight;
    vec4 groundLight;
    vec4 fogColor;
    vec4 fog;             // start, 1 / length, maximum; metres by which a surface is moved outwards for its shadow
    vec4 shadowColor;     // the sunlight that remains in shadows
    vec4 figureLight;
    vec4 toFigureLight;
};

// The amount of fog before something at this distance, from 0 to 1.
float fogAt(float distance)
{
    return clamp((distance - fog.x) * fog.y, 0.0, fog.z);
}

// Converts texture coordinates. Loaded pictures have their top row first, render textures their bottom row.
vec2 placeIn(bool isDrawn, vec2 uv)
{
    return isDrawn ? uv : vec2(uv.x, 1.0 - uv.y);
}

#ifdef FACETED
#define SURFACE flat
#else
#define SURFACE smooth
#endif

#ifdef VERTEX

layout(location = 0) in vec3 position;
layout(location = 1) in vec2 uv;
layout(location = 2) in vec3 normal;
layout(location = 3) in vec3 outward;
layout(location = 4) in vec4 color;
layout(location = 5) in uvec4 bones;
layout(location = 6) in vec4 weights;

#ifdef SKINNED
uniform samplerBuffer boneRows;
uniform int firstRow;

mat3x4 boneAt(uint slot)
{
    int row = firstRow + int(slot) * 3;
    return mat3x4(texelFetch(boneRows, row), texelFetch(boneRows, row + 1), texelFetch(boneRows, row + 2));
}

mat3x4 findPlace()
{
    return boneAt(bones.x) * weights.x + boneAt(bones.y) * weights.y + boneAt(bones.z) * weights.z + boneAt(bones.w) * weights.w;
}
#else
uniform mat3x4 toWorld;
#define findPlace() toWorld
#endif

#ifdef LAMPS
// The point lights that reach this model: position and 1 / range squared, colour.
uniform int lampCount;
uniform vec4 lamps[6];
uniform vec3 lampColors[6];

vec3 lampLight(vec3 place, vec3 facing)
{
    vec3 sum = vec3(0.0);
    for (int i = 0; i < lampCount; i++)
    {
        vec3 way = lamps[i].xyz - place;
        float distance2 = dot(way, way);
        float left = max(0.0, 1.0 - distance2 * lamps[i].w);
        float turned = max(0.0, dot(facing, way) * inversesqrt(distance2 + 0.01) * 0.75 + 0.25);
        sum += lampColors[i] * (left * left * turned);
    }
    return sum;
}
#else
#define lampLight(place, facing) vec3(0.0)
#endif

// The share of the sunlight that a shadow takes away.
vec3 shade()
{
#ifdef SHADOWS
    return (1.0 - shadowColor.rgb) * sunDirection.w;
#else
    return vec3(0.0);
#endif
}

vec3 skyAndGround(vec3 facing)
{
    return mix(groundLight.rgb, skyLight.rgb, facing.y * 0.5 + 0.5);
}

#else

uniform sampler2DShadow shadows;

// Whether sunlight reaches a point of the shadow map: 0 in the shadow, 1 outside. A sample blends four pixels of the map.
// Four samples make softer edges, but are too slow in software.
float sunLightAt(vec3 place)
{
#ifndef SHADOWS
    return 1.0;
#else
    place.z = min(place.z, 1.0);   // all beyond the map is lit
#ifdef IN_SOFTWARE
    return texture(shadows, place);
#else
    // Each sample lies between pixels, where it blends them so that the edge is a smooth slope over three of them.
    vec2 grid = place.xy * 2048.0 + 0.5, pixel = floor(grid), part = grid - pixel;
    vec2 lower = 3.0 - 2.0 * part, upper = 1.0 + 2.0 * part;
    vec2 a = (pixel - 1.5 + (2.0 - part) / lower) / 2048.0, b = (pixel + 0.5 + part / upper) / 2048.0;
    float below = lower.x * texture(shadows, vec3(a, place.z)) + upper.x * texture(shadows, vec3(b.x, a.y, place.z));
    float above = lower.x * texture(shadows, vec3(a.x, b.y, place.z)) + upper.x * texture(shadows, vec3(b, place.z));
    return (lower.y * below + upper.y * above) / 16.0;
#endif
#endif
}

vec3 throughFog(vec3 seen)
{
#ifdef HAZE
    seen = mix(seen, fogColor.rgb, fogAt(1.0 / gl_FragCoord.w));
#endif
    return seen;
}

#endif
