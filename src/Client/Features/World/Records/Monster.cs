using Larkfield;

namespace rk;

public partial class Monster
{
    public bool IS_BOSS => MOB_TYPE is "BOSS" or "FIELDBOSS";

    /// <summary>The name of the monster's tribe. The tables store it as six flags in the stats of the monster or of its
    /// base monster; the first flag that is set counts.</summary>
    public string MONSTER_TYPE_DP
    {
        get
        {
            var stats = MainDataProvider.getHeroStatProvider();
            if ((stats?.getInfo(MOB_IDX) ?? stats?.getInfo(BASE_MOB_IDX))?.StatInfo is not { } flags)
                return L.T("없음")!;
            s_cached ??= [.. type_value.Zip(type_value2, (key, name) => KeyValuePair.Create(StatId(key), name))];
            return L.T(Array.Find(s_cached, tribe => flags.GetValueOrDefault(tribe.Key) == "1").Value ?? "없음")!;
        }
    }

    static int StatId(string key) => MainDataProvider.getGuidProvider()?.getInfoByKey2(key) ?? 0;

    // Clears the cached stat ids that mark a monster's tribe, such as demon or animal, because new content may use
    // other ids.
    [ResetAt(Moment.Title)]
    static void ForgetTribes() => s_cached = null;

    public string CUT_SCENE_DESC
        => $"MOB_CATEGORY_IDX : {MOB_CATEGORY_IDX}\nMOB_CATEGORY_NAME : {MOB_CATEGORY_NAME}\nMOB_IDX : {MOB_IDX}\n"
            + $"MOB_NAME : {MOB_NAME}\nBASE_MOB_IDX : {BASE_MOB_IDX}\nLEVEL : {LEVEL}\nMOB_EXP : {MOB_EXP}\nMOB_TYPE : {MOB_TYPE}\n";
}
