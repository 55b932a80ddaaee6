using System.Globalization;
using Larkfield.LocalWorld;
using Larkfield.LocalWorld.Battle;
using Larkfield.Tests.Battle;

namespace Larkfield.Tests.Guilds;

/// <summary>Plays every kind of guild battle, won and lost, from its screen until the player is back. Dolls fight on
/// both sides.</summary>
public sealed class GuildFightTests() : PlayTest(draws: true)
{
    const string Siege = "GUILD_SIEGE", War = "GUILD_WAR", Realm = "GUILD_RVR", King = "CLASH_ROYAL";

    // Matches that would last longer than this are shortened for the test, in milliseconds.
    const int Shortened = 40_000;

    const string Timer = "BattleMode/TopCenter/Timer/Plate/Time", KingsReturn = "BattleMode/TopCenter/BossTimer/Plate/Time";

    const string WayOut = "TopCenter/Realm/Place/Hud/Leave";

    const int WarEntries = 23401;

    readonly FieldTime time = new();

    static string? Place => MainDataManager.getAreaNpcDataManager()?.CURRENT_STAGE?.STAGE_TYPE;

    protected override WorldOptions Change(WorldOptions options) => options with { Time = time, HasTownsfolk = true };

    protected override void OnWorldStep() => time.Advance();

    // For each kind of battle: the starting state, the screen and its tab group, the button that enters the battle, and
    // the popup with the result.
    static readonly Dictionary<string, (string State, string Screen, string Group, string Button, string Result)> fights = new()
    {
        [Siege] = ("siege-day", "UI_GuildSiege", "", "UI Root (GuildSiege)/Page/Bid/Closed/Enter", "PvpResultPopup"),
        [War] = ("bid-day", "UI_PVP2", "BATTLE_LIST", "UI Root (PVP2)/Guild/Ask/Idle/Match", "PvpResultPopup"),
        [Realm] = ("bid-day", "UI_PVP2", "BATTLE_LIST", "UI Root (PVP2)/Realm/Ask/Enter", "GuildRvrResultPopup2"),
        [King] = ("lord", "UI_NPC_Function", "NPC_FUNCTION", "UI Root (Function)/King/Way/Enter", ""),
    };

