using System.Numerics;
using Larkfield.LocalWorld;
using Larkfield.LocalWorld.Battle;
using Larkfield.Tests.Battle;

namespace Larkfield.Tests.Pvp;

/// <summary>Base class for tests that play whole matches against other players, from the arena's screen to the return
/// home. Lantern dolls are the companions and opponents.</summary>
public abstract class DuelTest(bool draws = false) : PlayTest(draws)
{
    readonly FieldTime time = new();

    protected static MatchDataManager Matches => MainDataManager.getMatchDataManager()!;
    protected static PvpDataManager Pvp => MainDataManager.getPvpDataManager()!;
    protected static string? StageType => MainDataManager.getAreaNpcDataManager()?.CURRENT_STAGE?.STAGE_TYPE;

    protected override WorldOptions Change(WorldOptions options) => options with { Time = time, HasTownsfolk = true };
    protected override void OnWorldStep() => time.Advance();

    protected List<HeroUnit> Rivals => [.. ServerHero.Field.Heroes.Where(hero => hero.Camp != ServerHero.Camp)];

    protected static void Open(string screen)
    {
        MainSceneItem.LoadScenes(screen, true, null, true);
        UntilShown(screen);
        Step(10);
    }

    /// <summary>Lets the hero fight automatically for a number of seconds.</summary>
    protected void Fight(double seconds)
    {
        for (; seconds > 0; seconds--)
        {
            if (ServerHero is { IsAlive: true, Target: null } hero
                && hero.Field.Units.Where(hero.CanAttack).MinBy(hero.GapTo) is { } foe)
            {
                hero.Obey(new vq.CMsgSetAutoMode { Auto = 2 });
                hero.Obey(new vq.CMsgSetTrackTarget { TargetId = foe.Id, MobIdx = [1] });
            }
            Play(1);
        }
    }

    /// <summary>Starts the search for a match on a page of the PvP screen, such as "Arena", and returns when the fight
    /// has begun.</summary>
    protected void FindOpponents(string page, string stageType)
    {
        Click($"UI_PVP2/UI Root (PVP2)/{page}/Ask/Idle/Match");
        PlayUntil(() => StageType == stageType, "match", seconds: 90);
        List<string?> announced = [];
        PlayUntil(() =>
        {
            if (Shown("Match/Match/Sides/Foes/Members") is { } foes)
                announced = foes.GetComponentsBelow<Label>().ConvertAll(string? (name) => name.text);
            return IsInField;
        }, "field");
        // The loading screen is reused for all matches, so it must show the current opponents.
        Assert.Equal(Matches.getOppMembers()!.ConvertAll(foe => foe.USER_INFO!.USER_NAME), announced);
    }
}

public sealed class DuelPlayTests() : DuelTest(draws: true)
{
    const string Home = "FieldResultRewardPopup/Window/Home", Refusal = "NormalAlertPopup/Body/Window/Ok";

    // The ways to end a match, with their expected results.
    static readonly (string Name, Action<DuelPlayTests> Happens, string Result, string Ending, int Points)[] ends =
    [
        ("win", test => test.Decide(isWon: true), "WIN", "", 20),
        ("loss", test => test.Decide(isWon: false), "LOSE", "", -15),
        ("leaver", test => test.Rivals.ForEach(rival => rival.Field.Leave(rival)), "WIN", "PVP_LEAVE", 20),
    ];

    // Ends the match with a victory or a defeat, by killing what the mode requires.
    void Decide(bool isWon)
    {
        var (own, rival) = (ServerHero, Rivals[0]);
        var (winner, loser) = isWon ? (own, rival) : (rival, own);
        var spawns = own.Field.Spawns.All;
        if (StageType == "PVP2")
        {
            foreach (var spawn in spawns.Where(spawn => spawn.Row.CAMP == loser.Camp && spawn.Row.WAVE == 0)
                .OrderBy(spawn => spawn.Kind.IsBoss))
                spawn.Unit!.Lose(long.MaxValue, winner);
            return;
        }
        for (var kills = 0; kills < 3; kills++)
        {
            PlayUntil(() => loser.IsAlive, "revival");
            loser.Lose(long.MaxValue, winner);
            Play(0.2);
            Assert.Equal(isWon ? (kills + 1, 0) : (0, kills + 1), (Pvp.MY_KILL, Pvp.MY_DEATH));
        }
    }

