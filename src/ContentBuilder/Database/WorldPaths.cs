using System.Text.Json;

namespace Larkfield.ContentBuilder;

/// <summary>Writes the portals between the stages, with their positions and destinations. A portal is an NPC: its first
/// row in NPC_CONDITION gives its position, and its row in NPC the destination.</summary>
sealed class WorldPaths(TableSet tables, Action<Problem> report)
{
    sealed record Portal(int Stage, int Npc, int[] From, int ToStage, int[] To, int WarpLength);

    public override string ToString()
    {
        tables["B_MP"].AllowOnly(["NPC_IDX", "WARP_LENGTH"], report);
        var portals = tables["B_MP"].Rows.Convert(report, row =>
        {
            var npc = tables["NPC"].Rows.FirstOrDefault(n => n.Key("NPC_IDX") == row.Key("NPC_IDX"))
                ?? throw row.Error($"There is no NPC {row["NPC_IDX"]}");
            var stand = tables["NPC_CONDITION"].Rows.FirstOrDefault(n => n.Key("NPC_IDX") == row.Key("NPC_IDX"))
                ?? throw row.Error($"NPC {row["NPC_IDX"]} stands nowhere (NPC_CONDITION)");
            return new Portal(BattleTables.Int32(stand, "STAGE_IDX"), BattleTables.Int32(row, "NPC_IDX"),
                Spot(row, stand.Key("STAGE_IDX"), stand["SPOT_NAME"]), BattleTables.Int32(npc, "STAGE_IDX"),
                Spot(row, npc.Key("STAGE_IDX"), npc["SPOT_NAME"]), BattleTables.Int32(row, "WARP_LENGTH"));
        });
        return JsonSerializer.Serialize(new
        {
            Portals = portals.Select((p, i) => new
            {
                StageIndex = p.Stage, NPCIndex = p.Npc, Pos = Point(p.From), DropIndex = i, p.WarpLength
            }),
            Drops = portals.Select(p => new
            {
                StageIndex = p.ToStage,
                Neighbor = portals.Select((next, i) => (next, i)).Where(n => n.next.Stage == p.ToStage)
                    .Select(n => new { PortalIndex = n.i, Distance = Distance(p.To, n.next.From) }),
                Pos = Point(p.To),
            }),
        });
    }

    int[] Spot(Row row, string stage, string spot)
    {
        var field = tables["STAGE"].Rows.FirstOrDefault(s => s.Key("STAGE_IDX") == stage)?["FIELD_NAME"];
        var found = tables["B_FS"].Rows.FirstOrDefault(s => s["FIELD_NAME"] == field && s["SPOT_NAME"] == spot)
            ?? throw row.Error($"Stage {stage} has no spot \"{spot}\" (B_FS)");
        return [BattleTables.Int32(found, "X"), BattleTables.Int32(found, "Y"), BattleTables.Int32(found, "Z")];
    }

    static object Point(int[] at) => new { X = at[0], Y = at[1], Z = at[2] };

    // Returns the straight-line distance in millimetres.
    static int Distance(int[] a, int[] b) => (int)Math.Sqrt(a.Zip(b, (x, y) => ((double)x - y) * ((double)x - y)).Sum());
}
