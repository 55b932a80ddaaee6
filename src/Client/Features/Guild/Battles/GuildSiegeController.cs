using System.Globalization;

namespace Larkfield;

/// <summary>The page for castle sieges. Shows a castle, the guild's bid for it, the attackers, and the entry
/// button.</summary>
public class GuildSiegeController : Component
{
    const string NotQualified = "입찰 조건 불충족", BadInput = "입력 오류", MayNotEnter = "입장 조건 불충족";
    const int ResultMargin = 10;

    public DataMapper? dmBidInfo, dmCastleInfo;
    public Label? startAt;
    public GridMapper? SiegeGuildGrid;
    [State] public bool load = true, needInitTime = true;
    [State] public DateTime bidFrom, bidTo, nextBidFrom, nextBidTo, siegeStart, siegeEnd, siegeEnter;
    public TimerController? bidResultTc, nextBidStartTc, bidEndTc;
    [State] public int curCastleIdx;

    /// <summary>`Shut` replaces the entry button `Enter` while the siege can't be entered.</summary>
    public SceneObject? Enter, Shut;

    static GuildDataManager Guilds => MainDataManager.getGuildDataManager()!;
    static DateTime Now => TimerUtil.getServerDateTime();
    bool IsBidding => bidFrom <= Now && Now <= bidTo;
    bool IsSiegeOpen => siegeEnter <= Now && Now <= siegeEnd;
    static bool IsSiegeDecided => !string.IsNullOrEmpty(Guilds.GetMySiegeInfo()?.RESULT);

    // Refreshes the buttons regularly, because the siege may open or end while the page is shown.
    protected override void OnUpdate()
    {
        var isOpen = IsSiegeOpen && !IsSiegeDecided;
        Enter.OrNull()?.SetActive(isOpen);
        Shut.OrNull()?.SetActive(!isOpen);
    }

    protected override void OnEnabled()
    {
        if (!bidEndTc.Alive())
            bidEndTc = GetComponent<TimerController>();
        if (needInitTime || Now > bidTo)
            initTime();
        if (load)
        {
            load = false;
            LoadCastles(SettingSelectedCastle);
        }
        ShowStart();
        startBidResultTimer();
    }

    // Reloads the castles, because the end of a bidding changes their owners, bids and attackers.
    static void LoadCastles(Action then) => MainDataManager.getGuildDataManager()?.loadSiegeCastleList(() =>
    {
        Guilds.loadSiegeBidInfo(null);
        Guilds.loadAttendGuildSiegeList(then);
    });

    protected override void OnDisabled() => stopTimer();

    void initTime()
    {
        needInitTime = false;
        Guilds.GetBidTime(out bidFrom, out bidTo);
        Guilds.GetNextBidTime(bidTo, out nextBidFrom, out nextBidTo);
        Guilds.GetSiegeTime(out siegeStart, out siegeEnd, out siegeEnter);
    }

    void ShowStart()
    {
        if (!startAt.Alive())
            return;
        var next = siegeStart;
        if (Now > siegeEnd || siegeStart <= Now && IsSiegeDecided)
            Guilds.GetNextSiegeTime(out next, out _);
        startAt.text = rk.Texts.Fill("{0:yyyy년 MM월 dd일 HH시 mm분}", next);
    }

    // --- The displayed castle

    /// <summary>Selects the castle whose siege the guild takes part in. If there is none, selects the guild's own
    /// castle, then the one it has bid for, then the first.</summary>
    public void SettingSelectedCastle()
    {
        var bid = Guilds.GetSiegeBidInfo();
        if (bid != null && dmBidInfo.Alive())
            dmBidInfo.setData(bid);
        var castle = Guilds.GetJoinSiegeGuilds()?.FindLast(entry => entry.GUILD_SEQ == Guilds.getUserGuild().GUILD_SEQ)?.CASTLE_IDX
            ?? Guilds.GetOwnCastle()?.CASTLE_IDX
            ?? (bid is { CASTLE_IDX: >= 1 } ? bid.CASTLE_IDX : MainDataProvider.getGuildCastleProvider()?.getFirstInfo()?.CASTLE_IDX ?? 0);
        Guilds.SELECTED_CASTLE_IDX = castle;
        updateSiegeCastle(castle);
    }

