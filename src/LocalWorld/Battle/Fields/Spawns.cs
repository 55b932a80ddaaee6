using System.Numerics;

namespace Larkfield.LocalWorld.Battle;

/// <summary>Puts the monsters of STAGE_MONSTER into the field, one for each row, and brings them back after their
/// death.</summary>
public sealed class Spawns
{
    // Milliseconds for which a corpse stays at least. The pushes about loot name it and come by another connection, so
    // it must last until they arrive.
    const int LeastCorpseTime = 2000;

    // How many summoned monsters one master may have at a time.
    const int MostSummons = 12;

    // Metres between the members of a group that share a spot.
    const float Spacing = 2.4f;

    /// <summary>One row of STAGE_MONSTER, and when its monster comes and goes.</summary>
    public sealed class Spawn(rk.StageMonster row, MonsterKind kind, Spot home)
    {
        public rk.StageMonster Row => row;
        public MonsterKind Kind => kind;
        public Spot Home => home;

        /// <summary>Null until the monster's first appearance.</summary>
        public MonsterUnit? Unit { get; internal set; }

        internal long DueAt = long.MaxValue, LeavesAt = long.MaxValue;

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

    /// <summary>Lets the monster appear after `delay` milliseconds, unless it is in the field already.</summary>
    public void Call(Spawn spawn, long delay = 0)
    {
        if (spawn.Unit is not { IsInField: true } && !spawn.Kind.IsPole)
            spawn.DueAt = field.Now + delay;
    }

    IEnumerable<Spawn> FieldBoss(int mobIdx) => all.Where(spawn => spawn.IsFieldBoss && spawn.Row.MOB_IDX == mobIdx);

    /// <summary>Lets a field boss appear, and tells all players so. `until` is when it leaves, in Unix
    /// seconds.</summary>
    public void WakeFieldBoss(int mobIdx, long until)
    {
        foreach (var spawn in FieldBoss(mobIdx))
        {
            Call(spawn);
            if (spawn.Unit is { IsInField: true })
                spawn.LeavesAt = long.MaxValue;   // its last visit ended while the empty field stood still
            TellFieldBoss(spawn, isAlive: true, isKilled: false, until);
        }
    }

    /// <summary>Lets a field boss leave as soon as it is in no fight.</summary>
    public void DismissFieldBoss(int mobIdx)
    {
        foreach (var spawn in FieldBoss(mobIdx))
            (spawn.DueAt, spawn.LeavesAt) = (long.MaxValue, field.Now);
    }

    public void TellFieldBossKilled(int mobIdx)
    {
        foreach (var spawn in FieldBoss(mobIdx))
            TellFieldBoss(spawn, isAlive: false, isKilled: true, 0);
    }

    /// <summary>Tells all players that a field boss has left undefeated.</summary>
    public void TellFieldBossLeft(int mobIdx)
    {
        foreach (var spawn in FieldBoss(mobIdx))
            TellFieldBoss(spawn, isAlive: false, isKilled: false, 0);
    }

    /// <summary>Adds a monster that belongs to no row of STAGE_MONSTER: it drops nothing and doesn't respawn. With
    /// `onlyFor`, only that hero sees it.</summary>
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

    /// <summary>Called when the monster has left the field, after its death or its stay. Lets it respawn if its row
    /// says so.</summary>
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
                if (spawn.IsFieldBoss)
                    TellFieldBoss(spawn, isAlive: false, isKilled: false, 0);
                Vanished(spawn);
            }
            else if (spawn is { Row.SPAWN_TYPE: "QUEST", Unit: { IsAlive: true, IsInBattle: false } idle }
                && !IsWantedByQuest(spawn.Row))
            {
                field.Remove(idle);   // the quest has gone on
                Call(spawn);
            }
    }

    void Appear(Spawn spawn)
    {
        spawn.DueAt = long.MaxValue;
        spawn.LeavesAt = spawn.Row.STAY > 0 ? field.Now + spawn.Row.STAY * 1000L : long.MaxValue;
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

    /// <summary>Whether this is a quest's monster, and all heroes on that quest watch a scene now. The monster then
    /// waits for them.</summary>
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

    // A spot for the member of a group with this index, on a spiral like a sunflower's seeds: evenly spread for any
    // number.
    Spot Scatter(Vector3 centre, int index)
    {
        const float goldenAngle = 2.39996f;
        var place = centre + Flat.Direction(index * goldenAngle) * (Spacing * MathF.Sqrt(index + 0.5f));
        return new(field.Ground.Towards(centre, place), field.Chance.NextSingle() * MathF.Tau);
    }

    void TellFieldBoss(Spawn spawn, bool isAlive, bool isKilled, long until) => field.TellAll(new vq.VMsgFieldBoss
    {
        StageIdx = field.Stage.Idx, BossIdx = spawn.Row.MOB_IDX, Alive = isAlive, IsKilled = isKilled, Until = until,
    });
}
