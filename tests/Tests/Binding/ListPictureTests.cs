/*
 * Renders the scene "Lists" in an offscreen window and saves it twice, at the start and at the end
 * of the bag's scroll range. The constructor opens the built content, then creates the managers,
 * loads the tables and gives the player some money, as the scene draws from all of these. Much of
 * that state is static, so Dispose has to reset it for the tests that follow.
 */
using rk;
using Larkfield.Tests.Engine;
using Larkfield.Tests.Screens;
using Larkfield.Tests.State;
using Larkfield.Tests.StaticData;

namespace Larkfield.Tests.Binding;

/// Draws lists with the game's real items, into build/pictures. Look at them when you have changed a slot.
public sealed class ListPictureTests : EngineTest
{
    /// <summary>
    /// Field initializers run before the base constructor, so the window exists before any engine
    /// setup.
    /// </summary>
    readonly GameWindow window = new("Lists", 1280, 720, "offscreen");
    readonly string folder = Directory.CreateTempSubdirectory("larkfield-lists-").FullName;

    public ListPictureTests()
    {
        BuiltContent.Open();
        MainDataManager.instance = null;
        new SceneObject("Hub").AddComponent<MainDataManager>();
        new SceneObject("Data").AddComponent<MainDataProvider>();
        // Passes each table as its file name without extension, a colon and the file's text.
        StaticDataTest.LoadInto(folder, [.. Directory.GetFiles(Path.Combine(BuiltContent.Root, "content", "tables")).Select(f => $"{Path.GetFileNameWithoutExtension(f)}:{File.ReadAllText(f)}")]);
        MainDataManager.userInfoMgr = new();
        foreach (var (type, amount) in new[] { ("GLD", 1284500), ("GEM", 320) })
            MainDataManager.userInfoMgr.Hold(type, amount);
    }

    public override void Dispose()
    {
        CountChecker.setCount("ACHIEVE_CNT", 0);
        MainDataManager.userInfoMgr = null;
        MainDataProvider.Clear();
        DataProvider.Clear();
        base.Dispose();
        MainDataManager.instance = null;
        window.Dispose();
        BuiltContent.Close();
        Screen.SetSize(1280, 720);
        Directory.Delete(folder, recursive: true);
    }

    static T Get<T>(string path) where T : class => World.Find("UI Root/" + path)!.GetComponentBelow<T>(includeInactive: true)!;

    void Save(string name)
    {
        Directory.CreateDirectory(Path.Combine(BuiltContent.Root, "build", "pictures"));
        Assert.True(Screenshot.Save(Path.Combine(BuiltContent.Root, "build", "pictures", name + ".png")));
        // Checked after saving, so the picture is there to look at even when errors were logged.
        Assert.Empty(Errors);
    }

    [Fact]
    public void A_bag_of_10000_items_a_shop_and_a_tree()
    {
        CountChecker.setCount("ACHIEVE_CNT", 1);
        Scenes.LoadAdditive("Lists");
        Step(2);
        var items = MainDataProvider.getItemProvider()!.GetRows("ITEM_SPRITE <> ''");
        // Repeats the rows in turn to reach 10,000 entries, so at least one row must have a
        // sprite.
        Get<RollingGridMapper>("Bag/List").setData(Enumerable.Range(0, 10_000).Select(i => items[i % items.Count]), false);
        Get<GridMapper>("Shop/List").setData(items.Where(i => i.COST_VALUE > 0).OrderByDescending(i => i.COST_VALUE), false);
        // The price is above the 1,284,500 GLD that the player holds.
        Get<CostController>("Shop/Cost").SetCost("GLD", 2_000_000);
        ShowTree(Get<VLTreeview>("Achievements"));
        Get<VLSliderAnimation>("Achievements/Progress").Set(0.2f, 2.6f);
        Step(150);
        Save("lists");

        var bag = Get<ScrollView>("Bag/List");
        bag.verticalScrollBar!.value = 1;
        Step();
        Save("lists-end");
        // The rolling grid must reuse its slots: 40 objects serve all 10,000 entries, even at the
        // end of the list.
        Assert.Equal(40, Get<RollingGridMapper>("Bag/List").Object.Children.Count);
    }

    static void ShowTree(VLTreeview tree)
    {
        // Maps the key of a parent to its children; 0 holds the top level.
        var nodes = new Dictionary<long, List<TreeviewNode>> { [0] = [] };
        foreach (var (key, name, below) in new[] { (1, "모험", "첫걸음,숲을 지나서,산 너머"), (2, "전투", "백 번의 승리,그림자 사냥꾼,불패"), (3, "생활", "낚시꾼,요리사"), (4, "친구", "둘이서 한 걸음") })
        {
            nodes[0].Add(tree.getNewNode(key, name, null));
            // Child keys are ten times the parent's plus the index from 0, so parent 2 gets 20, 21
            // and 22. Keys stay unique up to ten children.
            nodes[key] = [.. below.Split(',').Select((n, i) => tree.getNewNode(key, key * 10 + i, n, null))];
        }
        nodes[21] = [tree.getNewNode(21, 211, "안개 늑대", null), tree.getNewNode(21, 212, "밤의 까마귀", null)];
        // Node 212 lies on the third level, below 2 and 21. It is set before the tree is built
        // from the nodes.
        VLTreeview.setFirst(212);
        tree.setMultiDepthTreeview(nodes);
    }
}
