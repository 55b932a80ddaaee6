namespace Larkfield;

/// <summary>Collects the body parts and items of a unit in one level of detail, and combines them into one mesh. Units
/// with the same parts share the result.</summary>
public sealed class UnitPartBuilder(int modelIdx, bool haveHair, int quality)
{
    internal static readonly Dictionary<string, MeshBone> cachedMeshBone = [];

    // The simplified version of each shader, by the shader's name. Null if it has none.
    static readonly Dictionary<string, Shader?> lowShaders = [];

    readonly List<int> equipIds = [];
    readonly List<Mesh> partMeshes = [];
    readonly List<Material?> materials = [];
    readonly List<string> boneTrs = [];

    /// <summary>Adds a part. Returns false if it has no bones or a missing mesh. `equipId` is the item, or 0 for a part
    /// of the body.</summary>
    public bool AddPart(int equipId, UnitPartConfig? config)
    {
        if (config?.bones is not { Length: > 0 } bones || !config.meshes.All(mesh => mesh.Alive()))
            return false;
        equipIds.Add(equipId);
        boneTrs.AddRange(bones);
        materials.AddRange(config.materials);
        partMeshes.AddRange(config.meshes!);
        return true;
    }

    /// <summary>Combines the parts into one mesh. The caller gets a counted reference and must release it with
    /// `Relase`.</summary>
    public MeshBone Bake()
    {
        var text = UnitMaker.keyBuilder.Clear().Append($"{modelIdx},{quality},{haveHair},");
        foreach (var id in equipIds)
            text.Append(id).Append(',');
        var key = text.ToString();
        if (cachedMeshBone.TryGetValue(key, out var baked) && baked.refCount > 0)
        {
            baked.refCount++;
            return baked;
        }
        baked = new MeshBone
        {
            bones = [.. boneTrs.Select(name => SoftStringIntern.Intern(name)!)],
            materials = [.. OptionController.isEmulator ? materials.Select(LowCostForm) : materials],
        };
        if (partMeshes is [var only])
        {
            baked.mesh = only;
        }
        else
        {
            baked.mesh = baked.toDispose = Mesh.Combine(key, partMeshes);
            baked.mesh.ForgetsAfterUpload = true;
            MeshBone.s_somethingRelease = true;
        }
        return cachedMeshBone[key] = baked;
    }

    static Material? LowCostForm(Material? material)
    {
        if (!material.Alive())
            return null;
        var name = material.Shader.Name;
        if (!lowShaders.TryGetValue(name, out var low))
            lowShaders[name] = low = Shader.Find(name + "_low");
        return low.Alive() ? new Material(material) { Shader = low } : material;
    }

    /// <summary>Removes combined meshes without references from the cache.</summary>
    public static void Clean()
    {
        foreach (var (key, baked) in cachedMeshBone)
            if (baked.refCount < 1)
                cachedMeshBone.Remove(key);
    }
}

/// <summary>The meshes of a unit's parts, combined into one, with the names of its bones and one material per
/// submesh.</summary>
public sealed class MeshBone
{
    /// <summary>Whether meshes were created or released since memory was last trimmed.</summary>
    public static bool s_somethingRelease;

    public Mesh? mesh;
    public string[]? bones;
    public Material?[]? materials;

    /// <summary>The mesh, if it was created for this model and must be destroyed with it. Otherwise null.</summary>
    public Mesh? toDispose;
    public int refCount = 1;

    public void Relase()
    {
        if (--refCount > 0)
            return;
        toDispose.Destroy();
        (toDispose, mesh, bones, materials) = (null, null, null, null);
    }
}
