namespace Larkfield.LocalWorld.Battle;

/// <summary>Towns and open fields: all monsters are there from the start and come back by their rows, and nothing ends
/// by itself.</summary>
sealed class OpenRules : RuleSet
{
    // In a wood that two camps fight for, each has its safe zone around its start. Metres.
    const float CampRadius = 15;

    const string BossTimerTag = "BOSS";

    // In the king's dungeon: when he comes back, by the field's time.
    long kingReturnsAt;

    public OpenRules(Field field) : base(field)
    {
        foreach (var spawn in field.Spawns.All.Where(spawn => !spawn.IsFieldBoss))
            field.Spawns.Call(spawn);
    }

    /// <summary>When the world will send everybody out, by the field's time; 0 for never. Each hero's client counts
    /// down to it.</summary>
    public long ClosesAt { get; set; }

    /// <summary>Who stays after the closing finds nothing to hunt.</summary>
    protected internal override bool Protects(Unit unit) => ClosesAt > 0 && Field.Now >= ClosesAt;

    protected internal override bool DetainsLeavers => Field.Stage.Row.STAGE_TYPE == "RVR";

    protected internal override bool LeavesAlone(HeroUnit hero)
        => !DetainsLeavers || Flat.Distance(hero.Position, Field.Stage.StartOf(hero.Camp).Position) < CampRadius;

    protected internal override void OnDeath(Unit unit, Unit? killer)
    {
        if (Field.Stage.Row.STAGE_TYPE != "CLASH_ROYAL" || unit is not MonsterUnit { Kind.IsBoss: true, Spawn: { } king })
            return;
        kingReturnsAt = Field.Now + Spawns.CorpseTime(king) + king.Row.SPAWN_DELAY * 1000L;
        Field.TellAll(KingsReturn);
    }

    vq.VMsgTimer KingsReturn => new() { Tag = BossTimerTag, Until = (kingReturnsAt - Field.Now) / 1000f };

    protected internal override void OnLoaded(HeroUnit hero)
    {
        if (kingReturnsAt > Field.Now)
            hero.TellOwner(Field.Wire.Rare(KingsReturn));
        if (ClosesAt > Field.Now)
            hero.TellOwner(Field.Wire.Rare(new vq.VMsgTimer { Tag = TimerTag, Until = (ClosesAt - Field.Now) / 1000f }));
    }
}
