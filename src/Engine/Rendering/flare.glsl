//! shader Flare blend=Alpha queue=3090 depth=Read back=true
//! shader FlareFacing define=FACING blend=Alpha queue=3110 depth=Read back=true
//! color _TintColor 1 1 1 1
//! float _Roll 0

// Shapes of light. Their meshes are painted in greys: the lighter a face, the more opaque it is, and white faces look
// white whatever the tint. FACING turns the mesh's xz plane to the camera, rolled by _Roll radians.

uniform vec4 _TintColor;
uniform float _Roll;

#ifdef VERTEX

flat out vec4 tint;

void main()
{
    mat3x4 place = findPlace();
#ifdef FACING
    vec3 world = vec4(0.0, 0.0, 0.0, 1.0) * place;
    vec3 right = normalize(vec3(worldToClip[0][0], worldToClip[1][0], worldToClip[2][0]));
    vec3 up = normalize(vec3(worldToClip[0][1], worldToClip[1][1], worldToClip[2][1]));
    vec2 off = position.xz * length(vec4(1.0, 0.0, 0.0, 0.0) * place);
    off = mat2(cos(_Roll), sin(_Roll), -sin(_Roll), cos(_Roll)) * off;
    world += right * off.x + up * off.y + normalize(eye.xyz - world) * 0.7;   // in front of the body that it surrounds
#else
    vec3 world = vec4(position, 1.0) * place;
#endif
    gl_Position = worldToClip * vec4(world, 1.0);
    float cover = color.r * _TintColor.a * (1.0 - fogAt(gl_Position.w));
    vec3 light = mix(_TintColor.rgb, vec3(1.0), smoothstep(0.85, 1.0, color.r) * 0.65);
    tint = vec4(light, 0.7) * cover;   // adds more light than it hides: visible by night and by day
}

#else

flat in vec4 tint;
out vec4 result;

void main()
{
    result = tint;
}

#endif
