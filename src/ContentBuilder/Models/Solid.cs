using System.Numerics;

namespace Larkfield.ContentBuilder;

/// <summary>The up to four bones that move a vertex, and their weights. The weight of `A` is the rest up to
/// 1.</summary>
readonly record struct BoneWeights(int A, int B = 0, int C = 0, int D = 0, float WeightB = 0, float WeightC = 0, float WeightD = 0)
{
    public Vector4 Weights => new(1 - WeightB - WeightC - WeightD, WeightB, WeightC, WeightD);
    public BoneWeights With(Func<int, int> other) => this with { A = other(A), B = other(B), C = other(C), D = other(D) };
}

/// <summary>A vertex of a model, and the bones that move it.</summary>
readonly record struct Corner(Vector3 Position, BoneWeights Bones = default);

/// <summary>What a triangle of a model belongs to. `Beyond` is scenery outside the area where units can walk. Each kind
/// gets a mesh of its own.</summary>
enum FaceKind { Usual, Water, Beyond }

/// <summary>A triangle of a model, clockwise as seen from the front. `Glow` is the fraction of its colour that is
/// visible without light, and `Lean` tilts its normal. With `IsPainted`, `Occlusion` doesn't darken it. With `IsThin`,
/// it neither blocks movement nor casts a shadow.</summary>
readonly record struct Face(Corner A, Corner B, Corner C, Vector4 Color, float Glow, bool IsPainted = false,
    Vector3 Lean = default, bool IsThin = false)
{
    /// <summary>The number of the separate object to which the triangle belongs, or 0 for the rest of the model.
    /// Separate objects can fade when they hide the player.</summary>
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

/// <summary>The triangles of a model while it is being generated.</summary>
sealed class Solid
{
    public List<Face> Faces { get; } = [];

    /// <summary>`IsPainted`, `Lean` and `IsThin` apply to the triangles that are added from now on. Painted ones aren't
    /// darkened by `Occlusion`, `Lean` tilts their normals, and thin ones neither block movement nor cast a
    /// shadow.</summary>
    public bool IsPainted { get; set; }
    public Vector3 Lean { get; set; }
    public bool IsThin { get; set; }

    public void Add(Corner a, Corner b, Corner c, Vector4 color, float glow)
    {
        var face = new Face(a, b, c, color, glow, IsPainted, Lean, IsThin);
        // skip triangles without area, which occur where a ring shrinks to a point
        if (face.Cross.LengthSquared() > 1e-12f)
            Faces.Add(face);
    }

    /// <summary>Adds a quad as two triangles, divided along its shorter diagonal. The corners are clockwise from the
    /// bottom left.</summary>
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

    /// <summary>Returns the faces that match the condition, without those that `SetApart` has made separate
    /// objects.</summary>
    public Solid Only(Func<Face, bool> fits)
    {
        var part = new Solid();
        part.Faces.AddRange(Faces.Where(f => f.Thing == 0 && fits(f)));
        return part;
    }

    /// <summary>Makes all faces from this index to the end a separate object.</summary>
    public void SetApart(int firstFace)
    {
        for (var i = firstFace; i < Faces.Count; i++)
            Faces[i] = Faces[i] with { Thing = firstFace + 1 };
    }

    /// <summary>Returns the parts of the model that `SetApart` has made separate objects.</summary>
    public IEnumerable<Solid> Things() => Faces.Where(f => f.Thing != 0).GroupBy(f => f.Thing).Select(faces =>
    {
        var thing = new Solid();
        thing.Faces.AddRange(faces);
        return thing;
    });

    /// <summary>Divides large scenery into squares of this size in metres, so that squares out of view needn't be
    /// drawn. With 0 it isn't divided.</summary>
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
