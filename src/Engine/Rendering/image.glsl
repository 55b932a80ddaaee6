// Put before the source of shaders that change whole pictures. These only compute the colour of a pixel.

#ifdef VERTEX

out vec2 at;

void main()
{
    at = vec2(float(gl_VertexID & 1), float(gl_VertexID >> 1));
    gl_Position = vec4(at * 2.0 - 1.0, 0.0, 1.0);
}

#else

in vec2 at;              // position in the picture, from (0, 0) at the bottom left
out vec4 result;
uniform sampler2D _MainTex;
uniform vec2 pixel;      // size of a pixel of the source
uniform vec2 taps[4];    // the offsets for `lookAround`, in pixels

vec4 lookAround()
{
    return 0.25 * (texture(_MainTex, at + taps[0] * pixel) + texture(_MainTex, at + taps[1] * pixel)
        + texture(_MainTex, at + taps[2] * pixel) + texture(_MainTex, at + taps[3] * pixel));
}

#endif
