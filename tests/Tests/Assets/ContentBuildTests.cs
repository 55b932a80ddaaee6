using System.Diagnostics;
using Larkfield.ContentBuilder;

namespace Larkfield.Tests.Assets;

public sealed class ContentBuildTests : Larkfield.Tests.Engine.EngineTest
{
    readonly string root = Directory.CreateTempSubdirectory("content").FullName;

    string Source => Path.Combine(root, "content");
    string Target => Path.Combine(root, "build");

    public ContentBuildTests()
    {
        TypeTable.Add(typeof(ContentBuildTests).Assembly);
        Write("content.xml", """<Content version="2.1" builtIn="pieces" />""");
        Write("pieces/Box.xml", """<Layout name="Box"><Crate label="box" /></Layout>""");
        Write("pieces/Interface.xml", """
            <Atlas name="Interface" scale="2">
              <Colors gold="#E2B04A" />
              <Sprite name="Plate" size="20" corner="4"><Fill colors="gold+20 gold" /></Sprite>
            </Atlas>
            """);
        Write("prefabs/slots/Slot.xml", """<Layout name="Slot"><Object name="Box" use="Box" /></Layout>""");
        Write("scenes/Yard.xml", """<Scene name="Yard"><Object name="Gate" use="Slot" /></Scene>""");
        Write("lua/Hello.lua", "print 'hello'");
        Write("stream/intro.bin", "moving pictures");
        Write("stream/unitui.db", "a table");
    }

    public override void Dispose()
    {
        Directory.Delete(root, true);
        base.Dispose();
    }

    void Write(string path, string text)
    {
        path = Path.Combine(Source, path);
        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        File.WriteAllText(path, text);
    }

    ContentBuild Build(params string[] problems)
    {
        var build = new ContentBuild(Source, Target, Path.Combine(root, "art"));
        var found = build.Run().Select(p => p.ToString()).ToList();
        Assert.Equal(problems.Length, found.Count);
        for (var i = 0; i < problems.Length; i++)
            Assert.Contains(problems[i], found[i]);
        return build;
    }

    Dictionary<string, (DateTime, byte[])> Output()
        => Directory.GetFiles(Target, "*", SearchOption.AllDirectories).Where(f => !f.Contains("cache"))
            .ToDictionary(f => Path.GetRelativePath(Target, f), f => (File.GetLastWriteTimeUtc(f), File.ReadAllBytes(f)));

    [Fact]
    public void Sprites_of_several_files_share_colours_and_styles_and_fill_as_many_pages_as_they_need()
    {
        Write("pieces/Items/Styles.xml",
            """<Atlas name="Interface"><Style name="big" size="600"><Fill colors="$fill" /></Style></Atlas>""");
        Write("pieces/Guild/Flags.xml", """
            <Atlas name="Interface">
              <Sprites style="big"><Sprite name="Red" fill="#FF0000" /><Sprite name="Gold" fill="gold" /></Sprites>
            </Atlas>
            """);
        Build();
        var files = BundleFile.Read(File.ReadAllBytes(Path.Combine(Target, ContentBuild.BuiltInFile))).Files;
        var atlas = new Bundle("", files, (_, _) => null).Load<Atlas>("Interface")!;
        Assert.Equal(2, atlas.Pages.Count);
        Assert.All(atlas.Pages, page => Assert.True(page.Width <= 2048 && page.Height <= 2048));
        Assert.Equal(["FF0000FF", "E2B04AFF"], ((string[])["Red", "Gold"]).Select(name =>
        {
            var sprite = atlas.Find(name)!;
            var page = atlas.TextureOf(sprite);
            return Convert.ToHexString(page.Pixels.AsSpan(((sprite.Y + 9) * page.Width + sprite.X + 9) * 4, 4));
        }));

        Write("pieces/Items/Icons.xml", """<Atlas name="Interface"><Sprite name="Red" size="8" /></Atlas>""");
        Build("pieces/Items/Icons.xml(1): There are two sprites Red; the other is in pieces/Guild/Flags.xml");
    }

    ResourcePackagesInfo Manifest()
        => VLJson.ToObject<ResourcePackagesInfo>(
            File.ReadAllText(Assert.Single(Directory.GetFiles(Path.Combine(Target, "manifest")))));