    [Theory]
    [InlineData("Arena", "ARENA", "PVP")]
    [InlineData("Field", "FIELD", "PVP2")]
    public void Each_mode_is_won_lost_and_left_and_leads_home_to_its_tab(string page, string type, string stageType)
    {
        Enter("veteran");
        VLTabManager.setTabMenu("BATTLE_LIST", type);
        Open("UI_PVP2");
        var score = 1000;
        foreach (var (name, happens, result, ending, points) in ends)
        {
            FindOpponents(page, stageType);
            Assert.Equal((0, 0), (Pvp.MY_KILL, Pvp.MY_DEATH));
            PlayUntil(() => Rivals.Exists(rival => rival.IsAlive && ServerHero.CanAttack(rival)), $"{name}: start");
            var isScoreRefused = name == "loss";
            if (isScoreRefused)
                Switches.Next(new() { Method = "pvp.get_result_score", ErrorCode = RkErrors.ERR_CODE_PVP_POINT_CALCULATE_FAIL });
            happens(this);
            PlayUntil(() => Shown("PvpResultPopup") != null, $"{name}: result");
            var stage = MainDataManager.getAreaNpcDataManager()!.CURRENT_STAGE!;
            Assert.Equal((result, ending), (stage.CLEAR_INFO, ending == "" ? "" : stage.CLEAR_TYPE));
            Play(0.6);
            Save($"{page}-{name}");

            if (isScoreRefused)
            {
                PlayUntil(() => Shown(Refusal) != null, $"{name}: refusal");
                Click(Refusal);
            }
            PlayUntil(() => Shown(Home) != null, $"{name}: rewards");
            Play(1);
            score += points;
            if (isScoreRefused)
                // The test made the server refuse to send the score, so only the score may be missing from the popup.
                Assert.Null(Shown("FieldResultRewardPopup/Window/Points"));
            else
                Assert.Equal($"{score}", Read("FieldResultRewardPopup/Window/Points/After"));
            Save($"{page}-{name}-points");
            Click(Home);
            PlayUntil(() => StageType == "NORMAL" && IsInField && Shown($"UI_PVP2/UI Root (PVP2)/{page}") != null, $"{name}: home");
            Play(1);
        }
    }
}

public sealed class LeavingTests() : DuelTest
{
    [Fact]
    public void Who_gives_up_has_lost_and_may_fight_again()
    {
        Enter("veteran");
        Open("UI_PVP2");
        FindOpponents("Arena", "PVP");
        Click("UI_Default_Battle/UI Root (Battle)/BattleMode/TopRight/Exit");
        Step(20);
        Click("ExitStagePopup/Body/Window/Ok");
        PlayUntil(() => StageType == "NORMAL" && IsInField, "way home");
        AssertTold("별마루 결투장");
        Assert.Equal((985, 1), Server.Store.Use(tx => tx.League("ARENA").Find(UserSeq) is { } line ? (line.Score, line.Losses) : default));
        Open("UI_PVP2");
        FindOpponents("Arena", "PVP");

        // Who leaves after the last blow, but before the result, must not read the defeat of the match before.
        PlayUntil(() => Rivals.Exists(ServerHero.CanAttack), "start");
        PopupManager.CloseToast();
        var rival = Rivals[0];
        for (var kills = 0; kills < 3; kills++)
        {
            PlayUntil(() => rival.IsAlive, "revival");
            rival.Lose(long.MaxValue, ServerHero);
        }
        Play(0.1);
        MainUIManager.instance!.ExitStageNoConfirm();
        PlayUntil(() => StageType == "NORMAL" && IsInField, "way home");
        Play(3);
        Assert.Null(Shown("ToastAlertPopup"));
        Assert.Equal(1005, Server.Store.Use(tx => tx.League("ARENA").Find(UserSeq)!.Score));
    }

