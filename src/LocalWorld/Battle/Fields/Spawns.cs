using System.Numerics;

namespace Larkfield.LocalWorld.Battle;

/// <summary>Spawns the monsters of the table STAGE_MONSTER, one per row, and respawns them after their death.</summary>
public sealed class Spawns
{
    // Minimum time in milliseconds that a corpse remains. Loot messages refer to it and arrive over another connection,
    // so it must still exist then.
    const int LeastCorpseTime = 2000;

    // Maximum number of summoned monsters per summoner.
    const int MostSummons = 12;

    // Distance in metres between the monsters of a group that share a spot.
    const float Spacing = 2.4f;

    /// <summary>A row of STAGE_MONSTER, with the times at which its monster appears and leaves.</summary>
    public sealed class Spawn(rk.StageMonster row, MonsterKind kind, Spot home)
    {
        public rk.StageMonster Row => row;
        public MonsterKind Kind => kind;
        public Spot Home => home;

        /// <summary>The monster, or null until it first appears.</summary>
        public MonsterUnit? Unit { get; internal set; }

        internal long DueAt = long.MaxValue, LeavesAt = long.MaxValue;

        /// <summary>The `until` with which `WakeFieldBoss` was last called. It differs for each visit of a field boss.</summary>
        internal long VisitsUntil;

        /// <summary>The heroes who have damaged a field boss since it appeared.</summary>
        internal readonly HashSet<Unit> Challengers = [];

        public bool IsPending => DueAt != long.MaxValue;
        public bool IsFieldBoss => row.RESPAWN_TYPE == "FIELDBOSS";
    }

    readonly Field field;
    readonly List<Spawn> all = [];

    internal Spawns(Field field)
    {
        this.field = field;
        foreach (var group in field.Stage.Spawns.GroupBy(row => (row.SPOT_NAME, row.STEP, row.WAVE)))
        {
            var spot = field.Stage.SpotOf(group.Key.SPOT_NAME);
            var centre = field.Ground.Nearest(spot.Position);
            foreach (var (i, row) in group.Index())
                if (field.Content.Monsters.TryGetValue(row.MOB_IDX, out var kind))
                    all.Add(new(row, kind, i == 0 ? spot with { Position = centre } : Scatter(centre, i)));
        }
    }

    public IReadOnlyList<Spawn> All => all;

    /// <summary>Makes the monster appear after `delay` milliseconds, unless it is already in the field.</summary>
    public void Call(Spawn spawn, long delay = 0)
    {
        if (spawn.Unit is not { IsInField: true } && !spawn.Kind.IsPole)
            spawn.DueAt = field.Now + delay;
    }

    IEnumerable<Spawn> FieldBoss(int mobIdx) => all.Where(spawn => spawn.IsFieldBoss && spawn.Row.MOB_IDX == mobIdx);

    /// <summary>Makes a field boss appear and notifies all players. `until` is the time at which it leaves, as a Unix
    /// timestamp in seconds.</summary>
    public void WakeFieldBoss(int mobIdx, long until)
    {
        foreach (var spawn in FieldBoss(mobIdx))
        {
            if (spawn.Unit is { IsAlive: false } && spawn.VisitsUntil == until)
                continue;   // It was killed in this visit, even if the disk is full and the kill isn't saved yet.
            spawn.VisitsUntil = until;
            Call(spawn);
            if (spawn.Unit is { IsInField: true })
                // The boss is still there from its last visit, because time stands still in a field without players.
                // Cancel its old departure time.
                spawn.LeavesAt = long.MaxValue;
            TellFieldBoss(spawn, isAlive: true, isKilled: false, until);
        }
    }

    /// <summary>Makes a field boss leave as soon as it isn't fighting. If no player is there, it leaves at once, because the
    /// field is paused then, and the next player to arrive would still find it.</summary>
    public void DismissFieldBoss(int mobIdx)
    {
        var isWatched = field.Heroes.Any(static hero => hero.Viewer != null);
        foreach (var spawn in FieldBoss(mobIdx))
        {
            (spawn.DueAt, spawn.LeavesAt) = (long.MaxValue, field.Now);
            if (!isWatched && spawn.Unit is { } boss)
                field.Remove(boss);
        }
    }

    public void TellFieldBossKilled(int mobIdx)
    {
        foreach (var spawn in FieldBoss(mobIdx))
            TellFieldBoss(spawn, isAlive: false, isKilled: true, 0);
    }

    /// <summary>Notifies all players that a field boss has left without being defeated.</summary>
    public void TellFieldBossLeft(int mobIdx)
    {
        foreach (var spawn in FieldBoss(mobIdx))
            TellFieldBoss(spawn, isAlive: false, isKilled: false, 0);
    }

    /// <summary>Adds a monster that has no row in STAGE_MONSTER. It drops no loot and doesn't respawn. With `onlyFor`,
    /// only that hero can see it.</summary>
    public MonsterUnit Place(MonsterKind kind, Spot at, uint camp, Unit? onlyFor = null)
    {
        var unit = new MonsterUnit(field, kind, null) { OnlyFor = onlyFor };
        unit.Appear(at with { Position = field.Ground.Nearest(at.Position) }, camp);
        return unit;
    }

