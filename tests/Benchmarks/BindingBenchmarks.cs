using System.Globalization;
using System.Text;

namespace Larkfield.Benchmarks;

public static class BindingBenchmarks
{
    sealed class Hero
    {
        public string NAME = "", TITLE = "", GUILD = "", CLASS = "", PORTRAIT = "any", GRADE = "framed",
            EMBLEM = "any", STATE = "";
        public int LEVEL, TIER, WINS, LOSSES;
        public long GOLD, POWER, EXP;
        public float LIFE, MANA, RAGE;
        public bool IS_NEW { get; set; }
        public string DP_RANK { get; set; } = "";
    }

    static Hero Make(int seed) => new()
    {
        NAME = "종달새" + seed, TITLE = "기사" + seed, GUILD = "등불" + seed, CLASS = "검사" + seed, STATE = seed % 2 == 0
            ? "online" : "away",
        PORTRAIT = seed % 2 == 0 ? "any" : "framed", GRADE = seed % 2 == 0 ? "framed" : "any",
        LEVEL = seed, TIER = seed + 1, WINS = seed * 3, LOSSES = seed * 5, GOLD = 1234567 + seed, POWER = 765432 + seed,
        EXP = 99887766 + seed,
        LIFE = seed % 10 / 10f, MANA = 0.5f + seed % 2 / 4f, RAGE = 0.25f, IS_NEW = seed % 2 == 0, DP_RANK = "#" + seed,
    };

    static readonly (string Member, string Widget, string Settings)[] fields =
    [
        ("NAME", "Label", ""), ("TITLE", "Label", ""), ("GUILD", "Label", ""), ("CLASS", "Label", ""), ("DP_RANK", "Label", ""),
        ("LEVEL", "Label", ""), ("TIER", "Label", ""), ("WINS", "Label", ""), ("LOSSES", "Label", ""),
        ("GOLD", "Label", "format='{0:#,0}'"), ("POWER", "Label", "format='{0:#,0}'"), ("EXP", "Label", "format='{0:#,0}'"),
        ("PORTRAIT", "Sprite", ""), ("GRADE", "Sprite", ""), ("EMBLEM", "Sprite", ""),
        ("LIFE", "Slider", ""), ("MANA", "Slider", ""), ("RAGE", "Slider", ""),
        ("IS_NEW", "UIDisplayer DisplayConditions='True'", ""), ("STATE", "UIDisplayer HideConditions='away'", ""),
    ];

    static string SlotLayout => "<Layout name='Hero'><DataMapper />" + string.Concat(fields.Select((f, i) =>
        $"<Object name='F{i}'><{f.Widget} /><PropertyMapper {(f.Member is "IS_NEW" or "DP_RANK" ? "property_name2" : "property_name")}='{f.Member}' {f.Settings} /></Object>")) + "</Layout>";

    sealed class Source : ILayoutSource
    {
        public SceneObject? FindTemplate(string name) => null;
        public object? FindAsset(Type type, string name) => null;
    }

    static SceneObject Begin()
    {
        World.Reset();
        TypeTable.Add(typeof(DataMapper).Assembly);
        Atlas.Default = new Atlas("Any", new Texture("Any", 64, 64, TextureFormat.Color),
            [new("any", 0, 0, 64, 64), new("framed", 0, 0, 64, 64, 8, 8, 8, 8)]);
        MainDataManager.instance = null;
        new SceneObject("Hub").AddComponent<MainDataManager>();
        var root = new SceneObject("UI Root");
        root.AddComponent<UIRoot>();
        root.AddComponent<Panel>();
        return root;
    }