    [Fact]
    public void Who_leaves_a_guild_war_reads_what_it_has_cost()
    {
        Enter("lord");
        VLTabManager.setTabMenu("BATTLE_LIST", "GUILD_WAR");
        Open("UI_PVP2");
        FindOpponents("Guild", "GUILD_WAR");
        MainUIManager.instance!.ExitStageNoConfirm();
        PlayUntil(() => StageType == "NORMAL" && IsInField, "way home");
        AssertTold("길드대전");
    }

    void AssertTold(string match)
    {
        PlayUntil(() => Shown("ToastAlertPopup") != null, "result", seconds: 5);
        Assert.Equal(match + ": 끝나기 전에 나가서 패배로 기록되었습니다.\n점수 1,000 → 985", Read("ToastAlertPopup"));
    }

    [Fact]
    public void Who_starts_the_program_again_keeps_the_kills_and_deaths_of_the_match()
    {
        Enter("veteran");
        VLTabManager.setTabMenu("BATTLE_LIST", "FIELD");
        Open("UI_PVP2");
        FindOpponents("Field", "PVP2");
        PlayUntil(() => Rivals.Exists(ServerHero.CanAttack), "start");
        Rivals.Find(ServerHero.CanAttack)!.Lose(long.MaxValue, ServerHero);
        ServerHero.Lose(long.MaxValue, Rivals[0]);
        Play(0.5);
        Hold(Key.D4, 0.1);   // A potion does nothing for the fallen, but that is no error to be told.
        Play(0.5);
        Assert.Null(Shown("ToastAlertPopup"));
        Assert.Equal((1, 1), (Pvp.MY_KILL, Pvp.MY_DEATH));

        for (var crashes = 0; crashes < 2; crashes++)   // once with a fallen hero, once with a living one
        {
            Switches.Received.CutAfter(1);   // A killed program doesn't sign out, which would lose the match, as below.
            StartProgram();
            SignInAgain();
            Play(1);
            Assert.Equal(("PVP2", "내 처치 1 · 쓰러짐 1"), (StageType, Read("Own/Shown/Text")));
            PlayUntil(() => ServerHero.IsAlive, "revival");
        }

        StartProgram();
        SignInAgain();
        Assert.Equal("NORMAL", StageType);
    }

    [Fact]
    public void Who_is_still_loading_when_the_match_ends_sees_its_result()
    {
        Enter("veteran");
        Open("UI_PVP2");
        FindOpponents("Arena", "PVP");
        PlayUntil(() => Rivals.Exists(ServerHero.CanAttack), "start");
        var rival = Rivals[0];
        for (var kills = 0; kills < 2; kills++)
        {
            PlayUntil(() => rival.IsAlive, "revival");
            rival.Lose(long.MaxValue, ServerHero);
        }
        PlayUntil(() => rival.IsAlive, "revival");
        Switches.Received.CutAfter(1);
        StartProgram();
        Server.Battles.IsSteppedByHand = false;
        QuickStart.Begin(null, null);
        Until(() => Server.Battles.Inspect(() => Server.Battles.HeroOf(UserSeq)) is { IsLoading: true }, "connection", seconds: 180);
        StopTime();
        rival.Lose(long.MaxValue, ServerHero);
        for (var steps = 0; steps < 60; steps++)
            Server.Battles.Step();
        Assert.True(LoadingController.isLoadingStatus());
        PlayUntil(() => Shown("PvpResultPopup") != null, "result");
    }
}

public sealed class FieldGearTests() : DuelTest(draws: true)
{
    const string Choice = "PvpFieldSelectEquipPopup/Body/";

