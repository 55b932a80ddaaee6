using System.Text;

namespace Larkfield.Tests.StaticData;

/// <summary>Tests the "go to this monster" function of guides, achievements and the sources of an item.</summary>
public sealed class MonsterTraceTests : StaticDataTest
{
    readonly List<string> happened = [];

    public MonsterTraceTests()
    {
        MainDataManager.areaNpcMgr = new();
        TypeTable.Add(typeof(PopupManager).Assembly);
        var files = new[]
        {
            """<Layout name="TraceConfirmPopup"><NormalAlertMsg MsgLabel="Text" /><PopupConfirmHandler OKBtn="Ok" /><Object name="Text"><Label /></Object><Object name="Ok" /></Layout>""",
            """<Layout name="ToastAlertPopup"><ToastAlertMsg MsgLabel="Text" /><Object name="Text"><Label /></Object></Layout>""",
        }.Select(xml => new BundledFile(new LayoutFile("test.xml", xml).Name + ".xml", "layout", Encoding.UTF8.GetBytes(xml)));
        VLAssetBundleManager.AssetBundles["prefabs"] = new(new Bundle("prefabs", files, (_, _) => null));
        var popups = new SceneObject("Popups");
        foreach (var layer in (string[])["10_Background", "90_Show"])
            _ = new SceneObject(layer, popups);
        popups.AddComponent<PopupManager>();
        Step();
    }

    public override void Dispose()
    {
        MainDataManager.areaNpcMgr = null;
        PopupManager.Clear();
        MainSceneItem.Clear();
        VLSceneManager.Clear();
        VLAssetBundleManager.AssetBundles.Clear();
        base.Dispose();
    }

    [Theory]
    [InlineData(1, "해당 몬스터에게 이동하시겠습니까?", "walk to 5 in 1", "done")]
    [InlineData(2, "해당 [일반 던전]페이지로 이동하시겠습니까?", "done", "UI_Raid")]
    [InlineData(3, "해당 [싱글 던전]페이지로 이동하시겠습니까?", "done", "UI_Challenge2")]
    [InlineData(4, "해당 [정예 토벌대]페이지로 이동하시겠습니까?", "done", "곧 열립니다")]
    [InlineData(5)]
    public void The_way_depends_on_the_stage(int stage, params string[] expected)
    {
        Load("STAGE: STAGE_IDX,STAGE_TYPE; 1,NORMAL; 2,DUNGEON; 3,SINGLE; 4,HERO_RAID",
            "DISPLAY_CONDITION: SYSTEM_TYPE,CHECK_TYPE,LOCKED_STRING; HARDMODE,NEVER,곧 열립니다");
        MainDataManager.areaNpcMgr!.CURRENT_STAGE = MainDataProvider.getStageProvider()!.getInfo(1);
        MainDataProvider.getStageMonsterProvider()!.MobTraceHelper(new() { STAGE_IDX = stage, MOB_IDX = 5 }, () =>
        {
            if (TraceUtil.CheckTrace(5))
                happened.Add($"walk to 5 in {TraceUtil.STAGE_IDX}");
            happened.Add("done");
        });
        if (PopupManager.LastPopup() is { } question)
        {
            happened.Add(question.GetComponent<NormalAlertMsg>()!.MsgLabel!.text);
            question.GetComponent<PopupConfirmHandler>()!.doOk();
        }
        Assert.False(PopupManager.isPopupOn());
        happened.AddRange(MainSceneItem.sceneStack);
        happened.AddRange(PopupManager.listToast.Select(t => t.GetComponent<ToastAlertMsg>()!.MsgLabel!.text));
        Assert.Equal(expected, happened);
    }

    const int Cap = 1, Scarecrow = 2, FieldBoss = 3;

    [Theory]
    [InlineData(10, Scarecrow)]
    [InlineData(11, Cap, Scarecrow)]   // dropped by none, as gear that changes to the form for another hero
    public void An_items_source_leads_to_ordinary_monsters_that_drop_it(int item, params int[] prey)
    {
        Load("STAGE: STAGE_IDX,STAGE_TYPE; 1,NORMAL", "MONSTER: MOB_IDX,MOB_TYPE; 1,NORMAL; 2,NORMAL; 3,FIELDBOSS",
            "STAGE_MONSTER: MOB_SEQ,STAGE_IDX,MOB_IDX,DROP_REWARD_IDX; 1,1,1,7; 2,1,2,8; 3,1,3,8",
            "DROP_REWARD: DROP_REWARD_IDX,REWARD_TYPE,REWARD_VALUE; 7,ITEM,12; 7,GLD,10; 8,ITEM,10");
        MainDataManager.areaNpcMgr!.CURRENT_STAGE = MainDataProvider.getStageProvider()!.getInfo(1);
        var page = new SceneObject("Page");
        page.AddComponent<DataMapper>().setData(new rk.Item { ITEM_IDX = item });
        var source = new SceneObject("Source", page).AddComponent<ListSourceController>();
        Assert.True(source.enterStage(new() { SYSTEM_TYPE = "FIELD_NORMAL", SYSTEM_KEY = 1 }));
        Assert.Equal(prey, new[] { Cap, Scarecrow, FieldBoss }.Where(TraceUtil.CheckTrace));
    }
}
