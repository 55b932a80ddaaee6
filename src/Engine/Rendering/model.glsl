//! shader Scenery
//! shader Scenery_Alpha define=SEE_THROUGH blend=Alpha queue=3150
//! shader Shade define=SEE_THROUGH blend=Alpha queue=3000 depth=Read
//! shader Unit define=FIGURE
//! shader Unit_Alpha define=FIGURE,SEE_THROUGH blend=Alpha queue=3150
//! color _Color 1 1 1 1
//! color _RimColor 0 0 0 1
//! float _RimPower 3
//! color _OutlineColor 0 0 0 1
//! float _OutlineBorder 0
//! float _Alpha 1
//! texture _MainTex
//! keyword TEXTURED

// Scenery and figures: surfaces in the colours of their vertices, lit by the sun, the sky and point lights. Models with
// an outline are drawn a second time with OUTLINE: larger by its width, and only the back sides.

uniform vec4 _Color;
uniform vec4 _RimColor;
uniform float _RimPower;
uniform vec4 _OutlineColor;
uniform float _OutlineBorder;
uniform float _Alpha;
uniform sampler2D _MainTex;
uniform bool _MainTex_IsDrawn;

// On scenery, the light of point lights is interpolated across each face. Flat colours would show the ground's large
// triangles.
#if defined(LAMPS) && !defined(FIGURE)
#define SOFT_LAMPS
#endif

#ifdef VERTEX

out vec2 at;
#ifdef SOFT_LAMPS
out vec3 fromLamps;
#endif

SURFACE out vec3 inShadow;
SURFACE out vec3 fromSun;   // what is added outside of shadows
out vec3 shadowPlace;

void main()
{
    mat3x4 place = findPlace();
    vec3 world = vec4(position, 1.0) * place;
    vec3 facing = normalize(vec4(normal, 0.0) * place);
    gl_Position = worldToClip * vec4(world, 1.0);
#ifdef OUTLINE
    vec3 grown = normalize(vec4(outward, 0.0) * place) * (_OutlineBorder * 0.0035 * max(1.0, gl_Position.w));
    gl_Position = worldToClip * vec4(world + grown, 1.0);
    // Push it behind the figure. Otherwise, each limb in front of the body would have a line of its own.
    vec4 behind = worldToClip * vec4(world + normalize(world - eye.xyz) * 0.2, 1.0);
    gl_Position.z = behind.z / behind.w * gl_Position.w;
#endif
    shadowPlace = (worldToShadow * vec4(world + facing * fog.w, 1.0)).xyz;

#ifdef TEXTURED
    at = placeIn(_MainTex_IsDrawn, uv);
#endif

    vec3 paint = color.rgb * _Color.rgb;
    vec3 near = lampLight(world, facing);
    vec3 sun = sunColor.rgb * max(0.0, dot(facing, sunDirection.xyz));
#ifdef FIGURE
    // figureLight only fills in where other lights are weak, so that a figure below a lantern keeps its colours.
    vec3 stage = figureLight.rgb * max(0.0, dot(facing, toFigureLight.xyz) * 0.8 + 0.2);
    sun = max(sun - stage * 0.8, sun * 0.2);
    near = max(near * 0.6, stage + near * 0.2);
#endif
#ifdef SOFT_LAMPS
    fromLamps = paint * near * color.a;
    near = vec3(0.0);
#endif
    vec3 fromSky = paint * skyAndGround(facing), bySun = paint * sun;
#ifndef FIGURE
    // Weakens sunlight that would make a surface brighter than white. Cut off there, all slopes that face the sun would
    // have one flat yellow. It also fades halfway towards white: with their full colour, bright things would look dull.
    vec3 bright = fromSky + bySun;
    vec3 over = max(vec3(0.0), bright - 0.85), faded = bright - over + over / (1.0 + over * 8.0);
    float most = max(0.01, max(bright.r, max(bright.g, bright.b)));
    float kept = max(faded.r, max(faded.g, faded.b)) / most;
    bySun = max(vec3(0.0), mix(bright * kept, faded, 0.5) - fromSky);
#endif
    inShadow = mix(paint * 1.15, fromSky + paint * near + bySun * (1.0 - shade()), color.a);
    fromSun = bySun * shade() * color.a;
#ifdef FIGURE
    // Compresses the brightest tones: cut off at white, faces would lose their features.
    vec3 lit = inShadow + fromSun;
    float brightest = max(0.01, max(lit.r, max(lit.g, lit.b)));
    float over = max(0.0, brightest - 0.7);
    float kept = mix(1.0, 1.0 - (over - over / (1.0 + over * 2.9)) / brightest, color.a);
    inShadow *= kept;
    fromSun *= kept;
#endif

#ifdef RIM
    float edge = 1.0 - clamp(dot(facing, normalize(eye.xyz - world)), 0.0, 1.0);
    inShadow += _RimColor.rgb * pow(edge, _RimPower);
#endif
#ifdef SKINNED   // figures are small, so the fog is computed per vertex
    float haze = fogAt(gl_Position.w);
    inShadow = mix(inShadow, fogColor.rgb, haze);
    fromSun *= 1.0 - haze;
#endif
}

#else

SURFACE in vec3 inShadow;
SURFACE in vec3 fromSun;
in vec3 shadowPlace;
in vec2 at;
#ifdef SOFT_LAMPS
in vec3 fromLamps;
#endif
out vec4 result;

void main()
{
#ifdef OUTLINE
    vec3 seen = throughFog(_OutlineColor.rgb);
#else
    vec3 seen = inShadow + fromSun * sunLightAt(shadowPlace);
#ifdef SOFT_LAMPS
    seen += fromLamps;
#endif
#ifdef TEXTURED
    seen *= texture(_MainTex, at).rgb;
#endif
#ifndef SKINNED
    seen = throughFog(seen);
#endif
#endif
#if defined(SEE_THROUGH) && defined(OUTLINE)
    result = vec4(seen, 1.0) * min(1.0, _Alpha * _OutlineColor.a);   // An opacity above 1 keeps the line visible.
#elif defined(SEE_THROUGH)
    result = vec4(seen, 1.0) * _Alpha;
#else
    result = vec4(seen, 1.0);
#endif
}

#endif
