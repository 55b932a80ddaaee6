namespace Larkfield.LocalWorld.Battle;

/// <summary>Towns and open fields: all monsters are there from the start and come back by their rows, and nothing ends
/// by itself.</summary>
sealed class OpenRules : RuleSet
{
    // Metres. In a field that two camps fight for, each has a safe zone of this radius around its start.
    const float CampRadius = 15;

    const string BossTimerTag = "BOSS";

    // When the boss of the king's dungeon respawns, by the field's time.
    long kingReturnsAt;

    public OpenRules(Field field) : base(field)
    {
        foreach (var spawn in field.Spawns.All.Where(spawn => !spawn.IsFieldBoss))
            field.Spawns.Call(spawn);
    }

    /// <summary>When everybody is sent out of this field, by the field's time; 0 for never. Clients show a countdown to
    /// it.</summary>
    public long ClosesAt { get; set; }

    /// <summary>After `ClosesAt` nothing can be hurt, so that nobody gains anything by staying.</summary>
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
