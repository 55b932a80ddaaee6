namespace Larkfield;

/// <summary>The entrance to the ancient king's dungeon, which is open to guilds that own a castle.</summary>
public class GuildClashRoyalController : Component
{
    public Label? timeLabel;
    public string labelFormat = "{0} ~ {1}", timeFormat = "HH:mm:ss";
    public GridMapper? SiegeGuildGrid_East, SiegeGuildGrid_West;
    public SceneObject? OnButton, OffButton;
    [State] public DateTime start, end;

    static GuildDataManager Guilds => MainDataManager.getGuildDataManager()!;

    protected override void OnEnabled()
    {
        setEnterTime();
        Guilds.loadSiegeCastleList(() =>
        {
            setButton();
            drawList();
        });
    }

    public void setEnterTime()
    {
        if (!timeLabel.Alive() || MainDataProvider.getTimeConditionProvider()?.getInfo("CLASH_ROYAL") is not { } row)
            return;
        TimerUtil.GetPeriod(row.TIME_CONDITION, out start, out end);
        if (start != default && end != default)
            timeLabel.text = string.Format(labelFormat, start.ToString(timeFormat), end.ToString(timeFormat));
    }

    // Whether the dungeon is open now, by the server's clock.
    bool IsTime => start != default && end != default && TimerUtil.getServerDateTime() is var now && start <= now && now <= end;

    public bool Check() => Guilds.GetOwnCastle() != null && IsTime;

    public void setButton()
    {
        var isOpen = Check();
        OnButton.OrNull()?.SetActive(isOpen);
        OffButton.OrNull()?.SetActive(!isOpen);
    }

    public void drawList()
    {
        if (SiegeGuildGrid_East.Alive())
            SiegeGuildGrid_East.setData(Guilds.GetCastleOwnGuildListEast() ?? [], false);
        if (SiegeGuildGrid_West.Alive())
            SiegeGuildGrid_West.setData(Guilds.GetCastleOwnGuildListWest() ?? [], false);
    }

    public void EnterClashRoyal()
    {
        if (Guilds.GetOwnCastle() is not { } castle)
            Refuse(RkErrors.ERR_CODE_GUILD_NO_CASTLE);
        else if (!IsTime)
            Refuse(RkErrors.ERR_CODE_GUILD_CLASH_ROYAL_NOT_TIME);
        else if (MainDataProvider.getStageProvider()?.GetInfoById(castle.CASTLE?.REGION == 2 ? "KINGS_DUNGEON_2" : "KINGS_DUNGEON")
            is { } stage)
            GuildFields.Enter(stage);
    }

    static void Refuse(int error) => PopupManager.showAlertPopup(L.T("입장 불가"), L.T(RkErrors.ErrString[error]));
}
