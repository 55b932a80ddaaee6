//! shader Particle blend=Add queue=3100 depth=Read back=true
//! shader ParticleSoft blend=Alpha queue=3100 depth=Read back=true
//! shader Ribbon define=RIBBON blend=Add queue=3100 depth=Read back=true
//! shader RibbonSoft define=RIBBON blend=Alpha queue=3100 depth=Read back=true
//! color _TintColor 1 1 1 1
//! texture _MainTex
//! float _Alpha 1
//! float _FadeAlphaPow 1
//! float _Cutoff 0
//! float _Fade 1
//! keyword TEXTURED

// Particles: quads that face the camera, or ribbons that turn their broad side to it. Without a texture they are round
// and soft. All four vertices of a quad have its centre as their position; uv is the offset from that in metres.

uniform vec4 _TintColor;
uniform sampler2D _MainTex;
uniform float _Alpha;
uniform float _FadeAlphaPow;
uniform float _Cutoff;
uniform float _Fade;

#ifdef VERTEX

out vec2 at;
out vec4 tint;

void main()
{
    mat3x4 place = findPlace();
    vec3 world = vec4(position, 1.0) * place;
#ifdef RIBBON
    world += normalize(cross(vec4(normal, 0.0) * place, eye.xyz - world) + vec3(1e-6)) * uv.x;
#else
    vec3 right = vec3(worldToClip[0][0], worldToClip[1][0], worldToClip[2][0]);
    vec3 up = vec3(worldToClip[0][1], worldToClip[1][1], worldToClip[2][1]);
    world += normalize(right) * uv.x + normalize(up) * uv.y;
    world += normalize(eye.xyz - world) * length(uv) * 0.4;   // so that a lantern doesn't hide its own glow
#endif
    gl_Position = worldToClip * vec4(world, 1.0);
    int corner = gl_VertexID & 3;
    at = vec2(corner >> 1, (corner + 1) >> 1 & 1);
    tint = color * _TintColor;
}

#else

in vec2 at;
in vec4 tint;
out vec4 result;

void main()
{
#ifdef TEXTURED
    vec4 seen = texture(_MainTex, vec2(at.x, 1.0 - at.y)) * tint;
#else
    vec2 off = at * 2.0 - 1.0;
#ifdef RIBBON
    float near = 1.0 - off.x * off.x;
#else
    float near = max(0.0, 1.0 - dot(off, off));
#endif
    vec4 seen = vec4(tint.rgb, 1.0) * (tint.a * near * near);
#endif
    float alpha = _Alpha * _FadeAlphaPow * _Fade * step(_Cutoff, seen.a + 0.001);
    float far = 1.0 - fogAt(1.0 / gl_FragCoord.w);
    result = seen * (alpha * far);
}

#endif
