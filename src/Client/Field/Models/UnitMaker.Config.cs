namespace Larkfield;

// Reads model settings from "unitcfg.db" and the table of sound sets. A record stays cached while something references
// it.
public sealed partial class UnitMaker
{
    public const string ConfigFile = "unitcfg.db";

    public sealed class X
    {
        public string? D;
    }

    public sealed class X2
    {
        public bool HIDE_TAIL;
    }

    static readonly UnitModelConfig s_emptyModelConfig = new();

    // The configurations read so far, by model. Null means that the database has no row.
    static readonly Dictionary<int, WeakReference<UnitModelConfig>?> modelConfigs2 = [];
    static readonly Dictionary<long, WeakReference<UnitSkinConfig2>?> skinConfigs2 = [];
    static readonly Dictionary<int, WeakReference<PetConfig>?> petConfigs2 = [];

    /// <summary>The ids of the sound sets, by model index and `SoundSetType`. Null until `InitConfig`.</summary>
    public static Dictionary<int, Dictionary<int, string>>? soundConfigs;

    /// <summary>Returns the first row of a query, or null. Opens a new connection for each call.</summary>
    public static T? getSQLiteQuery<T>(string sql, object[] args) where T : class
    {
        using var connection = new SQLiteConnection(VLAssetBundleManager.GetAssetBundleStreamingPath(ConfigFile));
        return connection.VLFastQueryOne<T>(sql, args);
    }

    /// <summary>Returns the configuration of a model. All models without a row share one default.</summary>
    public static UnitModelConfig GetModelConfig(int modelIdx)
        => Cached(modelConfigs2, modelIdx, static idx => getSQLiteQuery<X>("SELECT D FROM U WHERE IDX=? ", [idx]) is { } row
            ? VLJson.ToObject<UnitModelConfig>(row.D ?? "{}") : null) ?? s_emptyModelConfig;

    public static UnitSkinConfig2? GetSkinConfig(int modelIndex, int itemIndex)
        => Cached(skinConfigs2, (long)modelIndex << 32 | (uint)itemIndex, static key
            => getSQLiteQuery<UnitSkinConfig2>("SELECT * FROM S WHERE IDX=? AND J_IDX=?", [(int)key, (int)(key >> 32)]));

    public static bool IsHideTail(int modelIdx, int itemIndex)
        => getSQLiteQuery<X2>("SELECT HIDE_TAIL FROM PC WHERE IDX=? AND PART_IDX=? ", [modelIdx, itemIndex])
            is { HIDE_TAIL: true };

    /// <summary>Returns the configuration of a pet, or null if the model isn't a pet.</summary>
    public static PetConfig? GetPetConfig(int modelIndex)
        => Cached(petConfigs2, modelIndex, static idx => getSQLiteQuery<PetConfig>("SELECT * FROM P WHERE IDX=? ", [idx]));

    static T? Cached<K, T>(Dictionary<K, WeakReference<T>?> cache, K key, Func<K, T?> read)
        where K : notnull where T : class
    {
        if (cache.TryGetValue(key, out var weak))
        {
            if (weak == null)
                return null;
            if (weak.TryGetTarget(out var held))
                return held;
        }
        var record = read(key);
        cache[key] = record == null ? null : new(record);
        return record;
    }

    public static void InitConfig()
    {
        if (soundConfigs == null && VLAssetBundleManager.GetAsset<TextAsset>(VLAssetManager.SOUNDSET, "0") is { } table)
            soundConfigs = VLJson.ToObject<Dictionary<int, Dictionary<int, string>>>(table.Text);
    }

    // Clears the cached data about unit models and their sounds when the player returns to the title, because the game
    // may download new content there.
    [ResetAt(Moment.Title)]
    static void Forget()
    {
        modelConfigs2.Clear();
        skinConfigs2.Clear();
        petConfigs2.Clear();
        cachedUnitMaker.Clear();
        UnitPartBuilder.cachedMeshBone.Clear();
        soundConfigs = null;
    }
}
