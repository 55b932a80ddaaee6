using Larkfield.Tests.Units;

namespace Larkfield.Tests.Pvp;

/// <summary>Tests the announcer's sounds for towers on the battlefield. Deaths of heroes must not affect
/// them.</summary>
public sealed class TowerCueTests : FieldObjectTest
{
    const int Tower = 26001;
    const string Voice = "Sound_Voice_FieldOfHonor_AOS_V1_";

    readonly List<string> played = [];

    public override void Dispose()
    {
        SoundGroups.Asked = null;
        base.Dispose();
    }

    [Fact]
    public void The_last_tower_of_a_camp_has_its_own_cue()
    {
        MainDataManager.areaNpcMgr!.CURRENT_STAGE = new() { STAGE_IDX = 1, STAGE_TYPE = "PVP2" };
        SoundGroups.Asked = name =>
        {
            if (name.StartsWith(Voice))
                played.Add(name[Voice.Length..]);
        };
        var (own, foes) = ((int)MyCamp, (int)MyCamp + 1);
        var towers = new[] { own, foes, foes }.Select((camp, i) => Add(4 + i, 2, info =>
            (info.MOB_IDX, info.CampIndex) = (Tower, (uint)camp))).ToList();
        MainDataManager.pvpMgr!.AddKill(new() { KillerCamp = own, VictimCamp = foes });
        played.Clear();
        foreach (var tower in towers)
            SetStat(tower, "HP", 0);
        Assert.Equal(["OurTowerDestroy_Last.Voice_Random", "EnemyTowerDestroy.Voice_Random", "EnemyTowerDestroy_Last.Voice_01"],
            played);
    }
}
