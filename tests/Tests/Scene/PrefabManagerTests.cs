using Larkfield.Tests.Widgets;

namespace Larkfield.Tests.Scene;

public sealed class PrefabManagerTests : ScreenTest
{
    public PrefabManagerTests()
    {
        ProgramContent.DefineNames();
        PooledBattlePrefabMgr.ReleasePool();
    }

    static SceneObject Take(IBattlePrefabMgr manager)
    {
        SceneObject? taken = null;
        manager.GetInstantiated(instance => taken = instance);
        taken!.SetParent(null);
        return taken;
    }

    [Fact]
    public void Managers_of_one_template_share_its_idle_instances_and_skip_destroyed_ones()
    {
        var spark = Template("""<Layout name="Spark" />""");
        PooledBattlePrefabMgr mine = new(spark, true), others = new(spark, false);
        SceneObject lost = Take(mine), kept = Take(mine);
        mine.ReleaseInstantiated(lost);
        mine.ReleaseInstantiated(kept);
        Assert.False(kept.ActiveInHierarchy);
        lost.Destroy();

        Assert.Same(kept, Take(others));
        Assert.Equal((true, false), (kept.ActiveInHierarchy, VLHalfTexture.isMine));

        others.ReleaseInstantiated(kept);
        PooledBattlePrefabMgr.ReleasePool();
        Assert.False(kept.Alive());
        Assert.True(Take(mine).ActiveInHierarchy);
    }

    [Fact]
    public void What_lies_on_the_interface_is_never_pooled()
    {
        var manager = new PooledBattlePrefabMgr(Template("""<Layout name="Number" layer="HUD" />"""), false);
        var number = Take(manager);
        manager.ReleaseInstantiated(number);

        Assert.True(manager.isUILayer);
        Assert.False(number.Alive());
    }

    [Theory, InlineData(true), InlineData(false)]
    public void A_bullet_with_a_trail_is_hidden_at_once_and_destroyed_later(bool isPooled)
    {
        var template = Template("""
            <Layout name="Bolt"><Object name="Head"><MeshRenderer /><DelayedBullet delay="0.5" /></Object></Layout>
            """);
        IBattlePrefabMgr manager = isPooled
            ? new PooledBattlePrefabMgr(template, false)
            : new NormalBattlePrefabMgr(template, false);
        var bolt = Take(manager);
        manager.ReleaseInstantiated(bolt);
        Step(20);
        Assert.False(bolt.GetComponentBelow<ModelRenderer>()!.Enabled);

        Step(20);
        Assert.False(bolt.Alive());
    }

    [Theory, InlineData("  ", "Usual"), InlineData(" Head ", "Head")]
    public void A_template_may_ask_for_its_own_pivot(string asked, string expected)
    {
        var template = Template($"""<Layout name="Halo"><PivotAt pivotAt="{asked}" /></Layout>""");
        Assert.Equal(expected, new NormalBattlePrefabMgr(template, false).GetPivotAt("Usual"));
    }
}