    [Fact]
    public void A_build_touches_only_what_changed_and_the_same_sources_give_the_same_bytes()
    {
        Build();
        var first = Output();
        var manifest = Manifest();
        Assert.Null(manifest.FindFault());
        Assert.Equal("intro.bin", manifest.introFileInfo!.name);
        Assert.Equal(["lua", "prefabs", "scenes"], manifest.filesInfos!.Select(f => f.name));
        Assert.Equal("prefabs", Assert.Single(manifest.filesInfos![2].dependenciesInfos!).name);

        Assert.Equal(0, Build().Written);
        foreach (var (path, (time, _)) in Output())
            Assert.Equal(first[path].Item1, time);

        Write("prefabs/slots/Slot.xml", """<Layout name="Slot"><Object name="Lid" use="Box" /></Layout>""");
        Build();
        var second = Output();
        var changed = manifest.filesInfos!.Zip(Manifest().filesInfos!).Where(p => p.First.hash != p.Second.hash)
            .Select(p => p.First.name);
        Assert.Equal(["prefabs"], changed);
        Assert.False(second.ContainsKey(Path.Combine("ab", manifest.filesInfos![1].hash!)));
        var hash = Path.Combine("ab", manifest.filesInfos[0].hash!);
        Assert.Equal(first[hash].Item1, second[hash].Item1);

        Directory.Delete(Target, true);   // deletes all caches
        Build();
        Assert.Equal(second.ToDictionary(f => f.Key, f => Convert.ToHexString(f.Value.Item2)),
            Output().ToDictionary(f => f.Key, f => Convert.ToHexString(f.Value.Item2)));
    }

    [Fact]
    public void Numbers_have_a_point_also_on_a_German_system()
    {
        Directory.Delete(Source, true);   // The program doesn't know the components of these tests.
        Write("content.xml", """<Content version="1.0" builtIn="pieces" />""");
        Write("pieces/Leaf.xml", """<Model name="Leaf"><Part><Plate points="0 0, 0.5 1, -0.5 1" /></Part></Model>""");
        Build();
        var file = Path.Combine(Target, ContentBuild.BuiltInFile);
        var expected = File.ReadAllBytes(file);
        Directory.Delete(Target, true);
        string[] arguments = [typeof(ContentBuild).Assembly.Location, Source, Target, root];
        using var program = Process.Start(new ProcessStartInfo("dotnet", arguments) { Environment = { ["LC_ALL"] = "de_DE.UTF-8" } })!;
        program.WaitForExit();
        Assert.Equal(expected, File.ReadAllBytes(file));
    }

    [Fact]
    public void Words_that_the_game_has_another_one_for_are_refused_with_their_line()
    {
        Write("prefabs/Shop.xml", "<Layout name=\"Shop\">\n  <Crate label=\"거래중개소\" />\n  <Crate label=\"거래소\" /></Layout>");
        Write("lua/Hello.lua", "print '스킬'\nprint '기술, 또 기술'");
        Write("stream/intro.bin", "기술");
        Build("lua/Hello.lua(2): Write 스킬 for 기술", "prefabs/Shop.xml(3): Write 거래중개소 for 거래소");
    }

    [Fact]
    public void Mistakes_name_file_and_line_and_leave_the_last_build_as_it_was()
    {
        Build();
        var before = Output().Keys.Order();
        Write("prefabs/Wrong.xml", "<Layout name=\"Wrong\">\n  <Crate labell=\"x\" />\n</Layout>");
        Write("prefabs/UsesWrong.xml", "<Layout name=\"UsesWrong\"><Object name=\"A\" use=\"Wrong\" /></Layout>");
        Write("prefabs/Called.xml", "<Layout name=\"Named\" />");
        Write("prefabs/Round.xml", "<Layout name=\"Round\"><Object name=\"A\" use=\"Round\" /></Layout>");
        Write("prefabs/Plain.xml", "<Layout name=\"Plain\">\n\n<Sprite spriteName=\"Plat\" /></Layout>");
        Build("prefabs/Called.xml(1): The file should be called Named.xml",
            "prefabs/Plain.xml(3): The atlas Interface has no sprite Plat. Did you mean Plate?",
            "prefabs/Round.xml(1): Round is needed to build itself",
            "prefabs/Wrong.xml(2): Crate has no field labell. Did you mean label?");

        foreach (var file in Directory.GetFiles(Path.Combine(Source, "prefabs")))
            File.Delete(file);
        Write("prefabs/Torn.xml", "<Layout name=\"Torn\">\n<Crate>\n</Layout>");
        Write("prefabs/Torn.png", "no picture");
        Write("prefabs/Odd.doc", "");
        Write("pieces/Interface.xml",
            "<Atlas name=\"Interface\">\n<Sprite name=\"A\" size=\"20\">\n<Fill colors=\"golden\" /></Sprite></Atlas>");
        Write("pieces/Icons.xml", "<Atlas name=\"Icons\">\n<Style name=\"S\" size=\"20\" cornr=\"4\" />\n"
            + "<Sprite name=\"A\" style=\"S\" /><Sprite name=\"B\" style=\"S\" /></Atlas>");
        Build("pieces/Icons.xml(2): <Style> has no cornr. Did you mean corner?",
            "pieces/Interface.xml(3): There is no colour golden", "prefabs/Odd.doc(1): The game reads no .doc files",
            "prefabs/Torn.xml(3): This is not well-formed XML");
        Write("pieces/Interface.xml", "<Atlas name=\"Interface\" />");
        File.Delete(Path.Combine(Source, "pieces/Icons.xml"));
        File.Delete(Path.Combine(Source, "prefabs/Odd.doc"));
        File.Delete(Path.Combine(Source, "prefabs/Torn.xml"));
        Write("lua/Torn.lua", "x = 1\ny = = 2");
        Build("lua/Torn.lua(2): unexpected symbol", "prefabs/Torn.png(1): This is no picture that can be read");
        Assert.Equal(before, Output().Keys.Order());
    }

