//! shader Shadow

// Draws the shadow map: only depths, as seen from the sun.

#ifdef VERTEX

uniform mat4 sunToClip;

void main()
{
    gl_Position = sunToClip * vec4(vec4(position, 1.0) * findPlace(), 1.0);
}

#else

void main() { }

#endif
