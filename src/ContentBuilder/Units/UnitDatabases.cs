namespace Larkfield.ContentBuilder;

/// <summary>Creates the two databases with the settings of units. They are shipped as separate files, not in a
/// bundle.</summary>
static class UnitDatabases
{
    // The minimum height of a unit for each level of detail, as a fraction of the screen's height. A model without
    // bones has only one level.
    static readonly float[] figureLevels = [0.2f, 0.08f, 0.01f], thingLevels = [0.01f, 0.01f, 0.01f];

    const float FadedAlpha = 0.35f;

    /// <summary>"unitcfg.db": the settings of models, items and pets.</summary>
    public static byte[] MakeConfig(UnitDescription[] units)
    {
        var worn = (from unit in units from wear in unit.Wears from item in wear.Items select (unit.Model, item, wear)).ToArray();
        using var db = new DatabaseWriter();
        db.Add("U", ["IDX INTEGER", "D TEXT"], units.Select(u => (object[])[u.Model, VLJson.ToJson(ConfigOf(u))]), "IDX");
        db.Add("PC", ["IDX INTEGER", "PART_IDX INTEGER", "HIDE_TAIL INTEGER"],
            worn.Where(w => w.wear.Hides.Contains("tail")).Select(w => (object[])[w.Model, w.item, 1]), "IDX, PART_IDX");
        db.Add("S", ["IDX INTEGER", "J_IDX INTEGER", "SIZE REAL", "HIDE_HAIR INTEGER", "HIDE_WEAPON INTEGER"],
            worn.Where(w => w.wear.Size != 1 || w.wear.Hides.Length > 0)
                .Select(w => (object[])[w.item, w.Model, w.wear.Size, Flag(w.wear, "hair"), Flag(w.wear, "weapon")]),
            "IDX, J_IDX");
        db.Add("P", ["IDX INTEGER", .. typeof(PetConfig).GetFields().Select(field => field.Name + " REAL")],
            units.SelectMany(unit => unit.Elements("Pet").Select(pet => PetRow(unit.Model, pet))), "IDX");
        return db.Finish();
    }

    static int Flag(UnitDescription.Wear wear, string hidden) => wear.Hides.Contains(hidden) ? 1 : 0;

    static UnitModelConfig ConfigOf(UnitDescription unit) => new()
    {
        LOD_DISTANCE = unit.HasBones ? figureLevels : thingLevels,
        ANIM_WALK_SPEED = unit.Node.Number("speed", 0),
        shadowCastingMode = true,
        receiveShadowLod0 = true,
        receiveShadowLod1 = true,
        receiveShadowLod2 = true,
        ANIMATORS = UnitModelConfig.UNIT_ANIMATOR_BATTLE | UnitModelConfig.UNIT_ANIMATOR_TOWN
            | UnitModelConfig.UNIT_ANIMATOR_CUTSCENE,
        pivots = new()
        {
            ["Bottom"] = default,
            ["Top"] = new() { y = unit.Height * unit.Scale },
            ["Top_Ride"] = new() { y = MathF.Round(unit.MeasureSeatedHeight() * unit.Scale, 3) },
        },
        hideConfig = unit.Node.Text("fades", "false") != "true" ? null
            : new() { y = unit.Height / 2, height = unit.Height, radius = unit.Radius, alpha = FadedAlpha },
    };

    // Returns the database row of a pet. The values have the same order as the fields of `PetConfig`.
    static object[] PetRow(int model, Node pet)
    {
        string[] names = ["size", "stay", "near", "nearSpeed", "far", "farSpeed", "jump", "jumpTime"];
        pet.AllowOnly(names);
        return [model, .. names.Select(name => (object)pet.Numbers(name, 1)[0])];
    }

    /// <summary>Creates "unitui.db": the camera positions for the previews of skills.</summary>
    public static byte[] MakePreviews(UnitDescription[] units)
    {
        using var db = new DatabaseWriter();
        db.Add("C", ["J_IDX INTEGER", "S_IDX INTEGER", "X REAL", "Y REAL", "Z REAL", "RX REAL", "RY REAL", "RZ REAL"],
            units.SelectMany(unit => unit.Elements("Preview").SelectMany(preview => PreviewRows(unit.Model, preview))),
            "J_IDX, S_IDX");
        return db.Finish();
    }

    static IEnumerable<object[]> PreviewRows(int model, Node preview)
    {
        preview.AllowOnly("skills", "at", "turn");
        var camera = preview.Numbers("at", 3).Concat(preview.Numbers("turn", 3)).Cast<object>();
        return UnitDescription.Ids(preview, "skills").Select(skill => (object[])[model, skill, .. camera]);
    }
}
