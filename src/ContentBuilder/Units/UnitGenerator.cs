using Larkfield.Engine;

namespace Larkfield.ContentBuilder;

/// <summary>Creates the models, sounds, settings and portraits of all units from the `&lt;Units>` files. Their format
/// is described in content/unit/README.md.</summary>
sealed class UnitGenerator(Dictionary<string, List<BundledFile>> groups, Cache cache)
{
    /// <summary>The kind of the `&lt;Units>` files, which describe the units. `Run` removes these files from the
    /// bundles and adds the assets created from them.</summary>
    public const string Kind = "Units";

    /// <summary>Creates the assets that the `&lt;Units>` files describe, and adds them to the bundles in place of these
    /// files. Returns the units' portraits.</summary>
    public BundledFile[] Run(Action<string, Action> attempt)
    {
        var descriptions = groups.Values.SelectMany(g => g).Where(f => f.Kind == Kind).OrderBy(f => f.Path,
            StringComparer.Ordinal).ToArray();
        BundledFile[] made = [];
        if (descriptions.Length > 0)
            attempt(descriptions[0].Path, () => made = BundleFile.Read(cache.Get(Inputs(), () => Make(descriptions))).Files);
        foreach (var group in groups.Values)
            group.RemoveAll(f => f.Kind == Kind);
        foreach (var file in made.Where(f => f.Kind != "texture"))
        {
            var folder = new SourceFile(file.Path, file.Content).TopFolder;
            groups.TryAdd(folder, []);
            groups[folder].Add(file);
        }
        return [.. made.Where(f => f.Kind == "texture")];
    }

    object[] Inputs() =>
    [
        Kind, CodeHash.Everything,
        .. groups.Where(g => g.Key is "models" or VLAssetManager.UNIT or VLAssetManager.SOUNDSET).SelectMany(g => g.Value)
            .OrderBy(f => f.Path, StringComparer.Ordinal).SelectMany(f => (object[])[f.Path, f.Content]),
    ];

    byte[] Make(BundledFile[] descriptions)
    {
        var assets = new BuiltAssets(groups);
        var units = descriptions.SelectMany(f => Xml.Read(new(f.Path, f.Content)).Children)
            .Select(node => new UnitDescription(node, assets)).ToArray();
        if (units.GroupBy(u => u.Model).FirstOrDefault(g => g.Count() > 1) is { } twice)
            throw twice.Last().Node.Error($"There is a model {twice.Key} already, in {twice.First().Node.File}");

        var sitters = units.Select(unit => (unit.Model, Figure: new PosedFigure(unit),
            IsDressed: UnitDescription.Ids(unit.Node, "shows").Length > 0)).ToArray();
        var portraits = sitters.AsParallel().AsOrdered()
            .SelectMany(s => (BundledFile[])
            [
                new($"portraits/Face{s.Model}.png", "texture", PortraitPainter.Paint(s.Figure)),
                new($"portraits/BustFace{s.Model}.png", "texture", PortraitPainter.PaintBust(s.Figure)),
            ]);
        // Heroes also need a full-length picture, for the rankings. `IsDressed` is true only for heroes.
        var whole = sitters.Where(s => s.IsDressed).AsParallel().AsOrdered()
            .Select(s => new BundledFile($"portraits/WholeFace{s.Model}.png", "texture", PortraitPainter.PaintWhole(s.Figure)));
        var costumes = units.SelectMany(unit => unit.Wears.Where(wear => wear.Picture != "")
                .Select(wear => (wear.Picture, Figure: new PosedFigure(unit, wear)))).ToArray()
            .AsParallel().AsOrdered()
            .Select(s => new BundledFile($"portraits/{s.Picture}.png", "texture", PortraitPainter.PaintCostume(s.Figure)));
        return BundleFile.Write([],
        [
            .. units.SelectMany(unit => new UnitAssetWriter(unit).Write()),
            .. SoundSetWriter.Write(units, groups.GetValueOrDefault(VLAssetManager.SOUNDSET, [])),
            new($"{Settings.StreamFolder}/{UnitMaker.ConfigFile}", "", UnitDatabases.MakeConfig(units)),
            new($"{Settings.StreamFolder}/unitui.db", "", UnitDatabases.MakePreviews(units)),
            .. portraits,
            .. whole,
            .. costumes,
        ]);
    }
}
