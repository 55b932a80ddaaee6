using Silk.NET.OpenGL;

namespace Larkfield.Engine;

/// A shader from one of the .glsl files here. A file holds both stages; VERTEX is defined for the first.
sealed class ShaderProgram
{
    readonly GL gl;
    readonly uint id;

    public ShaderProgram(GL gl, string file)
    {
        this.gl = gl;
        using var reader = new StreamReader(typeof(ShaderProgram).Assembly.GetManifestResourceStream(file) ?? throw new FileNotFoundException($"There is no shader {file}"));
        var source = reader.ReadToEnd();
        var vertex = Compile(ShaderType.VertexShader, "#define VERTEX\n", source, file);
        var fragment = Compile(ShaderType.FragmentShader, "", source, file);
        id = gl.CreateProgram();
        gl.AttachShader(id, vertex);
        gl.AttachShader(id, fragment);
        gl.LinkProgram(id);
        if (gl.GetProgram(id, ProgramPropertyARB.LinkStatus) == 0)
            throw new InvalidOperationException($"{file}: {gl.GetProgramInfoLog(id)}");
        gl.DeleteShader(vertex);
        gl.DeleteShader(fragment);
    }

    uint Compile(ShaderType type, string defines, string source, string file)
    {
        var shader = gl.CreateShader(type);
        gl.ShaderSource(shader, $"#version 330 core\n{defines}#line 1\n{source}");
        gl.CompileShader(shader);
        if (gl.GetShader(shader, ShaderParameterName.CompileStatus) == 0)
            throw new InvalidOperationException($"{file}, {type}: {gl.GetShaderInfoLog(shader)}");
        return shader;
    }

    public void Use() => gl.UseProgram(id);

    public int Uniform(string name)
    {
        var location = gl.GetUniformLocation(id, name);
        return location >= 0 ? location : throw new ArgumentException($"The shader has no uniform {name}");
    }
}
