using System.Numerics;

namespace Larkfield.LocalWorld.Battle;

/// <summary>A position in metres, and a heading in radians from +x toward +z.</summary>
public readonly record struct Spot(Vector3 Position, float Heading);

/// <summary>An NPC and its position in a stage. For portal and flight NPCs, `Npc` also contains the
/// destination.</summary>
public sealed record NpcStand(rk.Npc Npc, int JobIdx, Spot Spot);

/// <summary>All table data of a stage. A stage without a row in S_STAGE is open, and heroes start at the spot
/// "Start".</summary>
public sealed record StagePlan(rk.Stage Row, StageRow Own, IReadOnlyDictionary<string, Spot> Spots,
    IReadOnlyList<rk.StageMonster> Spawns, IReadOnlyList<NpcStand> Npcs, Lazy<NavMesh?> Mesh)
{
    const string DefaultStart = "Start";

    public int Idx => Row.STAGE_IDX;

    /// <summary>Whether players share the stage in numbered channels. Clients then receive only the units
    /// nearby.</summary>
    public bool HasChannels => Row.FIELD_TYPE == "MMO";

    /// <summary>Returns a named place of the level, or the level's origin if the name is null or unknown.</summary>
    public Spot SpotOf(string? name) => Spots.GetValueOrDefault(name ?? "");

    public Spot StartOf(uint camp)
    {
        var starts = Own.STARTS.Select(start => start.Split(':')).ToList();
        var start = starts.Find(parts => parts.Length == 2 && parts[0] == camp.ToString()) ?? starts.FirstOrDefault();
        return SpotOf(start?[^1] ?? DefaultStart);
    }

    internal static Dictionary<int, StagePlan> Join(List<rk.Stage> stages, List<StageRow> own, List<LevelRow> levels,
        List<SpotRow> spots, List<rk.StageMonster> spawns, List<rk.Npc> npcs, List<rk.NpcCondition> stands,
        Func<string, NavMesh?> meshOf)
    {
        var npcsByIdx = BattleContent.ByKey(npcs, npc => npc.NPC_IDX, npc => npc);
        var meshes = new Dictionary<string, Lazy<NavMesh?>>();
        return BattleContent.ByKey(stages, stage => stage.STAGE_IDX, stage =>
        {
            var row = own.Find(row => row.STAGE_IDX == stage.STAGE_IDX) ?? new();
            var level = row.WAYS != ""
                ? row.WAYS : levels.Find(level => level.FIELD_NAME == stage.FIELD_NAME)?.MainSceneName ?? "";
            meshes.TryAdd(level, new(() => meshOf(level)));
            var places = BattleContent.ByKey(spots.Where(spot => spot.FIELD_NAME == stage.FIELD_NAME), spot => spot.SPOT_NAME,
                spot => new Spot(new vq.GPoint(spot.X, spot.Y, spot.Z).toVector3, Flat.FromWire(spot.DAngle)));
            var here = stands.Where(stand => stand.STAGE_IDX == stage.STAGE_IDX && stand.DP_YN == "Y"
                && npcsByIdx.ContainsKey(stand.NPC_IDX) && places.ContainsKey(stand.SPOT_NAME ?? ""));
            return new StagePlan(stage, row, places, spawns.FindAll(spawn => spawn.STAGE_IDX == stage.STAGE_IDX),
                [.. here.Select(stand => new NpcStand(npcsByIdx[stand.NPC_IDX], stand.JOB_IDX, places[stand.SPOT_NAME!]))],
                meshes[level]);
        });
    }
}
