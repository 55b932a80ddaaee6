using Silk.NET.OpenGL;

namespace Larkfield.Engine;

/// <summary>A compiled GLSL program. The source contains both stages; the macro VERTEX is defined when the vertex
/// shader is compiled.</summary>
sealed class ShaderProgram
{
    readonly GL gl;

    /// <summary>Compiles the program. `head` contains definitions and shared functions and is placed before the
    /// source.</summary>
    public ShaderProgram(GL gl, string name, string head, string source)
    {
        this.gl = gl;
        uint vertex = 0, fragment = 0;
        var isLinked = false;
        try
        {
            vertex = Compile(ShaderType.VertexShader, "#define VERTEX\n" + head, source, name);
            fragment = Compile(ShaderType.FragmentShader, head, source, name);
            Id = gl.CreateProgram();
            gl.AttachShader(Id, vertex);
            gl.AttachShader(Id, fragment);
            gl.LinkProgram(Id);
            isLinked = gl.GetProgram(Id, ProgramPropertyARB.LinkStatus) != 0;
            if (!isLinked)
                throw new InvalidOperationException($"{name}: {gl.GetProgramInfoLog(Id)}");
        }
        finally
        {
            gl.DeleteShader(vertex);   // does nothing if the shader wasn't created
            gl.DeleteShader(fragment);
            if (!isLinked)
                gl.DeleteProgram(Id);
        }
    }

    public uint Id { get; }

    /// <summary>Reads one of the .glsl files that are embedded in the program.</summary>
    public static string ReadFile(string file)
    {
        using var reader = new StreamReader(typeof(ShaderProgram).Assembly.GetManifestResourceStream(file)
            ?? throw new FileNotFoundException($"There is no shader {file}"));
        return reader.ReadToEnd();
    }

    uint Compile(ShaderType type, string head, string source, string name)
    {
        var shader = gl.CreateShader(type);
        gl.ShaderSource(shader, $"#version 330 core\n{head}\n#line 1\n{source}");
        gl.CompileShader(shader);
        if (gl.GetShader(shader, ShaderParameterName.CompileStatus) != 0)
            return shader;
        var complaint = gl.GetShaderInfoLog(shader);
        gl.DeleteShader(shader);
        throw new InvalidOperationException($"{name}, {type}: {complaint}");
    }

    public void Use() => gl.UseProgram(Id);

    public int Uniform(string name)
    {
        var location = gl.GetUniformLocation(Id, name);
        return location >= 0 ? location : throw new ArgumentException($"The shader has no uniform {name}");
    }
}