    // Fills the slot without data binding, to measure what data binding costs.
    static Action<Hero> ByHand(SceneObject slot)
    {
        var labels = slot.Children.Take(12).Select(c => c.GetComponent<Label>()!).ToArray();
        var sprites = slot.Children.Skip(12).Take(3).Select(c => c.GetComponent<Sprite>()!).ToArray();
        var sliders = slot.Children.Skip(15).Take(3).Select(c => c.GetComponent<Slider>()!).ToArray();
        var (isNew, isHere) = (slot.Children[18], slot.Children[19]);
        var plain = CultureInfo.InvariantCulture;
        return hero =>
        {
            (labels[0].text, labels[1].text, labels[2].text, labels[3].text, labels[4].text) =
                (hero.NAME, hero.TITLE, hero.GUILD, hero.CLASS, hero.DP_RANK);
            (labels[5].text, labels[6].text) = (hero.LEVEL.ToString(plain), hero.TIER.ToString(plain));
            (labels[7].text, labels[8].text) = (hero.WINS.ToString(plain), hero.LOSSES.ToString(plain));
            (labels[9].text, labels[10].text, labels[11].text) =
                (hero.GOLD.ToString("N0", plain), hero.POWER.ToString("N0", plain), hero.EXP.ToString("N0", plain));
            (sprites[0].spriteName, sprites[1].spriteName, sprites[2].spriteName) = (hero.PORTRAIT, hero.GRADE, hero.EMBLEM);
            (sliders[0].value, sliders[1].value, sliders[2].value) = (hero.LIFE, hero.MANA, hero.RAGE);
            isNew.SetActive(hero.IS_NEW);
            isHere.SetActive(hero.STATE != "away");
        };
    }

    [Measure("binding slot")]
    public static void BindSlot()
    {
        var root = Begin();
        var slot = LayoutBuilder.Build(new("slot.xml", SlotLayout), new Source()).Instantiate(root);
        var mapper = slot.GetComponent<DataMapper>()!;
        var byHand = ByHand(slot);
        var heroes = Enumerable.Range(0, 64).Select(Make).ToArray();
        var next = 0;
        Bench.Against("binding a slot of 20 fields, beside code",
            () => 1000 * Bench.Work(() => mapper.setData(heroes[next++ & 63]), 1000),
            () => 1000 * Bench.Work(() => byHand(heroes[next++ & 63]), 1000), 3, "µs");
        Bench.Beside("binding a slot again, unchanged", () => 1000 * Bench.Work(mapper.reloadData, 1000), 0.55,
            Yardstick.Steps, "µs");
        Bench.Within("binding memory of an unchanged slot", Bench.Allocated(mapper.reloadData), 0.5, "bytes");
    }

    [Measure("binding list")]
    public static void Scroll()
    {
        var root = Begin();
        VLAssetBundleManager.AssetBundles["prefabs"] =
            new(new Bundle("prefabs", [new("Hero.xml", "layout", Encoding.UTF8.GetBytes(SlotLayout))], (_, _) => null));
        var screen = LayoutBuilder.Build(new("list.xml", """
            <Layout name="L"><Object name="View"><Panel clipping="Hard" baseClipRegion="0 0 300 600" /><ScrollView />
              <Object name="Grid"><UIGrid maxPerLine="1" cellWidth="280" cellHeight="60" /><RollingGridMapper child_key="Hero" pool_size="14" sortKey_field="NONE" sortKey_property="NONE" /></Object></Object></Layout>
            """), new Source()).Instantiate(root);
        var list = screen.GetComponentBelow<RollingGridMapper>()!;
        var view = screen.GetComponentBelow<ScrollView>()!;
        list.setData(Enumerable.Range(0, 10_100).Select(Make).ToList(), false);
        void ScrollTenRows(int from)
        {
            view.MoveRelative(new(0, 60 * from, 0));
            for (var row = 0; row < 10; row++)
                view.MoveRelative(new(0, 60, 0));
            view.MoveRelative(new(0, -60 * (from + 10), 0));
        }

        Bench.Against("binding scroll at row 10,000, beside row 20", () => 1000 * Bench.Work(() => ScrollTenRows(10_000), 100),
            () => 1000 * Bench.Work(() => ScrollTenRows(20), 100), 1.3, "µs");
        VLAssetBundleManager.AssetBundles.Remove("prefabs");
    }
}
