using System.Numerics;

namespace Larkfield.ContentBuilder;

/// <summary>Up to four bones that move a vertex, and their weights, which add up to 1.</summary>
readonly record struct BoneWeights(int A, int B = 0, int C = 0, int D = 0, float WeightB = 0, float WeightC = 0, float WeightD = 0)
{
    public Vector4 Weights => new(1 - WeightB - WeightC - WeightD, WeightB, WeightC, WeightD);
    public BoneWeights With(Func<int, int> other) => this with { A = other(A), B = other(B), C = other(C), D = other(D) };
}

/// <summary>A vertex of a model, and the bones that move it.</summary>
readonly record struct Corner(Vector3 Position, BoneWeights Bones = default);

/// <summary>Each kind of face has meshes of its own. Water and what lies beyond a terrain's open area can't be walked
/// on.</summary>
enum FaceKind { Usual, Water, Beyond }

/// <summary>A triangle, clockwise as seen from the front. `Glow` is the fraction of its colour that needs no light. If
/// `IsPainted`, as for eyes, it neither darkens others nor is darkened by `Occlusion`. `Lean` is added to its normal,
/// which changes how it is lit. If `IsThin`, as for grass, it stops nobody and casts no shadow.</summary>
readonly record struct Face(Corner A, Corner B, Corner C, Vector4 Color, float Glow, bool IsPainted = false,
    Vector3 Lean = default, bool IsThin = false)
{
    /// <summary>Faces with the same number above 0 are a separate thing with a mesh of its own, so that it can fade
    /// when it hides the player. 0 is the rest of the model.</summary>
    public int Thing { get; init; }
    public FaceKind Kind { get; init; }

    public Vector3 Normal
    {
        get
        {
            var own = Vector3.Normalize(Cross);
            return (own + Lean).LengthSquared() > 1e-4f ? Vector3.Normalize(own + Lean) : own;
        }
    }

    public Vector3 Cross => Vector3.Cross(B.Position - A.Position, C.Position - A.Position);
    public Vector3 Center => (A.Position + B.Position + C.Position) / 3;
}

/// <summary>The triangles of a model that is being made.</summary>
sealed class Solid
{
    public List<Face> Faces { get; } = [];

    /// <summary>Properties of the faces that are added from now on.</summary>
    public bool IsPainted { get; set; }
    public Vector3 Lean { get; set; }
    public bool IsThin { get; set; }

    public void Add(Corner a, Corner b, Corner c, Vector4 color, float glow)
    {
        var face = new Face(a, b, c, color, glow, IsPainted, Lean, IsThin);
        if (face.Cross.LengthSquared() > 1e-12f)   // rings that shrink to a point lead to triangles without area
            Faces.Add(face);
    }

    /// <summary>Adds a quad, clockwise from the bottom left, as two triangles that meet at its shorter
    /// diagonal.</summary>
    public void AddQuad(Corner a, Corner b, Corner c, Corner d, Vector4 color, float glow)
    {
        if (Vector3.DistanceSquared(a.Position, c.Position) <= Vector3.DistanceSquared(b.Position, d.Position) * 1.0001f)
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
        scaled.AddAll(this, corner => corner with { Position = corner.Position * scale });
        return scaled;
    }

    /// <summary>The faces that pass a test, without those of separate things.</summary>
    public Solid Only(Func<Face, bool> fits)
    {
        var part = new Solid();
        part.Faces.AddRange(Faces.Where(f => f.Thing == 0 && fits(f)));
        return part;
    }

    /// <summary>Makes the faces from this index on a separate thing.</summary>
    public void SetApart(int firstFace)
    {
        for (var i = firstFace; i < Faces.Count; i++)
            Faces[i] = Faces[i] with { Thing = firstFace + 1 };
    }

    /// <summary>The separate things.</summary>
    public IEnumerable<Solid> Things() => Faces.Where(f => f.Thing != 0).GroupBy(f => f.Thing).Select(faces =>
    {
        var thing = new Solid();
        thing.Faces.AddRange(faces);
        return thing;
    });

    /// <summary>Divides large scenery into squares of this size in metres, so that those out of sight needn't be drawn.
    /// 0 leaves it whole.</summary>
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