    internal MonsterUnit? Summon(int mobIdx, Unit master, float radius, long time)
    {
        if (master.Summons >= MostSummons || !field.Content.Monsters.TryGetValue(mobIdx, out var kind))
            return null;
        var beside = master.Position + Flat.Direction(field.Chance.NextSingle() * MathF.Tau) * radius;
        var unit = Place(kind, new(field.Ground.Towards(master.Position, beside), master.Heading), master.Camp);
        unit.Serve(master, time > 0 ? field.Now + time : long.MaxValue);
        return unit;
    }

    internal static long CorpseTime(Spawn? spawn) => Math.Max(LeastCorpseTime, (spawn?.Row.CORPSE_DURATION ?? 0) * 1000L);

    /// <summary>Called after the monster has left the field, because it died or its time ran out. Schedules its return
    /// if its `RESPAWN_TYPE` is "TIME".</summary>
    internal void Vanished(Spawn spawn)
    {
        if (spawn.Row.RESPAWN_TYPE == "TIME")
            Call(spawn, spawn.Row.SPAWN_DELAY * 1000L);
    }

    internal void Step()
    {
        foreach (var spawn in all)
            if (spawn.DueAt <= field.Now && (spawn.Row.SPAWN_TYPE != "QUEST" || IsWantedByQuest(spawn.Row)))
                Appear(spawn);
            else if (spawn.LeavesAt <= field.Now && spawn.Unit is { IsAlive: true, IsInField: true, IsInBattle: false } unit)
            {
                field.Remove(unit);
                // The client reports this as a failure, so only those who fought are told. The others know when he leaves.
                foreach (var hero in spawn.Challengers)
                    hero.TellOwner(field.Wire.Rare(FieldBossNews(spawn, isAlive: false, isKilled: false, 0)));
                Vanished(spawn);
            }
            else if (spawn is { Row.SPAWN_TYPE: "QUEST", Unit: { IsAlive: true, IsInBattle: false } idle }
                && !IsWantedByQuest(spawn.Row))
            {
                field.Remove(idle);   // No player needs this quest monster any more.
                Call(spawn);
            }
    }

    void Appear(Spawn spawn)
    {
        spawn.DueAt = long.MaxValue;
        spawn.LeavesAt = spawn.Row.STAY > 0 ? field.Now + spawn.Row.STAY * 1000L : long.MaxValue;
        spawn.Challengers.Clear();
        spawn.Unit ??= new(field, spawn.Kind, spawn);
        spawn.Unit.Appear(spawn.Home, (uint)spawn.Row.CAMP);
    }

    bool IsWantedByQuest(rk.StageMonster row)
    {
        for (var i = 0; i < field.Heroes.Count; i++)
            if (field.Heroes[i].Sheet.QuestSteps.Contains((row.QUEST_IDX, row.QUEST_ORDER)))
                return true;
        return false;
    }

    /// <summary>Whether the hero's quest sends him to a monster that stands at this spot.</summary>
    internal bool IsSentTo(HeroUnit hero, string? spotName)
    {
        foreach (var spawn in all)
            if (spawn.Row is { SPAWN_TYPE: "QUEST" } row && row.SPOT_NAME == spotName
                && hero.Sheet.QuestSteps.Contains((row.QUEST_IDX, row.QUEST_ORDER)))
                return true;
        return false;
    }

    /// <summary>Whether the monster is part of a quest, and all heroes with this quest are watching a cut scene
    /// now.</summary>
    internal bool IsOnlyForWatchers(Spawn spawn)
    {
        if (spawn.Row.SPAWN_TYPE != "QUEST")
            return false;
        var isWanted = false;
        foreach (var hero in field.Heroes)
            if (hero.Sheet.QuestSteps.Contains((spawn.Row.QUEST_IDX, spawn.Row.QUEST_ORDER)))
            {
                if (!hero.IsInScene)
                    return false;
                isWanted = true;
            }
        return isWanted;
    }

    // Returns the position for the group member with this index. The positions form a spiral, which spreads any number
    // of members evenly.
    Spot Scatter(Vector3 centre, int index)
    {
        const float goldenAngle = 2.39996f;
        var place = centre + Flat.Direction(index * goldenAngle) * (Spacing * MathF.Sqrt(index + 0.5f));
        return new(field.Ground.Towards(centre, place), field.Chance.NextSingle() * MathF.Tau);
    }

    void TellFieldBoss(Spawn spawn, bool isAlive, bool isKilled, long until)
    {
        var news = field.Wire.Rare(FieldBossNews(spawn, isAlive, isKilled, until));
        foreach (var hero in field.Heroes)
            if (field.Rules.MayFightBoss(hero))
                hero.TellOwner(news);
    }

    vq.VMsgFieldBoss FieldBossNews(Spawn spawn, bool isAlive, bool isKilled, long until) => new()
    {
        StageIdx = field.Stage.Idx, BossIdx = spawn.Row.MOB_IDX, Alive = isAlive, IsKilled = isKilled, Until = until,
    };
}
