using Larkfield.LocalWorld;
using Larkfield.Tests.Battle;

namespace Larkfield.Tests.Dungeons;

/// A dungeon with lantern dolls as companions, in pictures.
public sealed class ModePlayTests() : PlayTest(draws: true)
{
    const string Page = "UI_Raid/UI Root (Raid)/DungeonNormal/";

    readonly FieldTime time = new();

    protected override WorldOptions Change(WorldOptions options) => options with { Time = time, HasTownsfolk = true, Seed = 1 };
    protected override void OnWorldStep() => time.Advance();

    void Press(string path)
    {
        PlayUntil(() => Shown(path) != null, path);
        Click(path);
    }

    [Fact]
    public void Dolls_come_along_into_a_dungeon()
    {
        Enter("quest:1006");
        MainSceneItem.LoadScenes("UI_Raid", true, null, true);
        Press(Page + "Ask/Idle/Ways");
        Play(1);
        Save("ModeDungeon");
        Press(Page + "Ask/Idle/Match");
        Play(2);
        Save("ModeWaiting");
        PlayUntil(() => Shown("MatchingResultPopup") != null, "match");
        Play(1.5);
        Save("ModeFound");
        PlayUntil(() => MainDataManager.getAreaNpcDataManager()!.CURRENT_STAGE!.STAGE_IDX == 1101, "dungeon");
        for (var i = 0; i < 40 && !IsInField; i++)
        {
            Play(0.05);
            if (i % 8 == 7)
                Save("ModeLoading" + i / 8);
        }
        PlayUntil(() => IsInField, "field");
        Play(2);
        Save("ModeBegin");
        KBattleScript.s_instance!.SetAutoAttack(PlayerAutoMode.AUTO, true);
        for (var i = 0; i < 48 && Shown("ModeResultPopup") == null; i++)
        {
            Play(5);
            Save($"ModeFight{i:00}");
        }
        Play(1);
        Save("ModeResult");
    }
}
