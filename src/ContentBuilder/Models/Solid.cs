using System.Numerics;

namespace Larkfield.ContentBuilder;

/// <summary>Up to four bones and how much each of them moves a corner: shares that add up to 1.</summary>
readonly record struct Hold(int A, int B = 0, int C = 0, int D = 0, float ShareB = 0, float ShareC = 0, float ShareD = 0)
{
    public Vector4 Shares => new(1 - ShareB - ShareC - ShareD, ShareB, ShareC, ShareD);
    public Hold With(Func<int, int> other) => this with { A = other(A), B = other(B), C = other(C), D = other(D) };
}

/// <summary>A corner of a model and what moves it.</summary>
readonly record struct Corner(Vector3 Place, Hold Hold = default);

/// <summary>Each kind gets meshes of its own. Nobody walks on water, or on what lies beyond a terrain's open area.</summary>
enum FaceKind { Usual, Water, Beyond }

/// <summary>A triangle, clockwise as seen from the front. Glow is how much of its colour needs no light; what is only
/// painted on, such as eyes, neither gives nor takes soft shade. Lean draws the direction in which it counts as facing
/// the light: a face that leans to the front has no beard of shadow. What is thin, such as grass, is in nobody's way
/// and throws no shadow.</summary>
readonly record struct Face(Corner A, Corner B, Corner C, Vector4 Color, float Glow, bool IsPainted = false,
    Vector3 Lean = default, bool IsThin = false)
{
    /// <summary>Faces with the same number above 0 are one thing with a mesh of its own, which can fade before a
    /// camera.</summary>
    public int Thing { get; init; }
    public FaceKind Kind { get; init; }

    public Vector3 Normal
        => Vector3.Normalize(Cross) is var own && (own + Lean).LengthSquared() > 1e-4f
            ? Vector3.Normalize(own + Lean) : own;

    public Vector3 Cross => Vector3.Cross(B.Place - A.Place, C.Place - A.Place);
    public Vector3 Center => (A.Place + B.Place + C.Place) / 3;
}

/// <summary>Triangles of a model while it is made.</summary>
sealed class Solid
{
    public List<Face> Faces { get; } = [];

    /// <summary>For what is added from now on.</summary>
    public bool IsPainted { get; set; }
    public Vector3 Lean { get; set; }
    public bool IsThin { get; set; }

    public void Add(Corner a, Corner b, Corner c, Vector4 color, float glow)
    {
        var face = new Face(a, b, c, color, glow, IsPainted, Lean, IsThin);
        if (face.Cross.LengthSquared() > 1e-12f)   // rings that end in a point leave triangles without any surface
            Faces.Add(face);
    }

    /// <summary>Corners from the bottom left, clockwise. Parted along the shorter way across.</summary>
    public void AddQuad(Corner a, Corner b, Corner c, Corner d, Vector4 color, float glow)
    {
        if (Vector3.DistanceSquared(a.Place, c.Place) <= Vector3.DistanceSquared(b.Place, d.Place) * 1.0001f)
        {
            Add(a, b, c, color, glow);
            Add(a, c, d, color, glow);
        }
        else
        {
            Add(a, b, d, color, glow);
            Add(b, c, d, color, glow);
        }
    }

    public void AddAll(Solid other, Func<Corner, Corner> change, bool turnsRound = false)
    {
        foreach (var face in other.Faces)
        {
            var (a, b, c) = (change(face.A), change(face.B), change(face.C));
            Faces.Add(turnsRound ? face with { A = a, B = c, C = b, Lean = face.Lean with { X = -face.Lean.X } }
                : face with { A = a, B = b, C = c });
        }
    }

    public Solid Scaled(float scale)
    {
        var scaled = new Solid();
        scaled.AddAll(this, corner => corner with { Place = corner.Place * scale });
        return scaled;
    }

    /// <summary>The faces that pass a test, without those that were set apart.</summary>
    public Solid Only(Func<Face, bool> fits)
    {
        var part = new Solid();
        part.Faces.AddRange(Faces.Where(f => f.Thing == 0 && fits(f)));
        return part;
    }

    /// <summary>Makes one thing of the faces from this one on.</summary>
    public void SetApart(int firstFace)
    {
        for (var i = firstFace; i < Faces.Count; i++)
            Faces[i] = Faces[i] with { Thing = firstFace + 1 };
    }

    /// <summary>What was set apart.</summary>
    public IEnumerable<Solid> Things() => Faces.Where(f => f.Thing != 0).GroupBy(f => f.Thing).Select(faces =>
    {
        var thing = new Solid();
        thing.Faces.AddRange(faces);
        return thing;
    });

    /// <summary>Large scenery in squares of this size, so that what is out of sight need not be drawn. 0 leaves it
    /// whole.</summary>
    public List<Solid> Split(float size)
    {
        if (size <= 0)
            return [this];
        var squares = new SortedDictionary<(int, int), Solid>();
        foreach (var face in Faces)
        {
            var square = ((int)MathF.Floor(face.Center.X / size), (int)MathF.Floor(face.Center.Z / size));
            if (!squares.TryGetValue(square, out var solid))
                squares[square] = solid = new();
            solid.Faces.Add(face);
        }
        return [.. squares.Values];
    }
}
