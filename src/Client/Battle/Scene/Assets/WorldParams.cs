namespace Larkfield;

/// <summary>Finds the field's assets by the numeric ids used in messages and data records. Effects are cached across
/// fields and can load in the background.</summary>
public partial class WorldParams
{
    sealed class PrefabCache(SceneObject? prefab)
    {
        public readonly SceneObject? prefab = prefab;

        // The number of the loaded level, from `s_fieldLoadNo`, in which the asset was last used.
        public int fieldLoadNo = s_fieldLoadNo;
    }

    /// <summary>Counts the loaded levels, to find out which assets haven't been used for some time.</summary>
    public static int s_fieldLoadNo;

    static readonly Dictionary<uint, AsyncAssetRequest<MarshalObjectLinker>> asynCache = [];

    readonly Dictionary<uint, PrefabCache> prefabCache = [];
    readonly HashSet<uint> cachesEfeects = [];

    // Drops pending loads on return to the title screen. New content may be downloaded there, in which the same ids
    // mean other assets.
    [ResetAt(Moment.Title)]
    static void ForgetLoads() => asynCache.Clear();

    /// <summary>Returns the asset as a `T`: the template itself for `SceneObject`, otherwise the component on its root
    /// object. Returns null if there is none, or if an effect is still loading and `mustLoad` is false.</summary>
    public T? GetPrefab<T>(uint prefabId, bool isEffect, bool mustLoad) where T : class
    {
        var template = isEffect ? GetPrefabCached(prefabId, mustLoad) : Load(prefabId);
        return template.Alive() ? template as T ?? template.GetComponent<T>() : null;
    }

    static string? KeyOf(uint prefabId)
    {
        var keys = MainDataProvider.instance.OrNull()?.battleProv?.MapPrefab2 ?? [];
        return prefabId == 0 || prefabId > keys.Length ? null : keys[prefabId - 1].GetHexCode();
    }

    static SceneObject? Load(uint prefabId)
        => KeyOf(prefabId) is { } key ? Checked(LoadLinker(key), key)?.obj : null;

    static MarshalObjectLinker? LoadLinker(string key)
        => VLAssetManager.Load<MarshalObjectLinker>(VLAssetManager.RES, key);

    static MarshalObjectLinker? Checked(MarshalObjectLinker? linker, string key)
    {
        if (linker == null)
            Log.Error("key " + key);
        return linker;
    }

    /// <summary>Returns an effect's template, or null while it is still loading. If `self` is true, waits for the
    /// loading instead.</summary>
    public SceneObject? GetPrefabCached(uint prefabId, bool self)
    {
        if (prefabCache.TryGetValue(prefabId, out var cached))
        {
            cached.fieldLoadNo = s_fieldLoadNo;
            return cached.prefab;
        }
        if (KeyOf(prefabId) is not { } key)
            return null;
        MarshalObjectLinker? linker;
        if (self || UnitAsyncLoader.IsSyncLoading)
        {
            linker = LoadLinker(key);
        }
        else
        {
            if (!asynCache.TryGetValue(prefabId, out var request))
                asynCache[prefabId] = request = VLAssetManager.LoadAsync<MarshalObjectLinker>(VLAssetManager.RES, key);
            if (!request.isDone)
                return null;
            linker = request.asset;
        }
        asynCache.Remove(prefabId);
        if (Checked(linker, key) is not { } found)
            return null;
        prefabCache[prefabId] = new(found.obj);
        return found.obj;
    }

    /// <summary>Loads the effects of a new unit in advance, if `preload` is true and no earlier unit had the same
    /// effects.</summary>
    public void SetUnitEffectCache(uint effectCacheId, bool preload)
    {
        if (!cachesEfeects.Add(effectCacheId) || !preload)
            return;
        foreach (var id in BattleProvider.GetEffects(effectCacheId) ?? [])
            GetPrefabCached((uint)id, true);
    }

    /// <summary>Removes effects from the cache that have not been used since the current level began to load.</summary>
    public void FreePrefabs()
    {
        foreach (var (id, cached) in prefabCache)
            if (cached.fieldLoadNo < s_fieldLoadNo)
                prefabCache.Remove(id);
    }

    public void FreeEffectCache() => cachesEfeects.Clear();

    /// <summary>Marks a cached effect as used in this level, so that `FreePrefabs` keeps it.</summary>
    public void LockPrefab(uint prefabId)
    {
        if (prefabCache.TryGetValue(prefabId, out var cached))
            cached.fieldLoadNo = s_fieldLoadNo;
    }
}