    [Theory]
    [InlineData(Siege, true, "GUILD_TOWN")]
    [InlineData(Siege, false, "GUILD_TOWN")]
    [InlineData(War, true, "NORMAL")]
    [InlineData(War, false, "NORMAL")]
    [InlineData(Realm, true, "NORMAL")]
    [InlineData(Realm, false, "NORMAL")]
    [InlineData(King, true, "GUILD_TOWN")]
    [InlineData(King, false, "GUILD_TOWN")]
    public void A_fight_is_entered_decided_and_left(string kind, bool wins, string home)
    {
        var result = fights[kind].Result;
        GoTo(kind);
        if (kind != War)   // All battles except guild wars begin with a popup that names the goal.
        {
            PlayUntil(() => Shown("StageAimPopup") != null, "word on what to do", seconds: 3);
            // The player's guild attacks in this siege, so the popup must tell it to destroy the gates.
            if (kind == Siege)
                Assert.StartsWith("성문 둘을 부수고", Read("StageAimPopup/Band/Text"));
            PlayUntil(() => Shown(Timer) != null, "countdown", seconds: 1);
        }
        if (kind == King)
        {
            VisitKing(wins);
            PlayUntil(() => Place == home && IsInField, "way home");
            return;
        }
        var gold = Gold;
        PlayUntil(() => Foes.Any(), "start", seconds: 100);
        if (kind == War)
        {
            PlayUntil(() => Shown("GuildWarStartPopup") != null, "banner");
            Play(0.5);
            Assert.Equal("종달길드", Read("GuildWarStartPopup/Band/Middle/Red/Name"));
            Assert.NotEqual("종달길드", Read("GuildWarStartPopup/Band/Middle/Blue/Name"));
            PopupManager.ToastAlert("알림", 1f);
            Play(0.2);
            Assert.True(EdgeOf("ToastAlertPopup/Body/Text/Ground", isUpper: false) >= EdgeOf("GuildWarStartPopup/Band", isUpper: true),
                "The toast lies over the banner.");
            Play(4);
            MainSceneItem.LoadScenes("UI_Hero_Equip", true, null, true);
            Play(1);
            PressBack();
            Play(3);
            Assert.Null(Shown("GuildWarStartPopup"));   // The match doesn't begin again after a screen.
            Assert.Equal(4, Server.Store.Use(tx => tx.GetPlayer(UserSeq).Entries(WarEntries).Left));
        }
        if (kind == Siege)
        {
            Play(5);
            Save("GUILD_SIEGE-gates");
            var gates = KBattleScript.s_instance!.data.vobjects.Values.OfType<ZUnitObject>()
                .Where(unit => unit.MOB_INFO.MOB_TYPE == "WALL");
            Assert.Equal([-18, 18, 54], gates.Select(gate => MathF.Round(gate.displayPosition.Z, 1)).Order());
            Assert.NotNull(Shown("Siege/Shown/Lamp/Life"));
        }
        ServerHero.Field.Stage.Own.TIME = Math.Min(Shortened, ServerHero.Field.Stage.Own.TIME);
        if (kind == War)
            ServerHero.Field.Stage.Own.SCORE = wins ? 30 : 150;   // The victory comes before the time is up.
        if (kind == Realm)
            ReadUntilTheEnd(wins);
        PlayUntil(() => Weaken(wins) && Shown(result) != null, "result", seconds: 120);
        Play(1);
        Save($"{kind}-{(wins ? "won" : "lost")}");
        if (kind == War)
            Assert.Equal(wins, Shown("PvpResultPopup/Result/How/Text/Score/Text") != null);
        Assert.True(Gold > gold);
        if (kind == Realm && wins)
            FightGuest();
        else if (kind == War)
        {
            PlayUntil(() => Shown("FieldResultRewardPopup") != null, "points");
            Play(2);
            var points = wins ? 1020 : 985;
            Assert.Equal(($"{points}", points), (Read("FieldResultRewardPopup/Window/Points/After"),
                Look(guild => guild.Tx.League(War).Find(guild.Seq)!.Score)));
            Save($"{kind}-points-{points}");
            Leave("FieldResultRewardPopup");
        }
        else if (kind == Siege)
            Assert.Contains(Shown("PvpResultPopup/Result/Prizes/List")!.GetComponentsBelow<Label>(),
                label => label.text == (wins ? "6,000" : "2,000"));
        PlayUntil(() => Place == home && IsInField, "way home", seconds: 90);
        Assert.Equal(wins, kind switch
        {
            Siege => Look(guild => Castle.Of(guild) != null),
            War => Look(guild => guild.Get(UserSeq).War is { Wins: 1, Losses: 0 }),
            _ => Look(guild => guild.RealmBattles is [1, 0, 0]),
        });
    }

