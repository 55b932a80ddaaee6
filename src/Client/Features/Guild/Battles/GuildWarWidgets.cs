namespace Larkfield;

/// <summary>Shows the two sides of a guild war that is about to begin.</summary>
public class GuildWarInfoController : Component
{
    public DataMapper? redTeam, blueTeam;

    protected override void OnEnabled()
    {
        var parties = MainDataManager.getMatchDataManager()?.GetPartyList();
        if (parties == null)
            return;
        Show(redTeam, parties.FindLast(party => party.CAMP == 1));
        Show(blueTeam, parties.FindLast(party => party.CAMP != 1));
    }

    static void Show(DataMapper? mapper, rk.PartyInfo? party)
    {
        if (mapper.Alive() && party != null)
            mapper.setData(party);
    }
}

/// <summary>Blocks the entry to guild wars for players without a guild.</summary>
public class GuildWarRequirementCheckController : Component
{
    public SceneObject? disabeldButton;
    public string default_tab_name = "";

    protected override void OnEnabled() => ReEnable();

    public void ReEnable()
    {
        if (!disabeldButton.Alive())
            return;
        var inGuild = Session.vsession?.userInfo?.IN_GUILD == true;
        disabeldButton.SetActive(!inGuild);
        if (disabeldButton.GetComponentAbove<BoxCollider>() is { } button)
            button.Enabled = inGuild;
    }
}