    public void updateSiegeCastle(int castle_idx)
    {
        curCastleIdx = castle_idx;
        if (dmCastleInfo.Alive())
        {
            var castle = Guilds.GetSiegeCastleInfo(castle_idx);
            if (castle != null)
                ReloadBid();
            dmCastleInfo.setData(castle ?? new() { CASTLE_IDX = castle_idx });
        }
        if (IsBidding)
            ReloadBid();
        else
            drawAttendGuild();
    }

    void ReloadBid()
    {
        if (dmBidInfo.Alive() && dmBidInfo.data != null)
            dmBidInfo.reloadData();
    }

    public void drawAttendGuild()
    {
        ShowStart();
        ReloadBid();
        if (SiegeGuildGrid.Alive())
            SiegeGuildGrid.setData(Guilds.GetSiegeGuildList(Guilds.SELECTED_CASTLE_IDX)?.FindAll(entry => entry.CAMP != 1) ?? [], false);
        if (dmCastleInfo.Alive())
            dmCastleInfo.reloadData();
    }

    public void OnBidInfoUpdate()
    {
        load = true;
        SettingSelectedCastle();
        if (IsBidding)
        {
            startTimer();
            return;
        }
        Guilds.loadAttendGuildSiegeList(drawAttendGuild);
        startBidResultTimer();
        startNextBidTimer();
    }

    // --- Countdowns for the castle bidding. When one of them ends, the screen may already be closed

    public void startTimer() => _startTimer(bidEndTc, bidTo - Now, () => LoadBesiegers(() =>
    {
        drawAttendGuild();
        startBidResultTimer();
        startNextBidTimer();
    }));

    public void startBidResultTimer() => _startTimer(bidResultTc, Guilds.GetBidResultTime() - Now + TimeSpan.FromSeconds(ResultMargin),
        () => LoadBesiegers(SettingSelectedCastle));

    /// <summary>Starts the countdown to the next bidding.</summary>
    public void startNextBidTimer()
    {
        initTime();
        ShowStart();
        Log.Info($"Next Bid Timer : {Now}, {bidFrom}, {nextBidFrom}");
        _startTimer(nextBidStartTc, bidFrom - Now, () => LoadBesiegers(() =>
        {
            drawAttendGuild();
            startTimer();
        }));
    }

    void LoadBesiegers(Action show)
    {
        if (this.Alive())
            LoadCastles(() =>
            {
                if (this.Alive() && Object.ActiveInHierarchy)
                    show();
            });
    }

    static void _startTimer(TimerController? timer, TimeSpan time, Action callback)
    {
        if (!timer.Alive() || !timer.Object.ActiveInHierarchy || time <= TimeSpan.Zero)
            return;
        // Otherwise, the timer would also run the callback of an earlier start.
        timer.ClearOnTimeEnd(all: false);
        timer.startTimer((float)time.TotalSeconds);
        timer.AddOnTimerEnd(callback, isInstant: true);
    }

    public void stopTimer()
    {
        if (bidEndTc.Alive())
            bidEndTc.stopTimer();
    }

    // --- Bidding and entering

