//! shader VertexColor

// The colours of the vertices exactly as they are, without light or haze: for pictures that are read back.

#ifdef VERTEX

out vec3 paint;

void main()
{
    gl_Position = worldToClip * vec4(vec4(position, 1.0) * findPlace(), 1.0);
    paint = color.rgb;
}

#else

in vec3 paint;
out vec4 result;

void main()
{
    result = vec4(paint, 1.0);
}

#endif