    static float Sword => Shown(Choice + "Weapon/Bar")!.GetComponent<Slider>()!.value;

    // Kills rivals until the player's camp has gained `count` levels.
    void GainLevels(int count)
    {
        const int level = 100, hero = 20;
        for (var exp = 0; exp < count * level; exp += hero)
        {
            PlayUntil(() => Rivals.Exists(rival => rival.IsAlive), "rival");
            Rivals.Find(rival => rival.IsAlive)!.Lose(long.MaxValue, ServerHero);
        }
    }

    [Fact]
    public void Each_level_of_the_camp_betters_one_piece_of_equipment_for_this_match()
    {
        Enter("veteran");
        VLTabManager.setTabMenu("BATTLE_LIST", "FIELD");
        Open("UI_PVP2");
        FindOpponents("Field", "PVP2");
        PlayUntil(() => Rivals.Exists(ServerHero.CanAttack), "start");
        var attack = ServerHero.Sheet.Stats[Battle.Arena.Built.Names.Number(BattleNames.Stat, "P_ATT")];
        GainLevels(2);
        PlayUntil(() => Shown(Choice + "Weapon") != null, "choice");
        Play(0.5);
        Save("Field-gear-1");
        Click(Choice + "Weapon");
        PlayUntil(() => Sword == 0.25f, "second choice with the first one's level");
        Click("MiniMap/Picture");
        PlayUntil(() => Shown("WorldMapInfo2") != null, "map");
        Press(Key.Escape);
        PlayUntil(() => Shown("WorldMapInfo2") == null, "the map's end");
        Click("MiniMap/Picture");
        PlayUntil(() => Shown("WorldMapInfo2") != null, "map");
        Click(Choice + "Weapon");
        PlayUntil(() => Shown(Choice + "Weapon") == null, "end of the choices");
        Assert.NotNull(Shown("WorldMapInfo2"));
        GainLevels(1);
        PlayUntil(() => Shown(Choice + "Weapon") != null, "choice over the map");
        Play(0.5);
        Press(Key.Escape);
        PlayUntil(() => Shown("WorldMapInfo2") == null, "the map's end");
        Click(Choice + "Weapon");
        PlayUntil(() => Shown(Choice + "Weapon") == null, "end of the choices");
        Play(1);
        Assert.Equal((3, 0), (Pvp.PVP_USER_EQUIP!.WEAPON, Pvp.PVP_USER_EQUIP.BODY));
        Assert.Equal(attack + 135, ServerHero.Sheet.Stats[Battle.Arena.Built.Names.Number(BattleNames.Stat, "P_ATT")]);

        GainLevels(2);
        PlayUntil(() => Shown(Choice + "Weapon") != null, "choice");
        Play(0.5);
        Click(Choice + "Weapon");
        Play(0.5);
        PlayUntil(() => Sword == 1, "full");
        Click(Choice + "Weapon");
        Play(0.5);
        Save("Field-gear-2-full");
        Assert.True(EdgeOf("ToastAlertPopup/Body/Text/Ground", isUpper: true) < EdgeOf("TopCenter/Match/Own/Shown", isUpper: false),
            "The toast lies over the score.");
        var position = ServerHero.Position;
        Hold(Key.W, 0.5);   // The hero can still move while the choice of equipment is open.
        Assert.True(Flat.Distance(position, ServerHero.Position) > 1);
        Click(Choice + "Boots/Bar");   // The choice of equipment must have stayed open while the hero moved.
        PlayUntil(() => Pvp.PVP_USER_EQUIP is { WEAPON: 4, LEG: 1 }, "boots");

        ServerHero.Lose(ServerHero.Hp, Rivals[0]);
        PlayUntil(() => Shown("RebirthDelayPopup") != null, "time until the revival");
        var news = PopupManager.ToastPopup("AchieveDoneStaticToast", 2)!;
        PlayUntil(() => Shown("RebirthDelayPopup") == null, "revival");
        Play(1);
        Assert.False(news.ActiveSelf);   // Achievements must not be announced before the match has ended.
    }