    public void SiegeBidding(InputField ui)
    {
        var guild = Guilds.getUserGuild();
        if (guild is null or { GUILD_SEQ: 0 })
            return;
        var least = SettingProvider.GlobalSetting.GUILD_SIEGE_MIN_AMOUNT;
        var isNumber = int.TryParse(ui.value, NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out var amount);
        if (Guilds.getUserGuildMember() is null or { STAFF_LEVEL: < 1 })
            Refuse(NotQualified, "길드장과 부길드장이 입찰할 수 있습니다.");
        else if (Guilds.GetSiegeBidInfo() is { IS_BIDDED: true })
            Refuse(NotQualified, "입찰은 1회만 가능합니다.");
        else if (Guilds.GetSiegeCastleInfo(curCastleIdx)?.GUILD_SEQ == guild.GUILD_SEQ)
            Refuse(NotQualified, "수성 길드는 입찰할 수 없습니다");
        else if (!IsBidding)
            Refuse("입찰 종료", "입찰이 종료되었습니다.");
        else if (string.IsNullOrEmpty(ui.value))
            Refuse(BadInput, "입찰 금액을 입력하세요.", Again);
        else if (!isNumber)
            Refuse(BadInput, "입찰 금액은 숫자로 입력하세요.", Again);
        else if (amount < least)
            Refuse(BadInput, rk.Texts.Fill("입찰 금액은 {0} 이상이어야 합니다.", rk.Texts.Number(least)), Again);
        else if (guild.GUILD_GLD < amount)
            Refuse("길드 자금 부족", "길드 자금이 부족합니다.", Again);
        else if (Guilds.IsJoinGuildToday())
            Refuse(NotQualified, "금일 신규 가입한 길드원은 공성전에 입찰할 수 없습니다.");
        else
            PopupManager.showConfirmPopup(L.T("공성전 입찰"), rk.Texts.Fill("{0} 길드 자금을 공성전 입찰에 사용하시겠습니까?", rk.Texts.Number(amount)),
                () =>
                {
                    var tell = PopupManager.AlertInPlace();
                    Guilds.SiegeBidding(amount, curCastleIdx, () =>
                    {
                        if (ui.Alive())
                            ui.Enabled = false;
                        tell(L.T("입찰 완료"), rk.Texts.Fill("{0} 길드 자금이 입찰되었습니다.", rk.Texts.Number(amount)));
                    });
                });

        void Again()
        {
            if (ui.Alive())
                ui.isSelected = true;
        }
    }

    static void Refuse(string title, string text, Action? ok = null) => PopupManager.showAlertPopup(L.T(title), L.T(text), ok);

    public void EnterGuildSiege()
    {
        if (!IsSiegeOpen)
            Refuse("공성전 입장 만료", "공성전에 입장할 수 있는 시간이 아닙니다.");
        else if (Guilds.GetMySiegeInfo() is not { UUID.Length: > 0 } own)
            Refuse(MayNotEnter, "공성전에 신청한 경험이 없거나, 입장 대상 길드가 아닙니다.");
        else if (IsSiegeDecided || Guilds.GetSiegeCastleInfo(own.CASTLE_IDX) is { } castle
            && castle.U_AT >= VLUtil.ToUnixTime(siegeEnter.ToUniversalTime()))
            Refuse(MayNotEnter, "종료된 길드전입니다.");
        else if (MainDataProvider.getStageProvider()?.getListByType("GUILD_SIEGE").FirstOrDefault() is { } stage)
            GuildFields.Enter(stage);
    }
}

/// <summary>Enters a stage in which the guild fights together, such as a siege, and joins the guild's voice chat
/// there.</summary>
static class GuildFields
{
    public static void Enter(rk.Stage stage)
    {
        if (MainDataManager.areaNpcMgr?.CheckAvailFieldForTeleport() == false)
            return;   // It would end a dungeon or match, and only the way out tells what that costs.
        MainDataManager.userInfoMgr!.ClearEnterFieldStageIdx();
        MainDataManager.userInfoMgr.EnterField(stage, null, false, 0);
        MainDataManager.voiceTalkMgr?.JoinOnArrival(stage, VoiceTalkType.Guild);
    }
}

/// <summary>An entry in the list of castles on the guild siege page. A click shows its castle on the page.</summary>
public class GuildCastleSlotController : Component
{
    [State] public GuildSiegeController? siegeCtrl;

    protected override void OnStarted() => siegeCtrl = GetComponentAbove<GuildSiegeController>();

    public void Clicked()
    {
        if (this.Bound<rk.GuildCastle>() is not { } castle)
            return;
        MainDataManager.getGuildDataManager()!.SELECTED_CASTLE_IDX = castle.CASTLE_IDX;
        if (siegeCtrl.Alive())
            siegeCtrl.updateSiegeCastle(castle.CASTLE_IDX);
    }
}
