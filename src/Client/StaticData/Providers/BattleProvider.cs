using System.Runtime.InteropServices;

namespace Larkfield;

/// <summary>The static data for battles. Network messages refer to most of it by row numbers.</summary>
public class BattleProvider : DataProvider
{
    const float DefaultTransition = 0.07f;

    /// <summary>A float parameter of the animators: `key` is the hash of its name, `damp` the duration of a change in
    /// seconds.</summary>
    public readonly record struct FL(int key, float damp);

    // The animator states and parameters, by the numbers that stand for them in messages. Each value is the hash of a
    // name.
    vq.AnimKeyInfos animKeyInfos = new();
    public readonly Dictionary<int, FL> floats = [];
    public readonly Dictionary<int, int> bools = [], triggers = [];
    public readonly Dictionary<uint, int> animStates = [];
    public readonly Dictionary<string, uint> animStatesString = [];
    public readonly Dictionary<int, float> animStatesTransition = [];

    /// <summary>The asset keys of all objects that a field can load, such as effects. Messages name an object by its
    /// position in this list, starting at 1.</summary>
    public hex128[] MapPrefab2 = [];
    string?[] pivots2 = [];

    int[] statNo2StatIdx = [];
    public readonly Dictionary<int, ushort> statIdxToStatNo = [];
    public readonly SortedDictionary<string, ushort> statNameToStatNo = new(StringComparer.Ordinal);
    public ushort STAT_NO_F_MOVE_SPEED { get; private set; }
    public ushort STAT_NO_B_MON { get; private set; }
    public ushort STAT_NO_HP { get; private set; }

    readonly CacheBattle<string, vq.FieldConfigToClientCompact> fieldConfigs2 = new("B_FC", "K");
    readonly CacheBattle2PK<string, string, vq.SpotPos> spots = new("B_FS", "K", "S");
    readonly CacheBattle<int, vq.JobConfigSet> jobConfigSets = new("B_JOB", "K");
    readonly CacheBattle<int, vq.UnitSkillCInfo> skills = new("B_SKILL", "K");
    readonly Dictionary<int, vq.EffectTemplate> s_effectTempaltes = [];

    public override string RESOURCE_NAME => "B_JOB";

    public static BattleProvider? Current => MainDataProvider.instance.OrNull()?.battleProv;

    public override void ThreadInit()
    {
        animKeyInfos = BattleCodec.Read<vq.AnimKeyInfos>(QueryBlob("SELECT * FROM B_A")
            ?? throw new InvalidDataException("B_A has no row."));
        MapPrefab2 = Array.ConvertAll(FastQueryStrings("SELECT * FROM B_GOS"), text =>
        {
            var key = new hex128();
            key.Set(text);
            return key;
        });
        pivots2 = FastQueryStrings("SELECT * FROM B_PVS");
        statNo2StatIdx = FastQueryInts("SELECT * FROM B_ST");
        for (var no = 0; no < statNo2StatIdx.Length; no++)
            statIdxToStatNo[statNo2StatIdx[no]] = (ushort)no;
    }

    public override void InitSerial()
    {
        HashAnimatorNames();
        var names = FastQueryOther<rk.GUID>($"SELECT * FROM GUID WHERE GUIDX IN ({string.Join(",", statNo2StatIdx)})")
            .IndexBy(row => row.GUIDX);
        for (var no = 0; no < statNo2StatIdx.Length; no++)
            if (names.GetValueOrDefault(statNo2StatIdx[no])?.GUKEY is { } name)
                statNameToStatNo[name] = (ushort)no;
            else
                Log.Error($"EEEE {statNo2StatIdx[no]}");
        STAT_NO_F_MOVE_SPEED = statNameToStatNo["F_MOVE_SPEED"];
        STAT_NO_B_MON = statNameToStatNo["B_MON"];
        STAT_NO_HP = statNameToStatNo["HP"];
    }

    void HashAnimatorNames()
    {
        foreach (var state in animKeyInfos.States ?? [])
        {
            var hash = Hash(state.Name);
            animStates[state.Id] = hash;
            animStatesString[state.Name ?? ""] = state.Id;
            animStatesTransition[hash] = state.Transition;
        }
        foreach (var key in animKeyInfos.Floats ?? [])
            floats[key.Id] = new(Hash(key.KeyName), key.DampTime);
        foreach (var key in animKeyInfos.Bools ?? [])
            bools[key.Id] = Hash(key.KeyName);
        foreach (var key in animKeyInfos.Triggers ?? [])
            triggers[key.Id] = Hash(key.KeyName);
    }

