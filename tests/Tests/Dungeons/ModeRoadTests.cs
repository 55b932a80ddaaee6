using Larkfield.LocalWorld;
using Larkfield.LocalWorld.Battle;
using Larkfield.Tests.Battle;

namespace Larkfield.Tests.Dungeons;

/// <summary>Plays each type of stage that ends with a result: selects it on its screen, loses, selects it again and
/// wins. Each time, the player must return to the same tab. To test a new type, add a row to `Modes`.</summary>
public sealed class ModeRoadTests : PlayTest
{
    readonly FieldTime time = new();

    protected override WorldOptions Change(WorldOptions options) => options with { Time = time };
    protected override void OnWorldStep() => time.Advance();

    const string Raid = "UI_Raid/UI Root (Raid)/";

    const string Trial = "UI_Challenge2/UI Root (Challenge)/";

    /// <summary>For each dungeon, raid and challenge: its screen and tab, the buttons that start it, and its
    /// stage.</summary>
    public static readonly TheoryData<string, string, string[], int> Modes = new()
    {
        { "UI_Raid", "DUNGEON_NORMAL", [Raid + "DungeonNormal/Ask/Idle/Match"], 1101 },
        { "UI_Raid", "DUNGEON_HARD", [Raid + "DungeonHard/Ask/Idle/Direct"], 1102 },
        { "UI_Raid", "DUNGEON_ANCIENT", [Raid + "DungeonAncient/Ask/Idle/Direct"], 1105 },
        { "UI_Raid", "RAID_NORMAL", [Raid + "RaidNormal/Ask/Idle/Match"], 1103 },
        { "UI_Raid", "RAID_HARD", [Raid + "RaidHard/Ask/Idle/Direct"], 1104 },
        { "UI_Challenge2", "WEEK_DUNGEON", [Trial + "Week/Ask/Open/Enter"], 1201 },
        { "UI_Challenge2", "EXPDUNGEON", [Trial + "Training/Ask/Open/Enter"], 1202 },
        { "UI_Challenge2", "GOLDDUNGEON", [Trial + "Gold/Ask/Open/Enter"], 1203 },
        { "UI_Challenge2", "ITEMDUNGEON", [Trial + "Supply/Ask/Open/Enter"], 1204 },
        { "UI_Challenge2", "SINGLE", [Trial + "Kings/Ask/Open/Enter"], 1205 },
    };

    [Theory]
    [MemberData(nameof(Modes))]
    public void A_mode_is_lost_and_won_from_its_screen_to_the_way_home(string screen, string tab, string[] buttons, int stage)
    {
        Enter("veteran");
        VLTabManager.setTabMenu("MODE_LIST", tab);
        MainSceneItem.LoadScenes(screen, true, null, true);
        foreach (var wins in (bool[])[false, true])
        {
            foreach (var button in buttons)
                Press(button);
            PlayUntil(() => Place == stage && IsInField, "stage");
            PlayUntil(() => Foes.Any(), "monsters");
            var before = Gold;
            if (wins)
                PlayUntil(() => Sweep() && HasResult, "victory", seconds: 120);
            else
            {
                ServerHero.Lose(ServerHero.Hp, Foes.First());
                PlayUntil(() => HasResult, "defeat");
            }
            Play(1);
            Assert.Equal(wins ? "WIN" : "LOSE", MainDataManager.getAreaNpcDataManager()!.CURRENT_STAGE!.CLEAR_INFO);
            Assert.Equal(wins, Gold > before);
            // After a quick defeat, the back key is still for the scene in which the boss of a raid enters.
            if (wins || MainSceneItem.First_Device_Back.Count > 0)
                Press("ModeResultPopup/Buttons/Home/Button");
            else
                PressBack();
            PlayUntil(() => Place != stage && IsInField && Shown(screen) != null, "way home");
            PlayUntil(() => Shown(buttons[0]) != null, "same tab");
        }
    }

    [Fact]
    public void Who_goes_for_a_goal_of_the_stage_goes_on_to_all_others()
    {
        Enter("veteran");
        VLTabManager.setTabMenu("MODE_LIST", "WEEK_DUNGEON");
        MainSceneItem.LoadScenes("UI_Challenge2", true, null, true);
        Press(Trial + "Week/Ask/Open/Enter");
        PlayUntil(() => Place == 1201 && IsInField && Foes.Any(), "monsters");
        PlayUntil(() => KBattleScript.s_instance!.GetStepCount() == 1 && World.FindComponents<XUIStageGoal>().Any(), "goal");
        Click(World.FindComponents<XUIStageGoal>()[0].Object.Path);
        PlayUntil(() => HasResult, "victory", seconds: 120);
    }

    static int Place => MainDataManager.getAreaNpcDataManager()!.CURRENT_STAGE!.STAGE_IDX;
    static bool HasResult => Shown("ModeResultPopup") != null;

    IEnumerable<MonsterUnit> Foes
        => ServerHero.Field.Units.OfType<MonsterUnit>().Where(unit => unit.IsAlive && unit.Camp != ServerHero.Camp);

    long Gold
    {
        get
        {
            var gold = 0L;
            Server.Store.Use(tx => gold = tx.GetPlayer(UserSeq).Balance("GLD"));
            return gold;
        }
    }

    // Kills all monsters. If the popup with the dice game is open, plays it. Always returns true, for use in a
    // condition.
    bool Sweep()
    {
        if (Shown("AncientDungeonDicePopup/Window/Next") is { } next && next.ActiveInHierarchy)
            Click("AncientDungeonDicePopup/Window/Next");
        else if (Shown("AncientDungeonDicePopup/Window/Prizes") is { } prizes)
        {
            // The stage's countdown mustn't hurry the player.
            Assert.Null(Shown("UI Root (Battle)/BattleMode/TopCenter/Timer/Plate"));
            foreach (var prize in prizes.GetComponentsBelow<DiceRewardController>())
                prize.DoDice();
        }
        foreach (var foe in Foes.ToList())
            foe.Lose(foe.Hp, ServerHero);
        return true;
    }

    void Press(string path)
    {
        PlayUntil(() => Shown(path) != null, path);
        Click(path);
    }
}
