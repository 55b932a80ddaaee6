using System.Collections;
using AnimationSetLoad = Larkfield.AssetAsync2<Larkfield.UnitAnimScriptableObject, Larkfield.Engine.AnimationController>;

namespace Larkfield;

/// <summary>Keeps the animation sets of the current type in memory, by model, and loads them ahead when the stage
/// changes.</summary>
public static class UnitAnimLoader
{
    /// <summary>The types of animation set. "simple" is a town set for units of low detail.</summary>
    public const string BATTLE = "battle", TOWN = "town", SIMPLE = "simple", CUTSCENE = "cutscene";

    static volatile HashSet<int> hero_hash = [];

    // The loaded animation sets by model; those of heroes apart. A null entry says that the model has no such set.
    static readonly Dictionary<int, AnimationController?> anim_dic = [], hero_anim_dic = [];

    // The animations whose load `Load` has queued.
    static readonly HashSet<(int, string)> h = [];
    static string unit_anim_type = "";

    /// <summary>Stores which models are heroes'. Runs on a loader thread, so the set is published only when it is
    /// whole.</summary>
    public static void InitHeroHash(IEnumerable<rk.Hero> heroes) => hero_hash = [.. heroes.Select(hero => hero.HERO_IDX)];

    /// <summary>Forgets the sets of monsters and NPCs.</summary>
    public static void ClearCache()
    {
        anim_dic.Clear();
        h.Clear();
    }

    /// <summary>Switches to the stage's type, and queues loads for all heroes and the stage's monsters.</summary>
    public static void LoadHeroes(rk.Stage stage, bool is_same)
    {
        var type = stage.STAGE_TYPE == "GUILD_TOWN" || stage.FIELD_TYPE == "LOBBY" ? TOWN : BATTLE;
        if (type != unit_anim_type)
        {
            unit_anim_type = type;
            hero_anim_dic.Clear();
            ClearCache();   // also on the same map: these are sets of the other type
            foreach (var hero in hero_hash)
                UnitAsyncLoader.AddJob2(_load(hero, type));
        }
        if (!is_same)
            ClearCache();
        foreach (var monster in MainDataProvider.getStageMonsterProvider()?.getBaseMobIdxesByStageIdx(stage.STAGE_IDX) ?? [])
            if (MainDataProvider.instance!.battleProv?.GetJobConfig(monster) is not { } job)
                Log.Error("CONFIG IS NULL : " + monster);
            else if (!anim_dic.ContainsKey(job.ModelIndex()))
                UnitAsyncLoader.AddJob2(_load(job.ModelIndex(), type));
    }

    /// <summary>The model that shows a job.</summary>
    public static int ModelIndex(this vq.JobConfigSet job) => job.MODEL_IDX_NAME != 0 ? job.MODEL_IDX_NAME : job.JOB_IDX;

    /// <summary>Queues the set of a monster or NPC once, and only behind the loading screen.</summary>
    public static void Load(int modelIdx, string type)
    {
        if (!hero_hash.Contains(modelIdx) && LoadingController.isLoadingStatus() && h.Add((modelIdx, type)))
            UnitAsyncLoader.AddJob2(_load(modelIdx, type));
    }

    static IEnumerator _load(int modelIdx, string type)
    {
        if (!UnitMaker.GetModelConfig(modelIdx).MayHaveSet(type))
            yield break;
        var set = Request(modelIdx, type);
        while (!set.isDone)
            yield return null;
        if (type == unit_anim_type)   // the stage may have changed meanwhile
            CacheOf(modelIdx)[modelIdx] = set.asset;
    }

    internal static AnimationSetLoad Request(int modelIdx, string type)
        => AnimationSetLoad.LoadAsset(VLAssetManager.UNIT, UnitAnimScriptableObject.GetAssetName(modelIdx, type));

    static Dictionary<int, AnimationController?> CacheOf(int modelIdx)
        => hero_hash.Contains(modelIdx) ? hero_anim_dic : anim_dic;

    /// <summary>The cached set; null if there is none or the type is not the current one.</summary>
    public static AnimationController? LoadAnim(int modelIdx, string type)
        => type == unit_anim_type ? CacheOf(modelIdx).GetValueOrDefault(modelIdx) : null;

    public static void Add(int modelIdx, string type, AnimationController? set)
    {
        if (type == unit_anim_type && !hero_hash.Contains(modelIdx))
            anim_dic[modelIdx] = set;
    }

    // Drops all sets: a new start may download other content.
    [ResetAt(Moment.Title)]
    static void Forget()
    {
        ClearCache();
        hero_anim_dic.Clear();
        unit_anim_type = "";
    }
}
