using System.Collections;
using AnimationSetLoad = Larkfield.AssetAsync2<Larkfield.UnitAnimScriptableObject, Larkfield.Engine.AnimationController>;

namespace Larkfield;

/// <summary>Caches the units' animation sets. Which set a model uses, such as "battle" or "town", depends on the
/// current stage.</summary>
public static class UnitAnimLoader
{
    /// <summary>The types of animation sets. "simple" is a town set for units with little detail, "idle" that of NPCs in a
    /// quest's dialogue.</summary>
    public const string BATTLE = "battle", TOWN = "town", SIMPLE = "simple", CUTSCENE = "cutscene", IDLE = "idle";

    static volatile HashSet<int> hero_hash = [];

    // The loaded animation sets by model, with those of heroes in a separate dictionary. Null means that the model has
    // no such set.
    static readonly Dictionary<int, AnimationController?> anim_dic = [], hero_anim_dic = [];

    // The model and type of each animation set that `Load` has queued.
    static readonly HashSet<(int, string)> h = [];
    static string unit_anim_type = "";

    /// <summary>Stores which models belong to heroes. Runs on a loader thread, so it replaces the set only when the new
    /// one is complete.</summary>
    public static void InitHeroHash(IEnumerable<rk.Hero> heroes) => hero_hash = [.. heroes.Select(hero => hero.HERO_IDX)];

    /// <summary>Clears the animation sets of monsters and NPCs.</summary>
    public static void ClearCache()
    {
        anim_dic.Clear();
        h.Clear();
    }

    /// <summary>Starts loading the animation sets for a stage: those of its monsters and, when the player moves between
    /// town and battle stages, those of all heroes.</summary>
    public static void LoadHeroes(rk.Stage stage, bool is_same)
    {
        var type = stage.STAGE_TYPE == "GUILD_TOWN" || stage.FIELD_TYPE == "LOBBY" ? TOWN : BATTLE;
        if (type != unit_anim_type)
        {
            unit_anim_type = type;
            hero_anim_dic.Clear();
            // The cached animations are those of the other kind of stage: town or battle.
            ClearCache();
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

    /// <summary>Returns the id of the model for a hero class or a kind of monster.</summary>
    public static int ModelIndex(this vq.JobConfigSet job) => job.MODEL_IDX_NAME != 0 ? job.MODEL_IDX_NAME : job.JOB_IDX;

    /// <summary>Queues the animation set of a monster or NPC for loading. Does nothing after the loading screen,
    /// because the set is then loaded together with the unit.</summary>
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
        // The hero may have entered a stage that needs other animations meanwhile. Then don't keep this set.
        if (type == unit_anim_type)
            CacheOf(modelIdx)[modelIdx] = set.asset;
    }

    internal static AnimationSetLoad Request(int modelIdx, string type)
        => AnimationSetLoad.LoadAsset(VLAssetManager.UNIT, UnitAnimScriptableObject.GetAssetName(modelIdx, type));

    static Dictionary<int, AnimationController?> CacheOf(int modelIdx)
        => hero_hash.Contains(modelIdx) ? hero_anim_dic : anim_dic;

    /// <summary>Returns the model's animation set from the cache, or null if it isn't there.</summary>
    public static AnimationController? LoadAnim(int modelIdx, string type)
        => type == unit_anim_type ? CacheOf(modelIdx).GetValueOrDefault(modelIdx) : null;

    public static void Add(int modelIdx, string type, AnimationController? set)
    {
        if (type == unit_anim_type && !hero_hash.Contains(modelIdx))
            anim_dic[modelIdx] = set;
    }

    // Clears all animation sets on the return to the title, because the game may download new content before the next
    // login.
    [ResetAt(Moment.Title)]
    static void Forget()
    {
        ClearCache();
        hero_anim_dic.Clear();
        unit_anim_type = "";
    }
}
