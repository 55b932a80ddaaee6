using System.Numerics;

namespace Larkfield.Tests.Field;

/// <summary>Tests what all visual objects have in common: cached animation parameters, timed actions and
/// attachments.</summary>
public class VisualObjectTests : UnitModelTest
{
    static readonly int color = ShaderProperty.Id("_Color");
    static readonly Vector4 red = new(1, 0, 0, 1), blue = new(0, 0, 1, 1);

    static IXShaderConfig Tint(Vector4 to, int priority, float seconds = 1) => new CShaderColorEffectPreset
    {
        model = new()
        {
            NAME = "_Color", PRIORITY = priority, ITEMS = [new() { color = to }, new() { color = to, duration = seconds }]
        },
    };

    static Vector4? TintOf(ModelRenderer renderer) => renderer.Properties?.TryGet(color, out var value) == true ? value : null;

    static SceneObject Template(string name) => new(name, new SceneObject("Templates", active: false));

    [Fact]
    public void Floats_wait_for_the_model_and_then_move_after_their_delay_and_within_their_time()
    {
        var hero = Request(Hero, FirstGear);
        hero.SetAnimFloat(Hash("BattleMode"), 0.4f, 0);
        FinishLoading();
        Assert.Equal(0.4f, hero.GetBlendAnim("BattleMode"));

        hero.SetAnimFloat(Hash("BattleMode"), 1, 1);
        hero.SetAnimFloatDelay(Hash("Vertical"), 1, 0.75f);
        Play(30);
        Assert.Equal(0.7f, hero.GetBlendAnim("BattleMode"), 0.02f);
        Assert.Equal(0, hero.GetBlendAnim("Vertical"));
        Play(35);
        Assert.Equal((1, 1, false), (hero.GetBlendAnim("BattleMode"), hero.GetBlendAnim("Vertical"), hero.UpdateFrame()));
    }

    [Fact]
    public void A_trigger_that_no_state_uses_is_reset_a_step_later_unless_it_was_set_again()
    {
        var hero = Build(Hero, FirstGear);
        var seen = new List<bool>();
        foreach (var sets in (bool[])[true, true, false])
        {
            if (sets)
                hero.SetAnimTrigger(Hash("Attack"));
            hero.UpdateFrame();
            seen.Add(hero.animator!.GetBool("Attack"));
        }
        Assert.Equal([true, true, false], seen);
    }

    [Fact]
    public void A_unit_grows_and_shakes_and_is_then_as_it_was()
    {
        var (unit, skill) = (Build(Monster), new XContext());
        unit.ApplyScaleWork(new() { SCALE = new(2), TRANSITION_DURATION = 0.2f, DURATION = 9 }, skill);
        unit.ApplyShakeWork(new() { LINK_DURATION = false, DURATION = 1, FREQUENCY = 0.5f, DISTANCE = Vector3.UnitX }, skill);
        Play(29);
        unit.ApplyShakeWork(new() { DISTANCE = Vector3.UnitY }, skill);
        skill.setEnd();
        Assert.Equal(new Vector3(2), unit.rt!.LocalScale);
        Play();
        Assert.Equal(Vector3.One, unit.rt.LocalScale);
        Assert.True(Vector3.Distance(Vector3.UnitX, unit.rtRotation!.LocalPosition) < 0.02f);
        Play(35);
        Assert.Equal((Vector3.Zero, false), (unit.rtRotation.LocalPosition, unit.UpdateFrame()));
    }

    [Fact]
    public void A_tint_gives_way_to_one_of_its_priority_but_not_to_a_lower_one_and_leaves_no_trace()
    {
        var unit = Build(Monster);
        var (first, weaker, equal) = (new XContext(), new XContext(), new XContext());
        unit.XApplyShaderWork(Tint(red, 5), first);
        unit.XApplyShaderWork(Tint(blue, 4), weaker);
        Play(3);
        Assert.Equal((red, false, true), (TintOf(SkinOf(unit)), first.isEnd, weaker.isEnd));

        unit.XApplyShaderWork(Tint(blue, 5), equal);
        Play(3);
        Assert.Equal((blue, true), (TintOf(SkinOf(unit)), first.isEnd));
        Play(70);
        Assert.Equal((null, true), (TintOf(SkinOf(unit)), equal.isEnd));
        Assert.Equal(Vector4.One, SkinOf(unit).Material!.GetColor(color));
    }

