namespace Larkfield;

/// <summary>The panel for one type of challenge. It shows the selected difficulty and lets the player enter.</summary>
public class ChallengeInfoController2 : Component
{
    public ListController? difficultyList;

    /// <summary>The type of challenge. If empty, it is taken from the tab on this object.</summary>
    public string challengeType = "";

    [State] public int difficulty = 1;
    [State] public DataMapper? dm;
    protected bool isInit;
    Dictionary<int, rk.Challenge>? dic;

    /// <summary>The challenge that the next challenge panel selects when it opens. The panel then resets this to
    /// null.</summary>
    public static rk.Challenge? SELECTED_CHALLENGE { get; set; }

    [ResetAt(Moment.Title)]
    static void ForgetSelection() => SELECTED_CHALLENGE = null;

    protected override void OnCreated() => dm = GetComponent<DataMapper>();
    protected override void OnEnabled() => setData();

    /// <summary>If `challengeType` is empty, sets it to the `TabKey` of the tab on this object. Returns false if it is
    /// still empty.</summary>
    protected bool FindType()
    {
        if (challengeType == "" && GetComponent<VLTabLayer>() is { } tab)
            challengeType = tab.TabKey;
        return challengeType != "";
    }

    protected int DefaultDifficulty
        => MainDataManager.instance.OrNull()?.getDefaultDifficult(challengeType) is > 0 and var stored ? stored : 1;

    public virtual void init()
    {
        isInit = true;
        if (!FindType())
            return;
        if (dic == null)
        {
            dic = [];
            foreach (var row in MainDataProvider.getChallengeProvider()?.getChallengeListByType(challengeType) ?? [])
                dic[row.DIFFICULTY] = row;
        }
        difficulty = SELECTED_CHALLENGE?.DIFFICULTY ?? DefaultDifficulty;
        SELECTED_CHALLENGE = null;
        difficultyList.OrNull()?.drawList();
    }

    /// <summary>Shows the challenge of the selected difficulty; if there is none, the panel stays unchanged.</summary>
    public virtual void setData()
    {
        if (!dm.Alive())
            return;
        if (!isInit)
            init();
        if (dic?.GetValueOrDefault(difficulty) is { } row)
            dm.setData(row);
    }

    public int getDifficulty() => difficulty;

    public void setDifficulty(int d)
    {
        difficulty = d;
        FindType();   // `challengeType` is needed below, but may still be unknown.
        MainDataManager.instance.OrNull()?.setDefaultDifficult(challengeType, d);
        setData();
    }

    // --- Entering the challenge

    /// <summary>Enters the challenge, or offers another entry if the player has used up today's. Only the first ends his
    /// party.</summary>
    public void EnterStage()
    {
        if (dm.OrNull()?.getData<rk.Challenge>() is not { CHALLENGE_SEQ: not 0 } row)
            return;
        if (row.DP_TRY_COUNT > 0 || row.IS_FREE_PASS == "OK")
            AloneGate.Pass(() => MainDataManager.getUserInfoDataManager()?
                .EnterChallenge(row, noCheck: false, () => dm.OrNull()?.reloadData()));
        else if (!MayCharge(row))
            PopupManager.showAlertPopup(L.T("입장불가"), L.T("일일 도전 가능 횟수를 모두 다 소진하였습니다."));
        else if (TimerUtil.CheckResetDelay(row.TRY_CNT_IDX, SettingProvider.GlobalSetting.CHARGE_TRY_CNT_DELAY))
            PopupManager.ToastAlert(L.T(RkErrors.ErrString[RkErrors.ERR_CODE_CHARGE_TRY_CNT_DELAY]), "ToastAlertPopup", 2);
        else
            MainDataManager.getUserInfoDataManager()?.ChargeTryCount(row.CHARGE_TRY_CNT_IDX, row.CHARGE_TYPE, row.CHARGE_EXP, () =>
            {
                MainDataManager.getTryCountDataManager()?.RefreshTryCount(row.CHARGE_TRY_CNT_IDX, row.STAGE_IDX, "CHALLENGE");
            }, null, closeAll: false);
    }

    static bool MayCharge(rk.Challenge row) => row.CHARGE_TRY_CNT_IDX != 0
        && MainDataManager.getTryCountDataManager()?.GetInfo(row.CHARGE_TRY_CNT_IDX) is not { REMAIN_CNT: 0 };
}

/// <summary>Decides whether the player may enter a challenge. Challenges are played alone, so he must leave his party
/// first.</summary>
static class AloneGate
{
    /// <summary>Calls `enter` if the player may start a challenge now. If he is in a party, first asks him to leave
    /// it.</summary>
    public static void Pass(Action enter)
    {
        if (MainDataManager.getAreaNpcDataManager()?.CURRENT_STAGE is { REQ_MATCH: "N" })
            PopupManager.ToastAlert(L.T("현재 지역에서는 입장할 수 없습니다."), "ToastAlertPopup", 2);
        else if (Session.vsession?.userInfo?.IN_PARTY == true)
            PopupManager.showConfirmPopup(L.T("파티 탈퇴"), L.T("입장 시 파티에서 탈퇴됩니다. 입장하시겠습니까?"),
                () => MainDataManager.getPartyDataManager()?.ResetParty(enter));
        else
            enter();
    }
}

/// <summary>A difficulty in the panel's list. Touching it selects it.</summary>
public class DifficultySlotController : Component, ISelectableSlot
{
    public SceneObject? SelectedLayer;
    DataMapper? dm;
    GridMapper? grid;
    ChallengeInfoController2? ctrl;
    int diff;

    protected override void OnCreated()
    {
        dm = GetComponent<DataMapper>();
        ctrl = GetComponentAbove<ChallengeInfoController2>();
        grid = GetComponentAbove<GridMapper>();
    }

    protected override void OnEnabled()
    {
        if (dm.OrNull()?.getData<rk.Challenge>() is { } row)
            diff = row.DIFFICULTY;
        if (!ctrl.Alive())
            return;
        if (diff == ctrl.getDifficulty() && grid.Alive())
            grid.SelectedSlot = this;
        else
            OnSelected(diff == ctrl.getDifficulty());
    }

    public void OnSelected(bool flag) => SelectedLayer.OrNull()?.SetActive(flag);
    public void SetEnd() { }

    public void SetDifficulty()
    {
        ctrl.OrNull()?.setDifficulty(diff);
        // If the list has been redrawn, this slot may no longer exist.
        if (grid.Alive() && this.Alive())
            grid.SelectedSlot = this;
    }
}

/// <summary>A type of challenge in a list. It shows the first challenge that the player can reach or, for the weekday
/// dungeon, the one that is open now.</summary>
[UnusedHere]
public class ChallengeSlotController2 : Component
{
    public string ChallengeType = "";
    DataMapper? dm;

    protected override void OnCreated() => dm = GetComponent<DataMapper>();
    protected override void OnEnabled() => setData();

    public void setData()
    {
        if (!dm.Alive() || ChallengeType == "")
            return;
        if (ChallengeType != "WEEK_DUNGEON")
            Show(MainDataProvider.getChallengeProvider()?.getInfoByChallengeType(ChallengeType));
        else if (MainDataManager.getDungeonDataManager() is { } dungeons)
            dungeons.LoadTimeDungeonList(() => Show(dungeons.getTimeDungeonDic()?.Values.FirstOrDefault(row => row.IsInWindow(0))));
    }

    void Show(rk.Challenge? row)
    {
        if (row != null && dm.Alive())
            dm.setData(row);
    }
}