    [Fact]
    public void Duels_raise_the_heros_level_for_them()
    {
        Enter("veteran");
        Open("UI_PVP2");
        var hp = ServerHero.HpMax;
        Server.Store.Use(tx => tx.GetPlayer(UserSeq).Grant(new("PVP_EXP", 410), new("PVP", 26001), WhenFull.Drop));
        PlayUntil(() => Read("UI_PVP2/UI Root (PVP2)/Arena/Skill/Text") == "결투 레벨 2", "level");
        Play(0.5);
        Save("Duel-level-2");
        Click("UI_PVP2/UI Root (PVP2)/Arena/Skill");
        Step(20);
        Assert.Equal("결투 경험치 10 / 600", Read("DuelLevelPopup/Window/Own/Points/Now"));
        Assert.Equal(hp + 30, ServerHero.HpMax);
        Assert.Equal(30, Server.Call<RC.unit.get_unit_battle_power_info_res>(UserSeq).power_info!.PvpScore);

        PopupManager.close(isAll: true);
        Server.Store.Use(tx => tx.GetPlayer(UserSeq).Grant(new("PVP_EXP", 9000), new("PVP", 26001), WhenFull.Drop));
        PlayUntil(() => MainDataManager.unitMgr!.getMainUnit().IS_MAX_PVP, "highest level");
        Assert.Equal(hp + 150, ServerHero.HpMax);
        Click("UI_PVP2/UI Root (PVP2)/Arena/Skill");
        Step(20);
        Save("Duel-level-highest");
    }
}

public sealed class DuelPictureTests() : DuelTest(draws: true)
{
    [Fact]
    public void A_fight_of_ten()
    {
        Enter("veteran");
        Open("UI_PVP2");
        Click("UI_PVP2/UI Root (PVP2)/FieldTab");
        Step(30);
        Save("Field-1-screen");
        Click("UI_PVP2/UI Root (PVP2)/Field/Ask/Idle/Match");
        PlayUntil(() => Matches.MATCHED_MODE != null, "match");
        Play(1.5);
        Save("Field-2-matched");
        PlayUntil(() => StageType == "PVP2", "field", seconds: 90);
        Play(1);
        Save("Field-3-loading");
        PlayUntil(() => IsInField, "field");
        Play(0.6);
        // Which heroes are shown is decided only once a second.
        List<MeshRenderer> rings = [];
        PlayUntil(() => (rings = World.FindComponents<MeshRenderer>()
            .FindAll(mesh => mesh.Object.Name is "FriendRing" or "RivalRing")).Count >= 5, "rings", seconds: 3);
        Save("Field-4-intro");
        var heroes = KBattleScript.s_instance!.data.vobjects.Values.OfType<ZUnitObject>().Where(unit => unit.playerId != 0).ToList();
        // The rings must lie on the paving around heroes of any height.
        Assert.All(rings, ring => Assert.InRange(ring.WorldBounds.Min.Y
            - heroes.MinBy(hero => Vector3.Distance(hero.displayPosition, ring.Transform.Position))!.displayPosition.Y, 0.05f, 0.1f));
        Play(9);
        Fight(16);
        Save("Field-5-fight");
        PlayUntil(() => KBattleScript.getSelectedUnitObject() is { isDead: false, isBattleMode: true, target.isDead: false }, "fight");
        Play(0.1);
        Assert.InRange(World.FindComponents<XUINamedAsTarget>().Count(name => name.shown!.ActiveInHierarchy), 0, 1);
    }

