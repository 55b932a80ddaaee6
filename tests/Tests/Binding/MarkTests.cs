/*
 * Checks that red dots and "new" marks follow the numbers kept in `CountChecker`. xUnit builds a
 * new instance for each test, so the constructor zeroes the counters and registers a Lua script as
 * a bundle before the test shows its layout, and `Dispose` undoes both. The counters and the
 * bundle table are static and would otherwise carry over into the next test. A test sets a count,
 * has the checker look again and compares which objects are active.
 */
namespace Larkfield.Tests.Binding;

public sealed class MarkTests : BindingTest
{
    public MarkTests()
    {
        ResetCounters();
        // Climbs from the output folder to the first parent that holds global.json. At the root
        // `GetDirectoryName` returns null, and `Path.Combine` then throws, so the search can't
        // loop forever.
        var folder = AppContext.BaseDirectory;
        while (!File.Exists(Path.Combine(folder, "global.json")))
            folder = Path.GetDirectoryName(folder)!;
        var script = File.ReadAllBytes(Path.Combine(folder, "content", "lua", "RedIconChecker.lua"));
        VLAssetBundleManager.AssetBundles["lua"] =
            new(new Bundle("lua", [new("RedIconChecker.lua", "text", script)], (_, _) => null));
    }

    public override void Dispose()
    {
        ResetCounters();
        VLAssetBundleManager.AssetBundles.Remove("lua");
        base.Dispose();
    }

    // Resets the counters of the red dots, because other tests may have changed them.
    static void ResetCounters()
    {
        foreach (var counter in new[] { "ACHIEVE_CNT", "MISSION_CNT", "POST_CNT" })
            CountChecker.setCount(counter, 0);
    }

    [Fact]
    public void A_red_dot_shows_while_something_waits()
    {
        MainDataManager.RegisterLUAType<UserInfoDataManager>();   // The game does this when it starts.
        MainDataManager.userInfoMgr ??= new();
        Show("""
            <Layout name="L">
              <Object name="Quests"><VLDotChecker CheckType="QUEST_MENU" DotLayer="Quests/Dot" UpdateAnyCase="true" /><Object name="Dot" /></Object>
              <Object name="Menu"><VLDotChecker CheckType="NONE" DotLayer="Menu/Dot" beCheckedByAnyCase="true" UpdateAnyCase="true" /><Object name="Dot" /></Object>
            </Layout>
            """);
        Step(30);
        Assert.Equal((false, false), (Find("Quests/Dot").ActiveSelf, Find("Menu/Dot").ActiveSelf));
        CountChecker.setCount("MISSION_CNT", 2);
        Get<VLDotChecker>("Quests").CheckDotLua();
        // The check does not switch the dot at once; the change arrives during the steps that
        // follow.
        Assert.False(Find("Quests/Dot").ActiveSelf);
        Step(30);
        Assert.Equal((true, true), (Find("Quests/Dot").ActiveSelf, Find("Menu/Dot").ActiveSelf));
        CountChecker.setCount("MISSION_CNT", 0);
        Shown.SetActive(false);
        Shown.SetActive(true);
        Step(30);
        Assert.Equal((false, false), (Find("Quests/Dot").ActiveSelf, Find("Menu/Dot").ActiveSelf));
        Assert.Empty(Errors);
    }

    [Fact]
    public void A_mark_shows_above_a_number()
    {
        Show("""
            <Layout name="L"><NewIconChecker CheckKey="POST_CNT" NewCheckCount="1" NewIconLayer="Mark" /><Object name="Mark" />
              <Object name="Icon"><Sprite /><TweenAlpha from="0.2" enabled="false" /><UIAnimationController /></Object>
              <Object name="Moving"><NewIconCheckerPinpong OriginIconLayer="Icon" NewIconLayer="Moving/New" /><Object name="New" /></Object></Layout>
            """);
        Assert.Equal((false, false), (Find("Mark").ActiveSelf, Find("Moving/New").ActiveSelf));
        // A count of 1 only equals `NewCheckCount`, so "Mark" stays off; 2 exceeds it and turns
        // the mark on. The pinpong checker has no such threshold here and also starts the icon's
        // tween.
        CountChecker.setCount("POST_CNT", 1);
        Get<NewIconChecker>().checkNew();
        Get<NewIconCheckerPinpong>().checkNew();
        Assert.Equal((false, true, true),
            (Find("Mark").ActiveSelf, Find("Moving/New").ActiveSelf, Get<TweenAlpha>("Icon").Enabled));
        CountChecker.setCount("POST_CNT", 2);
        Get<NewIconChecker>().checkNew();
        Assert.True(Find("Mark").ActiveSelf);
    }
}
