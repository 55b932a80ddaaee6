using System.Runtime.InteropServices;

namespace Larkfield.LocalWorld.Battle;

/// <summary>A monster, an NPC in the field, a herb or a structure. When it respawns, the same unit is reused.</summary>
public sealed partial class MonsterUnit : Unit
{
    // What one enemy has done to this monster during the current fight.
    struct Grudge
    {
        public Unit Unit;
        public uint Id;
        public float Threat;
        public long Damage;
    }

    readonly List<Grudge> grudges = [];
    Unit? master;
    long vanishesAt;

    internal MonsterUnit(Field field, MonsterKind kind, Spawns.Spawn? spawn) : base(field)
    {
        Kind = kind;
        Spawn = spawn;
        Radius = kind.Radius;
        foreach (var skill in kind.Brain.SKILLS.Where(field.Content.Skills.ContainsKey))
            Slots.Add(new((byte)Slots.Count, field.Content.Skills[skill]));
    }

    public MonsterKind Kind { get; }
    public Spawns.Spawn? Spawn { get; }

    public override string Name => Kind.Row.MOB_NAME ?? "";
    public override int Level => Kind.Row.LEVEL;

    /// <summary>Whether this is a field boss that a real player has damaged in this fight. Heroes controlled by the
    /// server don't count.</summary>
    internal bool IsHuntedByPeople => Spawn?.IsFieldBoss == true && IsAlive && IsInBattle
        && grudges.Exists(grudge => grudge is { Damage: > 0, Unit: HeroUnit { Viewer: not null } });

    internal override bool IsAlwaysShown => Spawn?.Row.SHOW_ALWAYS == "Y";
    internal override bool IsSafe => base.IsSafe || Kind.IsHerb || Kind.IsDoor || isGoingHome;

    private protected override bool IsSteadfast => Kind.IsBoss || Kind.Stats[Stat.Speed] == 0;
    private protected override bool Flinches => !IsSteadfast;

    /// <summary>Whether the monster regenerates health. Gates don't, so that attackers can destroy them bit by
    /// bit.</summary>
    private protected override bool Recovers => !Kind.IsWall;

    internal void Appear(Spot at, uint camp)
    {
        Begin(at, camp, Kind.Stats);
        grudges.Clear();
        vanishesAt = long.MaxValue;
        BeginLife(at.Position);
        Field.Add(this);
    }

    /// <summary>Makes this a summoned monster. It joins its master's fight, and disappears after the fight or at the
    /// time `until` (in the field's time).</summary>
    internal void Serve(Unit master, long until)
    {
        this.master = master;
        master.Summons++;
        vanishesAt = until;
        if (master.Target is { } foe)
            AddThreat(foe, 1, 0);
    }

    /// <summary>Makes `by` the greatest threat to this monster, so that the monster attacks it.</summary>
    public void Taunt(Unit by)
    {
        var greatest = 0f;
        foreach (var grudge in grudges)
            greatest = MathF.Max(greatest, grudge.Threat);
        AddThreat(by, greatest * 1.2f + 1, 0);
    }

    /// <summary>Replaces the hero's previous unit among the monster's enemies with his new one, after his client has
    /// reconnected.</summary>
    internal void Recognise(HeroUnit hero, HeroUnit before)
    {
        foreach (ref var grudge in CollectionsMarshal.AsSpan(grudges))
            if (grudge.Unit == before)
                (grudge.Unit, grudge.Id) = (hero, hero.Id);
        if (Spawn?.Challengers.Remove(before) == true)
            Spawn.Challengers.Add(hero);
    }

    /// <summary>Removes this herb, and records that the hero has gathered it, so that the player gets his
    /// reward.</summary>
    internal void Gather(HeroUnit hero)
    {
        Field.Facts.Add(Reward(FactKind.Gathered, hero) with { Share = 100, MayLoot = true });
        SetStat(Stat.Hp, 0);
        vanishesAt = Now;
    }

    internal override void Introduce(Viewer viewer)
    {
        if (Kind.IsHerb)
            viewer.Send(Wire.Herb(Id, Kind.Row.MOB_IDX, Position, Heading, Kind.Brain.OBJECT));
        else
            base.Introduce(viewer);
        IntroduceBoss(viewer);
    }