    [Fact]
    public void The_leagues_rewards_lie_over_the_page()
    {
        const string page = "UI_PVP2/UI Root (PVP2)/Guild/Ask/";
        Enter("league");
        VLTabManager.setTabMenu("BATTLE_LIST", "GUILD_WAR");
        Open("UI_PVP2");
        UntilShown(page + "Closed/Cover/Guard");
        var cover = Shown(page + "Closed/Cover/Guard")!;
        Assert.True(Pointers.IsInReach(cover));
        Click(page + "League/Reward");
        UntilShown("RankingRewardPopup/Window");
        Assert.False(Pointers.IsInReach(cover));
    }

    [Fact]
    public void The_rankings_show_the_player_among_the_dolls()
    {
        const string own = "TotalRankingPopup/Window/Own/Place";
        Enter("league");
        Play(12);
        Open("UI_Ranking");
        Play(1);
        Save("Boards-1-heroes");
        Click("UI_Ranking/UI Root (Ranking)/DuelTab");
        Play(1);
        Save("Boards-2-duels");
        Click("UI_Ranking/UI Root (Ranking)/Leagues/Arena/Ranking");
        PlayUntil(() => Shown("TotalRankingPopup/Window/All/List/View/Grid/RANK_005") != null, "league");
        Play(0.5);
        Save("Boards-3-league");
        var place = Server.Store.Use(tx => tx.League("ARENA") is var league ? league.PlaceOf(league.Find(UserSeq)!) : 0);
        Assert.True(place > 3);
        Assert.Equal($"[내 순위] {place} 위", Read(own));
        Click("TotalRankingPopup/Window/Close");
        Click("UI_Ranking/UI Root (Ranking)/GuildTab");
        Play(1);
        Save("Boards-4-guilds");
    }

    [Fact]
    public void The_way_into_a_guild_war_is_golden_only_in_its_hours()
    {
        Enter("lord");
        VLTabManager.setTabMenu("BATTLE_LIST", "GUILD_WAR");
        Open("UI_PVP2");
        Assert.Equal("ButtonGold", Face());
        var rows = TimerUtil.TimeConditionRow;
        TimerUtil.TimeConditionRow = _ => new() { TIME_CONDITION = "DAILY_24" };
        try
        {
            Play(0.5);
            Assert.Equal("ButtonBlue", Face());
            Save("guild-war-closed");
        }
        finally
        {
            TimerUtil.TimeConditionRow = rows;
        }

        static string Face()
            => Assert.IsType<Sprite>(Shown("UI_PVP2/UI Root (PVP2)/Guild/Ask/Idle/Match")!.GetComponent<Button>()!.target).spriteName;
    }

    [Fact]
    public void The_disputed_wood_is_entered_from_its_screen_for_ones_own_realm()
    {
        Enter("veteran");
        Open("UI_PVP2");
        PopupManager.showPopup("DuelLevelPopup");
        Step(30);
        Save("Duel-level");
        PopupManager.close();
        Click("UI_PVP2/UI Root (PVP2)/Conflict");
        PlayUntil(() => Shown("UI_Conflict") != null, "screen");
        Play(1);
        Save("Conflict-1-screen");
        Click("UI_Conflict/UI Root (Conflict)/Wood/Enter");
        PlayUntil(() => StageType == "RVR" && IsInField, "wood");
        Assert.InRange(ServerHero.Camp, 1001u, 1002u);
        Play(1);
        Save("Conflict-2-wood");
        Assert.Contains("숲", Read($"RVR_Enter_Message_{ServerHero.Camp}/Body/Name"));
        PlayUntil(() => Shown($"RVR_Enter_Message_{ServerHero.Camp}") == null, "end of the message");
        PlayUntil(() => Rivals.Count > 0, "rival", seconds: 300);   // dolls of the hero's own realm come, too
        ServerHero.Place(Rivals[0].Position, Rivals[0].Heading);
        Play(0.2);
        // Move the camera at once. Otherwise, it would glide across the whole wood.
        KBattleScript.s_instance!.camCon!.instantSet = true;
        Fight(4);
        Save("Conflict-3-rival");
    }
}
