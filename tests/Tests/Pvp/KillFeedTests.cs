using Larkfield.Tests.Screens;

namespace Larkfield.Tests.Pvp;

/// <summary>Tests how kills in a match are counted and announced. The player has the id 1 and is in camp 1.</summary>
public sealed class KillFeedTests : GameTest
{
    const string Voice = "Sound_Voice_FieldOfHonor_AOS_V1_", One = "1Kill.Voice_Random", Two = "2Kill.Voice_Random",
        Three = "3Kill.Voice_Random";

    readonly List<string> played = [];
    readonly PvpDataManager pvp = MainDataManager.pvpMgr = new();

    public KillFeedTests()
    {
        KBattleScript.s_instance = new SceneObject("Battle").AddComponent<KBattleScript>();
        KBattleScript.s_instance.campIndex = 1;
        SoundGroups.Asked = played.Add;
    }

    public override void Dispose()
    {
        SoundGroups.Asked = null;
        base.Dispose();
    }

    static void Enter(string stageType)
        => (MainDataManager.areaNpcMgr ??= new()).CURRENT_STAGE = new() { STAGE_IDX = 1, STAGE_TYPE = stageType };

    // Announces a kill. Returns the text that appears, and the name of the announcer's sound.
    (string?, string?) Announce(rk.KillInfo kill)
    {
        played.Clear();
        pvp.AddKill(kill);
        var text = PopupManager.listToast[^1].GetComponent<ToastAlertMsg>().OrNull()?.MsgLabel.OrNull()?.text;
        Step(60, 0.1);
        return (text, played.Find(name => name.StartsWith(Voice))?[Voice.Length..]);
    }

    static rk.KillInfo Kill(bool byOwn, int multi = 1, int chain = 1, bool shutdown = false, long victim = 9) => new()
    {
        KillerCamp = byOwn ? 1 : 2, VictimCamp = byOwn ? 2 : 1, KillerSeq = 5, VictimSeq = victim,
        KillerHero = 101, VictimHero = 102, MultiKill = multi, ChainKill = chain, Shutdown = shutdown,
    };

    [Fact]
    public void Each_kind_of_kill_has_its_words_and_its_cue()
    {
        Enter("PVP2");
        (rk.KillInfo Kill, string Text, string? Cue)[] cases =
        [
            (Kill(true), "적을 처치했습니다.", One),
            (Kill(true), "적을 처치했습니다.", Two),   // The announcer has a special line for the second enemy that is killed.
            (Kill(true, shutdown: true), "제압되었습니다.", null),
            (Kill(true, multi: 2), "더블 킬!", Two),
            (Kill(true, multi: 3, shutdown: true), "트리플 킬!", Three),
            (Kill(true, multi: 4), "쿼드라 킬!", One),
            (Kill(true, multi: 6), "적을 처치했습니다.", One),
            (Kill(true, chain: 2), "적을 처치했습니다.", One),
            (Kill(true, chain: 6), "전장의 지배자!", One),
            (Kill(false), "아군이 당했습니다.", null),
            (Kill(false, victim: 1), "적에게 당했습니다.", null),
            (Kill(false, multi: 5), "적, 펜타 킬!", null),
            (Kill(false, chain: 9), "적은 전설적입니다!", null),
        ];
        foreach (var (kill, text, cue) in cases)
            Assert.Equal((text, cue), Announce(kill));
        Assert.Equal(cases[^1].Kill, Assert.Single(pvp.GetKillHistory()!));

        Enter("PVP");
        Assert.Equal(("적을 처치했습니다.", null), Announce(Kill(true)));
    }

    [Fact]
    public void A_second_kill_cuts_the_first_announcement_short()
    {
        Enter("PVP2");
        pvp.AddKill(Kill(true));
        var first = PopupManager.listToast[^1];
        Step(2, 0.1);
        pvp.AddKill(Kill(false));
        Step(8, 0.1);
        Assert.False(first.Alive());
        Assert.DoesNotContain(PopupManager.listToast, toast => toast.Alive());
        Step(3, 0.1);
        Assert.True(PopupManager.listToast[^1].Alive());
    }

    [Fact]
    public void Kills_in_a_brawl_are_announced_one_after_the_other()
    {
        Enter("PVP2");
        List<string?> told = [];
        for (var tenth = 0; tenth < 60; tenth++, Step(1, 0.1))
        {
            if (Array.IndexOf([0, 2, 4, 5], tenth) is >= 0 and var i)
                pvp.AddKill(Kill(true, chain: 3 + i));
            var shown = PopupManager.listToast.FindAll(toast => toast.Alive());
            Assert.True(shown.Count < 2);
            var text = shown.Count == 0 ? null : shown[0].GetComponent<ToastAlertMsg>().OrNull()?.MsgLabel.OrNull()?.text;
            if (text != null && text != told.LastOrDefault())
                told.Add(text);
        }
        Assert.Equal(["학살 중입니다!", "미쳐 날뛰고 있습니다!", "도저히 막을 수 없습니다!", "전장의 지배자!"], told);
    }

    [Theory]
    [InlineData("PVP2", 1, "RED")]
    [InlineData("PVP2", 2, "BLUE")]
    [InlineData("RVR", 1, "BLUE")]
    [InlineData("RVR", 1000, "RED")]
    [InlineData("RVR", 1001, "RED")]
    [InlineData("RVR", 1002, "BLUE")]
    public void Each_camp_has_its_colour(string stageType, int camp, string team)
    {
        Enter(stageType);
        Assert.Equal(team, new rk.KillInfo { KillerCamp = camp }.KILLER_TEAM);
    }
}
