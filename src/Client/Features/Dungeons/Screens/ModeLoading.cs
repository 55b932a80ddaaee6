namespace Larkfield;

/// <summary>Keeps the loading screen of a match open until the server reports that all players are ready, but at most
/// for the stage's `HOLD_ON_MAX` seconds.</summary>
public abstract class MatchLoadingController : Component
{
    /// <summary>The name of the timer that ends the wait for players who don't arrive.</summary>
    protected abstract string TimeOut { get; }

    protected override void OnEnabled()
    {
        LoadingController.SetCloseByServer(true);
        LoadingController.AddLoadingDoneEvent(OnLoadDone);
        if (GetComponentAbove<DataMapper>().OrNull()?.getData<rk.Stage>() is { } stage)
            VLUtil.Invoke2(this, _exceptionHandling, stage.HOLD_ON_MAX, TimeOut);
    }

    protected override void OnDisabled()
    {
        LoadingController.SetCloseByServer(false);
        Object.Parent.OrNull()?.SetActive(false);
        VLUtil.CancelInvoke2(this, TimeOut);
    }

    public abstract void OnLoadDone();

    /// <summary>Called when the loading screen has been open for too long. Takes the player back to the lobby if the
    /// level still isn't loaded.</summary>
    public void _exceptionHandling()
    {
        if (!this.Alive() || !Object.ActiveInHierarchy)
            return;
        if (LoadingController.isLoadingStatus())
        {
            LoadingController.SetCloseByServer(false);
            MainDataManager.userInfoMgr?.EnterLobby(null);
        }
        else
        {
            LoadingController.SetLoadingOnlyUI(false, true);
        }
    }
}

public class RaidLoadingController : MatchLoadingController
{
    protected override string TimeOut => "raidloading";
    public override void OnLoadDone() => MainDataManager.getRaidDataManager()?.sendLoadingDoneMsg();
}

/// <summary>The loading screen of dungeons, which closes as soon as the level is loaded.</summary>
public class DungeonLoadingController : Component
{
    protected override void OnEnabled()
    {
        var stage = MainDataManager.areaNpcMgr?.CURRENT_STAGE;
        var isFollowUp = stage != null && stage.BASE_STAGE_IDX != 0 && stage.BASE_STAGE_IDX != stage.STAGE_IDX;
        if (!isFollowUp)
            LoadingController.AddLoadingDoneEvent(OnLoadDone);
    }

    public void OnLoadDone()
    {
        MainDataManager.getDungeonDataManager()?.sendLoadingDoneMsg();
        if (this.Alive())
            Object.Parent.OrNull()?.SetActive(false);
    }
}

/// <summary>Shows on a party member's portrait that the member has finished loading the field.</summary>
public class ModeReadyController : Component
{
    const string Event = "onReadyToFight";

    public SceneObject? ReadyLayer;

    /// <summary>The type of game mode: "DUNGEON", "RAID" or "PVP". On a loading screen, it is set
    /// automatically.</summary>
    public string ModeType = "";

    Action? ev;
    DataManager? heard;

    protected override void OnEnabled()
    {
        ReadyLayer.OrNull()?.SetActive(false);
        ModeType = GetComponentAbove<DungeonLoadingController>().Alive() ? "DUNGEON"
            : GetComponentAbove<RaidLoadingController>().Alive() ? "RAID"
            : GetComponentAbove<PVPFieldLoadingController>().Alive() ? "PVP" : ModeType;
        heard = ModeType switch
        {
            "DUNGEON" => MainDataManager.getDungeonDataManager(),
            "RAID" => MainDataManager.getRaidDataManager(),
            "PVP" => MainDataManager.getPvpDataManager(),
            _ => null,
        };
        heard?.setVoidDelegate(Event, ev ??= checkReady);
    }

    protected override void OnDisabled()
    {
        if (ev != null)
            heard?.removeVoidDelegate(Event, ev);
        heard = null;
    }

    public void checkReady()
    {
        if (!this.Alive() || this.Bound<rk.PartyUserInfo>()?.USER_INFO is not { } user)
            return;
        var isReady = heard switch
        {
            DungeonDataManager dungeons => dungeons.readyUser(user.USER_SEQ),
            RaidDataManager raids => raids.readyUser(user.USER_SEQ),
            PvpDataManager pvps => pvps.readyUser(user.USER_SEQ),
            _ => false,
        };
        if (isReady)
            ReadyLayer.OrNull()?.SetActive(true);
    }
}
