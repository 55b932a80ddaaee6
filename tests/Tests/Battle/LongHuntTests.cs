using Larkfield.LocalWorld;
using Larkfield.LocalWorld.Battle;

namespace Larkfield.Tests.Battle;

/// <summary>Lets the real client fight automatically in the meadow for a long time, with various
/// disturbances.</summary>
[Takes(seconds: 90)]
public sealed class LongHuntTests : PlayTest
{
    const int Minutes = 30, MeadowStage = 1002;

    static readonly int[] Prey = [2001, 2003, 2005];

    static KBattleData Battle => KBattleScript.s_instance!.data!;

    long Saved(Func<Larkfield.LocalWorld.Player, long> read) => Server.Store.Use(tx => read(tx.GetPlayer(UserSeq)));

    long Gold => Saved(player => player.Balance("GLD"));

    long Experience => Saved(player => player.MainHero!.Exp
        + Enumerable.Range(1, player.MainHero.Level - 1)
            .Sum(level => (long)Larkfield.LocalWorld.Experience.Needed(player.Tx.Tables, level)));

    [Fact]
    public void Thirty_minutes_with_deaths_and_cut_links_leave_no_stall_no_open_effect_and_every_reward_once()
    {
        SocketManager.NETWORK_THREAD_SLEEP_MILLISEC = 1;
        FramesPerStep = 1;
        Enter("meadow:101:3");
        var (gold, experience) = (Gold, Experience);
        var slain = new Dictionary<uint, MonsterKind>();

        for (var minute = 0; minute < Minutes; minute++)
        {
            var before = slain.Count;
            for (var second = 0; second < 60; second++)
            {
                if (!ServerHero.IsAlive)
                    Revive();
                if (KBattleScript.s_instance!.currentTracking == null || (minute % 2, second) == (0, 0))
                    TraceUtil.BeginTraceMob(MeadowStage, [Prey[minute / 2 % Prey.Length]], false, true, false);
                if ((minute % 5, second) == (2, 10))
                    Server.Proxy.CutLinks();
                if ((minute % 7, second) == (3, 45))
                    ServerHero.Lose(long.MaxValue, null);
                Play(1);
                NoteCorpses(slain);
            }
            Assert.True(slain.Count > before, $"The hunt stalled in minute {minute}, at {ServerHero.Position}.");
        }

        KBattleScript.CancelTrack(false);
        ServerHero.Obey(new vq.CMsgPeace { IsPeace = true });
        for (var second = 0; second < 15; second++, NoteCorpses(slain))
            Play(1);
        Assert.True(ServerHero.Deaths >= 4);
        // A monster may be attacking right now, so effects are allowed for a few seconds. Only one that never ends is
        // an error.
        PlayUntil(() => Battle.effects2.Count == 0, "end of all effects", seconds: 10);
        // The client learns a little later than the server that monsters have respawned, so wait until both agree.
        PlayUntil(() => ServerHero.Viewer!.Seen.Select(unit => unit.Id).Order().SequenceEqual(Battle.vobjects.Keys.Order()),
            "agreement on who is there", seconds: 2);
        Assert.Equal(experience + slain.Values.Sum(kind => kind.Row.MOB_EXP), Experience);
        Assert.Equal(gold + slain.Values.Sum(GoldOf), Gold);
        Assert.Equal(Gold, MainDataManager.getUserInfoDataManager()!.getUserResource("GLD").ALL_AMT);
        Assert.Equal(ServerHero.Level, MainDataManager.getUnitDataManager()!.MAIN_UNIT!.LEVEL);
    }

    // Records the monsters killed so far. Corpses remain for at least two seconds, so none is missed.
    void NoteCorpses(Dictionary<uint, MonsterKind> slain)
    {
        foreach (var corpse in ServerHero.Field.Units.OfType<MonsterUnit>().Where(monster => monster.Hp == 0))
            slain[corpse.Id] = corpse.Kind;
    }

    // Returns the gold that a monster drops. All monsters here always drop it.
    int GoldOf(MonsterKind kind)
    {
        var drops = ServerHero.Field.Spawns.All.First(spawn => spawn.Kind == kind).Row.DROP_REWARD_IDX;
        return Server.Tables.All<rk.DropReward>()
            .Single(row => row.DROP_REWARD_IDX == drops && row.REWARD_TYPE == "GLD").REWARD_VALUE;
    }

    void Revive()
    {
        PlayUntil(() => Shown("RebirthPopup") != null, "offer of revival");
        MainDataManager.getUnitDataManager()!.Rebirth(freeRevive: true, autoOpt: true);
        PlayUntil(() => ServerHero.IsAlive && Shown("RebirthPopup") == null, "revival");
    }
}