    void GoTo(string kind)
    {
        var (state, screen, group, button, _) = fights[kind];
        Enter(state);
        WaitForDolls();
        if (kind == Realm)
            Change(guild => guild.RealmBattleAt = guild.Tx.LastWindow(Realm)!.Value.Start);
        if (group != "")
            VLTabManager.setTabMenu(group, kind);
        MainSceneItem.LoadScenes(screen, true, null, true);
        PlayUntil(() => Shown(button) != null, button);
        Play(1);
        Click(button);
        PlayUntil(() => Place == kind && IsInField, "field", seconds: 90);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Who_reads_on_until_the_battlefield_closes_still_learns_the_result(bool wins)
    {
        const string result = "GuildRVRResultPopup", alert = "NormalAlertPopup/Body/Window/Ok";
        GoTo(Realm);
        PlayUntil(() => Foes.Any(), "start", seconds: 100);
        ServerHero.Field.Stage.Own.TIME = Math.Min(Shortened, ServerHero.Field.Stage.Own.TIME);
        OpenGuild();
        PlayUntil(() => Weaken(wins) && ServerHero.Field.Rules.IsDecided, "end of the battle", seconds: 120);
        if (wins)
        {
            PlayUntil(() => Shown(alert) != null, "removal from the battlefield", seconds: 150);
            Play(1);
            Click(alert);
        }
        else
        {
            Play(130);   // The winners' boss is no concern of his, so no news of him may disturb his reading.
            Assert.Equal((Realm, null), (Place, PopupManager.LastPopup()));
            MainSceneItem.UnloadUI();
        }
        PlayUntil(() => Shown(result) != null, "result");
        Play(1);
        Save($"{Realm}-late-{wins}");
        Click(result + "/Window/Go");
        PlayUntil(() => Place == "NORMAL" && IsInField && Shown(result) == null, "way home", seconds: 90);
    }

    void OpenGuild()
    {
        MainSceneItem.LoadScenes("UI_GUILD", true, null, true);
        PlayUntil(() => Shown("UI Root (Guild)/Own/Home") != null, "guild's screen");
    }

    // Reads the guild's screen while the battle ends. The result must wait until the player closes the screen.
    void ReadUntilTheEnd(bool wins)
    {
        OpenGuild();
        SceneObject? news = null;
        PlayUntil(() => Weaken(wins) && (news = FindNews()).Alive(), "news of a kill");
        Play(0.1);
        Assert.False(news!.Find("Body")!.ActiveInHierarchy);   // It would cover the screen's buttons.
        Save($"{Realm}-read-{wins}");
        PlayUntil(() => Weaken(wins) && ServerHero.Field.Rules.IsDecided, "end of the battle", seconds: 120);
        Play(4);
        Assert.Null(Shown("GuildRvrResultPopup2"));
        MainSceneItem.UnloadUI();

        static SceneObject? FindNews()
            => PopupManager.listToast.Find(toast => toast.Alive() && toast.Name == "KillBroadcastToast");
    }

    // Waits until all dolls are active. The server activates only one of them in each of its steps.
    void WaitForDolls()
    {
        Server.Battles.KeepsTimetable = true;
        PlayUntil(() =>
        {
            Server.Townsfolk.Step();
            return Server.Townsfolk.Awake.Count == Doll.Count;
        }, "dolls");
    }

    // Restarts the server and the client, and signs in to the same account.
    void StartAgain(string open)
    {
        Outside.Restart();
        StartProgram();
        InstallContent();
        QuickStart.Begin(null, open);
        Until(() => !QuickStart.IsRunning, "game", seconds: 180);
        Server.Battles.IsSteppedByHand = true;
        Server.Battles.Inspect(() => 0);
        PlayUntil(() => IsInField, "field");
    }

    [Fact]
    public void A_castle_is_bid_for_stormed_and_still_held_after_a_restart()
    {
        const string page = "UI Root (GuildSiege)/Page/", own = "종달길드";
        Enter("bid-day");
        MainSceneItem.LoadScenes("UI_GuildSiege", true, null, true);
        PlayUntil(() => Shown(page + "Bid/Open/Ask/Offer") != null, "bidding");
        Play(1);
        Click(page + "Bid/Open/Ask/Amount");
        TypeHangul("20000");
        Click(page + "Bid/Open/Ask/Offer");
        PlayUntil(() => Shown("NormalConfirmPopup/Body/Window/Ok") != null, "question");
        Play(0.5);
        Click("NormalConfirmPopup/Body/Window/Ok");
        PlayUntil(() => Look(guild => guild.Gold) == 180_000, "bid");

        Server.Store.Use(tx => tx.MoveClock(TimeSpan.FromMinutes(25)));   // Skip ahead to the time of the siege.
        StartAgain("UI_GuildSiege");
        WaitForDolls();
        PlayUntil(() => Shown(page + "Bid/Closed/Enter") != null, "way in");
        Play(1);
        Click(page + "Bid/Closed/Enter");
        PlayUntil(() => Place == Siege && IsInField, "castle", seconds: 90);
        PlayUntil(() => Foes.Any(), "siege", seconds: 100);
        PlayUntil(() => HoldDefenders() && Shown("PvpResultPopup") != null, "victory", seconds: 215);

        StartAgain("UI_GuildSiege");
        PlayUntil(() => Shown(page + "Castle/Held/Lords") != null, "castle's page");
        PlayUntil(() => Read(page + "Castle/Held/Lords") == own, "own name");
        // The page closes the way in only in the frame after it has shown the castle.
        PlayUntil(() => Shown(page + "Bid/Closed/Shut") != null, "closed way in", seconds: 1);
        Assert.True(DateTime.Parse(Read(page + "Round/Start"), new CultureInfo("ko-KR")) > TimerUtil.getServerDateTime());
    }

    // Keeps defeating the other guild's heroes, so that the dolls on the player's side can break the gates by
    // themselves.
    bool HoldDefenders()
    {
        foreach (var hero in ServerHero.Field.Heroes.Where(ServerHero.CanAttack).ToList())
            hero.Lose(hero.Hp, ServerHero);
        return true;
    }

    // Defeats all heroes and gates of the other guild or, if `isOther` is false, of the player's own. Always returns
    // true, so that it can be called in a condition of `PlayUntil`.
    bool Weaken(bool isOther)
    {
        var field = ServerHero.Field;
        foreach (var unit in field.Units.Where(unit => unit.IsAlive && unit is HeroUnit or MonsterUnit { Kind.IsWall: true }).ToList())
            if (unit.Camp != ServerHero.Camp == isOther && !unit.IsSafe)
                unit.Lose(unit.Hp, field.Heroes.FirstOrDefault(hero => hero.Camp != unit.Camp));
        return true;
    }

    IEnumerable<Larkfield.LocalWorld.Battle.Unit> Foes => ServerHero.Field.Units.Where(ServerHero.CanAttack);

    // Returns to the battlefield after a victory, and defeats the bonus boss that appears there.
    void FightGuest()
    {
        PlayUntil(() => Shown("GuildRVRResultPopup") != null, "second result");
        Play(1);
        Save(Realm + "-rewards");
        var life = ServerHero.Hp;
        Play(20);   // Neither the rivals nor the guest may disturb a winner who is still reading.
        Assert.True(ServerHero.Hp >= life);
        Assert.DoesNotContain(ServerHero.Field.Units, unit => unit is MonsterUnit { Spawn.IsFieldBoss: true });
        Click("GuildRVRResultPopup/Window/Go");
        MonsterUnit? guest = null;
        PlayUntil(() => (guest = ServerHero.Field.Units.OfType<MonsterUnit>()
            .FirstOrDefault(unit => unit.Spawn?.IsFieldBoss == true)) != null, "guest");
        Assert.Equal(Realm, Place);
        Play(10);
        Save(Realm + "-guest");
        Assert.Equal(guest!.HpMax, guest.Hp);   // His companions don't fight the guest without him.
        OpenGuild();
        MainSceneItem.UnloadUI();
        PlayUntil(() => Shown(WayOut) != null, "way out");   // It is still there after a look at another screen.
        Play(1);
        Assert.Null(Shown("GuildRvrResultPopup2"));   // but the result doesn't come again
        Click(WayOut);
        Play(0.5);
        Save(Realm + "-leave");
        Assert.Contains("다시 들어올 수 없습니다", Read("ExitStagePopup/Body/Note"));
        Click("ExitStagePopup/Body/Window/Cancel");
        guest.Lose(guest.Hp, ServerHero);
        PlayUntil(() => Shown("FieldBossStatisticsPopup") != null, "ranking");
        Assert.StartsWith("내 순위: 1위", Read("FieldBossStatisticsPopup/Window/Rank"));
        // He is sent home before he has confirmed it, but can still read it there.
        PlayUntil(() => Shown("NormalAlertPopup") != null, "removal from the battlefield", seconds: 60);
        Play(1);
        Click("NormalAlertPopup/Body/Window/Ok");
        PlayUntil(() => Shown("FieldBossStatisticsPopup") != null, "unread ranking");
        Play(1);
        Save(Realm + "-unread");
        Click("FieldBossStatisticsPopup/Window/Ok");
    }

    void Leave(string popup)
    {
        PlayUntil(() => Shown(popup) != null, popup);
        Play(2);
        PopupManager.close(true);
        MainDataManager.userInfoMgr!.EnterLobby(null);
    }

    // Visits the king's dungeon. Killing the king gives a reward, and everyone must leave at closing time.
    void VisitKing(bool wins)
    {
        var king = ServerHero.Field.Units.OfType<MonsterUnit>().Single(unit => unit.Kind.IsBoss);
        var gold = Gold;
        if (wins)
            PlayUntil(() => ServerHero.Field.Heroes.Count == 5, "company from the guild");
        // The countdown must show the time until the dungeon closes.
        Assert.Matches("^1[5-9]:", Shown(Timer)!.GetComponent<Label>()!.text);
        if (wins)
            king.Lose(king.Hp, ServerHero);
        else
            ServerHero.Lose(ServerHero.Hp, king);   // Whoever lies there at closing time must get home, too.
        Play(1);
        if (wins)
            Assert.StartsWith("왕이 돌아오기까지 5:0", Read(KingsReturn));
        Save($"{King}-{(wins ? "won" : "lost")}");
        Server.Battles.UpdateWorld();
        Assert.Equal(wins, Gold > gold);
        Server.Store.Use(tx => tx.MoveClock(TimeSpan.FromMinutes(20)));
        Play(1);
        Server.Battles.UpdateWorld();
    }

    long Gold => Server.Store.Use(tx => tx.GetPlayer(UserSeq).Balance("GLD"));
    T Look<T>(Func<Guild, T> look) => Server.Store.Use(tx => look(tx.GetPlayer(UserSeq).Guild()!));
    void Change(Action<Guild> change) => Server.Store.Use(tx => change(tx.GetPlayer(UserSeq).Guild()!));
}
