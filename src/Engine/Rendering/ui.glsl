// Draws the quads of widgets. The result is premultiplied by its alpha; the vertices' colours are not.

#ifdef VERTEX

layout(location = 0) in vec3 position;
layout(location = 1) in vec2 uv;
layout(location = 2) in vec4 color;
uniform mat4 panelToClip;
uniform vec3 look;   // opacity; factor and offset for the texture's v
out vec2 place;
out vec4 tint;

void main()
{
    gl_Position = panelToClip * vec4(position, 1.0);
    place = vec2(uv.x, uv.y * look.y + look.z);
    tint = vec4(color.rgb * color.a, color.a) * look.x;
}

#else

in vec2 place;
in vec4 tint;
uniform sampler2D picture;
out vec4 result;

#ifdef EFFECTS
uniform float gray;
uniform vec4 shown;      // left, bottom, right and top of the clipped area in pixels
uniform vec2 softness;   // pixels over which its edges fade out; 0 doesn't clip here
#endif

void main()
{
    result = texture(picture, place) * tint;
#ifdef EFFECTS
    result.rgb = mix(result.rgb, vec3(dot(result.rgb, vec3(0.299, 0.587, 0.114))), gray);
    if (softness.x + softness.y > 0.0)
    {
        vec2 inside = min(gl_FragCoord.xy - shown.xy, shown.zw - gl_FragCoord.xy) / max(softness, vec2(0.001));
        result *= clamp(min(inside.x, inside.y), 0.0, 1.0);
    }
#endif
}

#endif
