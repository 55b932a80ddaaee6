namespace Larkfield;

/// <summary>Collects the parts of one level of detail and bakes them into one mesh. Equal combinations share the
/// result.</summary>
public sealed class UnitPartBuilder(int modelIdx, bool haveHair, int quality)
{
    internal static readonly Dictionary<string, MeshBone> cachedMeshBone = [];

    // The cheap form of each shader, by the shader's name; null if it has none.
    static readonly Dictionary<string, Shader?> lowShaders = [];

    readonly List<int> equipIds = [];
    readonly List<Mesh> partMeshes = [];
    readonly List<Material?> materials = [];
    readonly List<string> boneTrs = [];

    /// <summary>Adds a part, unless it has no bones. `equipId` is the item, or 0 for a part of the body.</summary>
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

    /// <summary>Bakes the parts into one mesh. The result is a counted reference: give it back with `Relase`.</summary>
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

    /// <summary>Removes released bakes from the cache.</summary>
    public static void Clean()
    {
        foreach (var (key, baked) in cachedMeshBone)
            if (baked.refCount < 1)
                cachedMeshBone.Remove(key);
    }
}

/// <summary>A baked mesh, with the bone name of each of its slots and the material of each submesh.</summary>
public sealed class MeshBone
{
    /// <summary>Set when meshes were made or freed since memory was last trimmed.</summary>
    public static bool s_somethingRelease;

    public Mesh? mesh;
    public string[]? bones;
    public Material?[]? materials;

    /// <summary>The mesh, if it was combined here; a single part's mesh belongs to its asset.</summary>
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