    [Fact]
    public void A_table_that_cant_be_read_is_told_without_the_rows_that_refer_to_it()
    {
        Write("tables/STAGE.csv", "STAGE_IDX,FIELD_NAME\n1,Yard\n2");
        Write("tables/STAGE_MONSTER.csv", "STAGE_IDX\n1");
        Build("tables/STAGE.csv(3): This row has 1 cells for 2 columns");

        Write("unit/Beasts.xml", "<Units><Unit model=\"7\" figure=\"Capling\" /></Units>");
        Write("tables/B_JOB.csv", "JOB_IDX,MODEL_IDX_NAME\n1,7\n2,8\n7,\n8,0\n3,Cap");
        Write("tables/B_JOB.ods", "1,2\n3");   // an office program's own file beside the table
        Write("tables/GUID.csv", "GUKEY,GUIDX\nCap,7");
        Build("tables/B_JOB.csv(3): MODEL_IDX_NAME: no <Unit> in content/unit has the model 8",
            "tables/B_JOB.csv(5): JOB_IDX: no <Unit> in content/unit has the model 8",
            "tables/STAGE.csv(3): This row has 1 cells for 2 columns");
    }

    [Fact]
    public void Files_with_the_same_content_are_checked_at_the_same_time()
    {
        var cache = new Cache(Path.Combine(Target, "cache"));
        for (var round = 0; round < 200; round++)
            Parallel.For(0, 4, _ => Assert.Empty(cache.Get([$"{round}"], () => [])));
    }

    [Fact]
    public void Bundles_that_need_each_other_and_names_used_twice_are_refused()
    {
        Write("other/Lid.xml", """<Layout name="Lid"><Object name="A" use="Slot" /></Layout>""");
        Write("prefabs/Lidded.xml", """<Layout name="Lidded"><Object name="A" use="Lid" /></Layout>""");
        Build("These bundles need each other: other, prefabs, other");
        File.Delete(Path.Combine(Source, "prefabs/Lidded.xml"));
        Write("pieces/Slotted.xml", """<Layout name="Slotted"><Object name="A" use="Slot" /></Layout>""");
        Build("pieces/Slotted.xml(1): Slot lies in the bundle prefabs, which isn't there yet when the program starts");
        File.Delete(Path.Combine(Source, "pieces/Slotted.xml"));
        Write("prefabs/more/Slot.xml", """<Layout name="Slot" />""");
        Build("has the same name");
    }

    [Fact]
    public void Where_one_can_walk_comes_out_of_the_triangles_of_a_place()
    {
        Write("yard/Slab.xml",
            """<Model name="Slab"><Part><Block size="10 1 10" at="0 -0.5 0" /><Repeat count="5" by="1 0 0"><Tuft thin="true" from="-2 0 3" by="-2 0.6 3" to="-2 1 3" size="0.1 0.1" /></Repeat></Part></Model>""");
        Write("yard/Wall.xml", """<Model name="Wall"><Part><Block size="1 2 6" at="0 1 0" /></Part></Model>""");
        Write("yard/Yard.xml",
            """<Layout name="Yard"><Object name="Ground" use="Slab" /><Object name="Wall" use="Wall" at="0 0 -2" /></Layout>""");
        Write("yard/YardWays.xml", """<Ways name="YardWays" place="Yard" on="Ground" from="3 0 0" />""");
        Build();
        Bundles.OpenBuiltIn(Path.Combine(Target, ContentBuild.BuiltInFile));
        var bundle = Bundles.Open("yard", Path.Combine(Target, "ab", Manifest().filesInfos!.Single(f => f.name == "yard").hash!));
        new SceneObject("Ways").AddComponent<NavGround>().Mesh = bundle.Load<NavMesh>("YardWays");
        var path = new NavPath();
        Assert.True(Navigation.FindPath(new(-2, 0, -3), new(2, 0, -3), path) && path.Corners.ToArray().Any(c => c.Z > 1),
            "The wall is in the way");
        Assert.False(Navigation.Raycast(new(-3, 0, 3), new(3, 0, 3), out _), "Grass is in the way");
        Bundles.Reset();

        Write("yard/YardWays.xml", """<Ways name="YardWays" place="Yard" on="Grund" from="3 0 0" />""");
        Build("yard/YardWays.xml(1): Yard has no object Grund");
    }
}