    [Fact]
    public void An_override_lasts_until_its_last_lock_is_removed_and_others_stay()
    {
        var renderer = Shapes.Create(Shapes.Cube).GetComponent<MeshRenderer>()!;
        var cache = RendererCache.Get(renderer)!;
        cache.AddLock(color);
        cache.AddLock(color);
        cache.SetColor(color, red);
        cache.SetFloat(MotiveConst._Alpha, 0.5f);
        // `_Alpha` was never locked, so removing a lock must not reset its value.
        cache.RemoveLock(MotiveConst._Alpha);
        cache.RemoveLock(color);
        Assert.Equal(red, TintOf(renderer));
        cache.RemoveLock(color);
        Assert.Equal((null, Vector4.One, 0.5f), (TintOf(renderer), cache.GetColor(color), cache.GetFloat(MotiveConst._Alpha)));
        RendererCache.GetAndClear(renderer);
        Assert.Null(renderer.Properties);
    }

    [Fact]
    public void A_child_follows_its_pivot_and_goes_back_to_the_pool_while_the_unit_is_hidden()
    {
        var unit = Request(Monster);
        var made = new List<SceneObject>();
        var child = unit.Insert3At(Root, "Pivot/Top", new PooledBattlePrefabMgr(Template("Stars"), false), asChild: true);
        child.SetOnCreate(made.Add);
        Assert.Empty(made);
        FinishLoading();
        var left = (NoChild)unit.Insert3At(Root, "Pivot/Top", new NormalBattlePrefabMgr(Template("Puff"), false), asChild: false);
        var top = left.go!.Transform.Position;
        unit.SetPosition3(new(3, 0, 0));
        Assert.Equal((top + new Vector3(3, 0, 0), top), (made[0].Transform.Position, left.go.Transform.Position));

        unit.SetHide(true);
        Assert.True(made[0].Alive() && !made[0].ActiveInHierarchy);
        unit.SetHide(false);
        FinishLoading();
        Assert.Equal([made[0], made[0]], made);
        unit.Destroy();
        Assert.True(child.isEnd && made[0].Alive() && !left.isEnd);
        Assert.Same(ZManagedGameObjectBase.dummy, unit.Insert3At(Root, "", new NormalBattlePrefabMgr(made[0], false), true));
    }

    [Fact]
    public void A_template_object_asks_for_its_model_when_first_shown_and_finds_pivots_by_name_path_or_centre()
    {
        var template = Template("Trap");
        var (tip, middle) = (new SceneObject("Tip", template), new SceneObject("Middle", template));
        var shortcut = template.AddComponent<ShortCutAtPreset>();
        (shortcut.atName, shortcut.tr) = ("Pivot_Center", middle.Transform);
        var trap = new ZManagedGameObject("Trap", Root, new NormalBattlePrefabMgr(template, false), Manager, false, false);
        Assert.Same(trap.rtActive, trap.FindPivot(tip.Name));

        trap.SetHide(false);
        trap.SetPosition3(new(1, 2, 3));
        Assert.Equal(("Tip", "Middle"), (trap.FindPivot("Tip")!.Name, trap.FindPivot("Nowhere")!.Name));
        var pivot = trap.FindPivot2("Tip");
        var last = pivot.position;
        trap.Destroy();
        Assert.Equal((new Vector3(1, 2, 3), last), (last, pivot.position));
        Assert.Empty(Root.Object.Children);
    }

    [Fact]
    public void A_screen_shows_a_hero_on_its_own_layer_in_the_finest_detail_only()
    {
        var stage = new SceneObject("Stage", active: false) { Layer = MotiveConst.LAYER_UI_UNIT };
        var display = stage.AddComponent<UnitLoadController>();
        (display.UNIT_IDX, display.EQUIP_IDX, display.RIDE_IDX) = (Hero, FirstGear, Ride);
        display.Object.SetActive(true);
        FinishLoading();
        Step(5);
        Assert.All(display.Object.GetComponentsBelow<Transform>(),
            part => Assert.Equal(MotiveConst.LAYER_UI_UNIT, part.Object.Layer));
        var drawn = display.zu!.gameObject!.GetComponentsBelow<MeshRenderer>().FindAll(renderer => renderer.IsActiveAndEnabled);
        Assert.Equal(["Skin0"], drawn.OfType<SkinnedMeshRenderer>().Select(skin => skin.Name));
        Assert.Equal(drawn.Count, drawn.DistinctBy(renderer => renderer.Mesh).Count());

        display.Object.SetActive(false);
        Assert.Empty(display.Object.Children);
        Assert.Empty(Errors);
    }
}