    static int Hash(string? name) => Animator.StringToHash(name ?? "");

    public float GetAnimStateTransition(int animStateHash)
        => animStatesTransition.GetValueOrDefault(animStateHash, DefaultTransition);

    public vq.FieldConfigToClientCompact? GetFieldConfig(string fieldName) => fieldConfigs2.Get(fieldName);
    public vq.SpotPos? GetSpot(string fieldName, string spotName) => spots.Get(fieldName, spotName);
    public vq.JobConfigSet? GetJobConfig(int jobIdx) => jobConfigSets.Get(jobIdx);
    public static vq.UnitSkillCInfo? GetSkillInfo(int skillIdx) => Current?.skills.Get(skillIdx);

    public vq.EffectTemplate? GetEffectTempalte(int idx)
    {
        if (!s_effectTempaltes.TryGetValue(idx, out var template)
            && FastQueryOtherOne<vq.EffectTemplate>("SELECT * FROM B_ET WHERE K = ?", idx) is { } read)
            s_effectTempaltes[idx] = template = read;
        return template;
    }

    /// <summary>Returns the ids of the assets that an effect needs, or null if they can't be read.</summary>
    public static int[]? GetEffects(uint id)
    {
        try
        {
            return QueryBlob("SELECT V FROM B_E WHERE K = ?", id) is { } blob && blob.Length % sizeof(int) == 0
                ? MemoryMarshal.Cast<byte, int>(blob).ToArray() : null;
        }
        catch (SQLiteException e)
        {
            Log.Exception(e);
            return null;
        }
    }

    /// <summary>Returns the recorded server messages that are replayed to preview a skill.</summary>
    public static byte[]? GetHeroSkillData(int heroIdx, int skillIdx)
        => QueryBlob("SELECT D FROM B_SK WHERE K = ? AND S = ?", heroIdx, skillIdx);

    /// <summary>Reads the connections between stages from the database. The caller should cache them.</summary>
    public static MapPathConfig GetMapPathConfig()
        => QueryScalarString("SELECT K FROM B_MP") is { } json ? VLJson.ToObject<MapPathConfig>(json) : new();

    public static string GetStatName(int statIdx) => MainDataProvider.getGuidProvider()?.getInfo(statIdx) ?? $"Unknown {statIdx}";
    public static int GetStatIdxByName(string name) => MainDataProvider.getGuidProvider()?.getInfoByKey2(name) ?? 0;
    public static bool IsStatNo(int no) => (uint)no < Current?.statNo2StatIdx.Length;
    public static int GetStatIDxFromStatNo(int no)
        => Current?.statNo2StatIdx is { } stats && (uint)no < stats.Length ? stats[no] : 0;

    /// <summary>Returns the name of a pivot by its number: "" for 0, null for an unknown number.</summary>
    public static string? GetPivotString(uint id)
        => id == 0 ? "" : Current?.pivots2 is { } pivots && id <= pivots.Length ? pivots[id - 1] : null;

    /// <summary>Decodes records on demand, and caches them only while they are in use elsewhere. Main thread
    /// only.</summary>
    public abstract class WeakRecords<K, T> where K : notnull where T : class
    {
        readonly Dictionary<K, WeakReference<T>> ww = [];

        protected T? Find(K key, string query, params object[] args)
        {
            var isKnown = ww.TryGetValue(key, out var reference);
            if (isKnown && reference!.TryGetTarget(out var held))
                return held;
            if (QueryBlob(query, args) is not { } blob)
                return null;
            var record = BattleCodec.Read<T>(blob);
            if (isKnown)
                reference!.SetTarget(record);
            else
                ww[key] = new(record);
            return record;
        }
    }

    public sealed class CacheBattle<K, T>(string TABLE, string PK) : WeakRecords<K, T> where K : notnull where T : class
    {
        readonly string query = $"SELECT V FROM {TABLE} WHERE {PK} = ?";

        public T? Get(K key) => Find(key, query, key);
    }

    public sealed class CacheBattle2PK<K1, K2, T>(string TABLE, string PK, string PK2) : WeakRecords<PairKey<K1, K2>, T>
        where K1 : notnull where K2 : notnull where T : class
    {
        readonly string query = $"SELECT V FROM {TABLE} WHERE {PK} = ? AND {PK2} = ?";

        public T? Get(K1 key1, K2 key2) => Find(PairKey.N(key1, key2), query, key1, key2);
    }
}
