namespace Larkfield.LocalWorld.Battle;

/// <summary>Rules for towns and open fields. All monsters are there from the start and respawn according to the tables.
/// The stage has no end.</summary>
sealed class OpenRules : RuleSet
{
    // The radius in metres of the safe zone around each camp's start, in fields where two camps fight each other.
    const float CampRadius = 15;

    const string BossTimerTag = "BOSS";

    // When the boss of the king's dungeon respawns, on the same clock as `Field.Now`.
    long kingReturnsAt;

    public OpenRules(Field field) : base(field)
    {
        foreach (var spawn in field.Spawns.All.Where(spawn => !spawn.IsFieldBoss))
            field.Spawns.Call(spawn);
    }

    /// <summary>The time at which all players are sent out of this field, in milliseconds since the field was created;
    /// 0 for never.</summary>
    public long ClosesAt { get; set; }

    /// <summary>Makes all units invulnerable after `ClosesAt`, so that players gain nothing by staying.</summary>
    protected internal override bool Protects(Unit unit) => ClosesAt > 0 && Field.Now >= ClosesAt;

    protected internal override bool DetainsLeavers => Field.Stage.Row.STAGE_TYPE == "RVR";

    /// <summary>In a fight between two realms, protects a hero only once. Otherwise, a client could reconnect whenever its
    /// hero is in danger.</summary>
    protected internal override bool ShieldsLoading(HeroUnit hero) => !DetainsLeavers || !hero.IsBack;

    protected internal override bool LeavesAlone(HeroUnit hero)
        => !DetainsLeavers || Flat.Distance(hero.Position, Field.Stage.StartOf(hero.Camp).Position) < CampRadius;

    protected internal override void OnDeath(Unit unit, Unit? killer)
    {
        if (Field.Stage.Row.STAGE_TYPE != "CLASH_ROYAL" || unit is not MonsterUnit { Kind.IsBoss: true, Spawn: { } king })
            return;
        kingReturnsAt = Field.Now + AbsenceOf(king);
        Field.TellAll(KingsReturn);
    }

    /// <summary>Sets in how many milliseconds the king's dungeon closes, and lets him return on time. `ago` is for how many
    /// milliseconds he has been dead, in case that he was killed in an earlier field. Called whenever a player comes, because
    /// time stands still while nobody is there.</summary>
    public void SetClock(long closesIn, long ago)
    {
        var stoodStill = ClosesAt > 0 ? ClosesAt - Field.Now - closesIn : 0;
        ClosesAt = Field.Now + closesIn;
        if (Field.Spawns.All.FirstOrDefault(spawn => spawn.Kind.IsBoss) is not { Unit: not { IsInField: true } } king)
            return;
        var left = kingReturnsAt > 0 ? kingReturnsAt - stoodStill - Field.Now : AbsenceOf(king) - ago;
        kingReturnsAt = Field.Now + Math.Max(0, left);
        Field.Spawns.Call(king, Math.Max(0, left));
    }

    static long AbsenceOf(Spawns.Spawn king) => Spawns.CorpseTime(king) + king.Row.SPAWN_DELAY * 1000L;

    vq.VMsgTimer KingsReturn => new() { Tag = BossTimerTag, Until = (kingReturnsAt - Field.Now) / 1000f };

    protected internal override void OnLoaded(HeroUnit hero)
    {
        if (kingReturnsAt > Field.Now)
            hero.TellOwner(Field.Wire.Rare(KingsReturn));
        if (ClosesAt > Field.Now)
            hero.TellOwner(Field.Wire.Rare(new vq.VMsgTimer { Tag = TimerTag, Until = (ClosesAt - Field.Now) / 1000f }));
    }
}
