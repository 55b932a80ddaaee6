using System.Globalization;
using System.Numerics;
using System.Xml.Linq;
using Silk.NET.OpenGL;

namespace Larkfield.Benchmarks;

/// <summary>A fixed reference task that doesn't depend on the game's code. Times that depend mostly on the machine are
/// compared with a similar task in the same run, because both take longer on a slower machine. `usualTime` is the
/// processor time of the task, in milliseconds, on the machine for which all limits were set.</summary>
public sealed class Yardstick(Action work, double usualTime)
{
    const int Widgets = 3000, Units = 1000, Neighbours = 100;

    static readonly string layout = new XElement("Screen", Enumerable.Range(0, Widgets).Select(i => new XElement("Label",
        new XAttribute("name", $"Label{i}"), new XAttribute("width", i), new XAttribute("text", $"등불을 든 나그네 {i}")))).ToString();

    static readonly Mover[] movers = [.. Enumerable.Range(0, Units).Select(i => new Mover { Position = new(i % 31, 0, i / 31) })];

    public double UsualTime => usualTime;

    /// <summary>Runs the task once and returns its processor time in milliseconds.</summary>
    public double Run() => Bench.Work(work);

    /// <summary>Runs the task until its code is optimised.</summary>
    public Yardstick WarmedUp()
    {
        Bench.InTurns(Run);
        return this;
    }

    /// <summary>A reference task for timing: parses a layout text and creates its widgets, setting their properties by
    /// name.</summary>
    public static Yardstick Layouts { get; } = new(() =>
    {
        var built = new Dictionary<string, Widget>();
        foreach (var element in XElement.Parse(layout).Elements())
        {
            var widget = new Widget();
            foreach (var attribute in element.Attributes())
            {
                var property = typeof(Widget).GetProperty(attribute.Name.LocalName)!;
                property.SetValue(widget, Convert.ChangeType(attribute.Value, property.PropertyType, CultureInfo.InvariantCulture));
            }
            built.Add(widget.name, widget);
        }
    }, usualTime: 1);

    /// <summary>Creates a task that draws textured waves of 20,000 triangles over the whole screen.</summary>
    public static Yardstick DrawingWith(GL gl)
    {
        const int side = 100, pictureSize = 512;
        var target = BareGL.NewTarget(gl);
        var program = BareGL.Compile(gl, """
            out vec2 at;
            void main() {
                int quad = gl_VertexID / 6, corner = gl_VertexID % 6;
                at = (vec2(quad % SIDE, quad / SIDE) + vec2(corner > 1 && corner < 5, corner > 0 && corner < 4)) / SIDE;
                gl_Position = vec4(at * 2 - 1, sin(at.x * 40) * cos(at.y * 30) * 0.5, 1);
            }
            """.Replace("SIDE", $"{side}", StringComparison.Ordinal), """
            in vec2 at; uniform sampler2D picture; out vec4 color;
            void main() {
                color = texture(picture, at * 8) * texture(picture, at * 3);
            }
            """);
        var (picture, pixels, arrays) = (gl.GenTexture(), new byte[4 * pictureSize * pictureSize], gl.GenVertexArray());
        new Random(1).NextBytes(pixels);
        gl.BindTexture(TextureTarget.Texture2D, picture);
        gl.TexImage2D<byte>(TextureTarget.Texture2D, 0, InternalFormat.Rgba8, pictureSize, pictureSize, 0, PixelFormat.Rgba,
            PixelType.UnsignedByte, pixels);
        gl.GenerateMipmap(TextureTarget.Texture2D);
        return new(() =>
        {
            BareGL.Begin(gl, target);
            gl.UseProgram(program);
            gl.ActiveTexture(TextureUnit.Texture0);
            gl.BindTexture(TextureTarget.Texture2D, picture);
            gl.BindVertexArray(arrays);
            gl.DrawArrays(PrimitiveType.Triangles, 0, 6 * side * side);
            gl.Finish();
        }, usualTime: 23);
    }

    /// <summary>A reference task that resembles the steps of a battle.</summary>
    public static Yardstick Steps { get; } = new(() =>
    {
        for (var i = 0; i < Units; i++)
        {
            var (self, nearest) = (movers[i], float.MaxValue);
            for (var j = 1; j <= Neighbours; j++)
                nearest = MathF.Min(nearest, Vector3.DistanceSquared(self.Position, movers[(i + j * 37) % Units].Position));
            self.Position += new Vector3(MathF.Sin(nearest), 0, MathF.Cos(nearest)) * 0.05f;
        }
    }, usualTime: 0.205);

    sealed class Mover
    {
        public Vector3 Position;
    }

    sealed class Widget
    {
        public string name { get; set; } = "";
        public int width { get; set; }
        public string text { get; set; } = "";
    }
}
