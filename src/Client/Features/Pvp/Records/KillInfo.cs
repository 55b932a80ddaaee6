using Larkfield;

namespace rk;

// Display properties of a kill, for its announcement and the scoreboard.
public partial class KillInfo
{
    const int RedCamp = 1, FirstRealm = 1000, RedRealm = 1001;

    public string KILLER_HERO_SPRITE => SpriteOf(KillerHero);
    public string VICTIM_HERO_SPRITE => SpriteOf(VictimHero);
    public string KILLER_TEAM => TeamOf(KillerCamp);
    public string VICTIM_TEAM => TeamOf(VictimCamp);
    public string KILLER_NAME => Marked(KillerCamp, KillerName);
    public string VICTIM_NAME => Marked(VictimCamp, VictimName);
    public string KILLER_REALM => Marked(KillerCamp, checkRealmName(KillerCamp));
    public string VICTIM_REALM => Marked(VictimCamp, checkRealmName(VictimCamp));
    public string? STAGE_TYPE => MainDataManager.getAreaNpcDataManager()?.CURRENT_STAGE?.STAGE_TYPE;

    static string SpriteOf(int hero) => MainDataProvider.getHeroProvider()?.getInfo(hero)?.HERO_IMG_SPRITE ?? "";

    // Returns the colour of a camp: "RED" or "BLUE".
    string TeamOf(int camp)
        => (STAGE_TYPE == "RVR" ? camp is FirstRealm or RedRealm : camp == RedCamp) ? "RED" : "BLUE";

    string Marked(int camp, string? name) => isEnemy(camp) ? getKillInfoColor(camp, name) : name ?? "";

    public bool isEnemy(int campId) => campId != KBattleScript.campId();

    /// <summary>Returns the name with the colour tag of its camp, or in red if the camp has no colour.</summary>
    public string getKillInfoColor(int campId, string? name) => KBattleScript.ColorTagOf(campId) + name + "[-]";

    public string checkRealmName(int campId)
    {
        switch (STAGE_TYPE)
        {
            case "RVR" or "PVP2":
                return PvpProvider.GetCampName(campId);
            case "GUILD_WAR" or "GUILD_SIEGE" or "CLASH_ROYAL":
                if (campId == KillerCamp)
                    return KillerGuild ?? "";
                if (campId == VictimCamp)
                    return VictimGuild ?? "";
                Log.Error("Uknown Camp");
                return "";
            default:
                return "";
        }
    }
}