    private protected override void WriteIdentity(WireWriter to) => to
        .Text(Name).Long(0).Text("").Int(0)
        .Bool(IsInBattle).Bool(false).Bool(OnlyFor != null || Kind.IsDoor || Field.Rules.IsBanner(this)).Int(0).Int(0).UInt(Camp).UInt(0)
        .Int(0).Long(0).Long(0).Int(Kind.JobIdx).Int(0).Int(Kind.Row.MOB_IDX).Leb(0)
        .Bool(false).Int(0).Int(0).Bool(IsAlwaysShown || OnlyFor != null).Int(Spawn?.Row.STEP ?? 0);

    private protected override void OnAttacked(Unit attacker, long damage)
    {
        AddThreat(attacker, Field.Rule("threat", attacker, this, damage), damage);
        if (Spawn is { IsFieldBoss: true } spawn)
            spawn.Challengers.Add(attacker);
    }

    /// <summary>The visual effect of the monster's death. Elite monsters that can't move are buildings, so they
    /// collapse like gates.</summary>
    private protected override string? DeathLook => Kind.IsWall || Kind.IsElite && Kind.Stats[Stat.Speed] == 0 ? "Collapse"
        : Kind.IsBoss ? "BossFalls"
        : null;

    private protected override void OnDied(Unit? killer)
    {
        vanishesAt = Now + Spawns.CorpseTime(Spawn);
        if (Spawn == null)
            return;
        long total = 0, most = 0;
        foreach (var grudge in grudges)
            if (grudge.Unit is HeroUnit { IsInField: true })
                (total, most) = (total + grudge.Damage, Math.Max(most, grudge.Damage));
        var isLooted = false;
        foreach (var grudge in grudges)
            if (grudge is { Unit: HeroUnit { IsInField: true } hero, Damage: > 0 })
            {
                if (Spawn.Row.SPAWN_TYPE == "QUEST")
                    hero.FinishAt(Spawn.Row.SPOT_NAME);
                var mayLoot = Kind.IsBoss || !isLooted && grudge.Damage == most;
                isLooted |= mayLoot;
                Field.Facts.Add(Reward(FactKind.Killed, hero) with
                {
                    Damage = grudge.Damage,
                    Share = (int)(grudge.Damage * 100 / total),
                    MayLoot = mayLoot,
                    Rank = RankOf(grudge.Damage),
                    IsLastBlow = hero == killer,
                    IsOfFieldBoss = Spawn.IsFieldBoss,
                });
            }
    }

    int RankOf(long damage)
    {
        var rank = 1;
        foreach (var other in grudges)
            rank += other.Unit is HeroUnit { IsInField: true } && other.Damage > damage ? 1 : 0;
        return rank;
    }

    Fact Reward(FactKind kind, HeroUnit hero) => hero.FactOf(kind) with
    {
        MobIdx = Kind.Row.MOB_IDX,
        DropIdx = Spawn?.Row.DROP_REWARD_IDX ?? 0,
        Corpse = Id,
    };

    void AddThreat(Unit foe, float threat, long damage)
    {
        foreach (ref var grudge in CollectionsMarshal.AsSpan(grudges))
            if (grudge.Id == foe.Id)
            {
                grudge.Threat += threat;
                grudge.Damage += damage;
                return;
            }
        grudges.Add(new() { Unit = foe, Id = foe.Id, Threat = threat, Damage = damage });
    }

    // A quest's monster may stand where a field boss appears. The boss would kill whoever comes for that monster, so it
    // leaves him alone until he attacks the boss himself. It also gives him time to leave.
    internal override bool Spares(Unit other) => Spawn is { IsFieldBoss: true } && other is HeroUnit hero
        && hero.LastFoe != this && (hero.HasJustFinishedAt(Spawn.Row.SPOT_NAME, HeroUnit.TimeToLeave)
            || Field.Spawns.IsSentTo(hero, Spawn.Row.SPOT_NAME));

    // Returns the enemy to attack. The monster changes its target only if another threat is more than 10% greater.
    Unit? GreatestThreat()
    {
        Unit? greatest = null;
        var most = -1f;
        foreach (var grudge in grudges)
        {
            var threat = grudge.Threat * (grudge.Unit == Target ? 1.1f : 1);
            if (threat > most && grudge.Unit.Id == grudge.Id && CanAttack(grudge.Unit))
                (greatest, most) = (grudge.Unit, threat);
        }
        return greatest;
    }

    void Vanish()
    {
        if (master != null)
            master.Summons--;
        Field.Effects.Show("Vanish", this);
        Field.Remove(this);
        if (Spawn != null)
            Field.Spawns.Vanished(Spawn);
    }
}
