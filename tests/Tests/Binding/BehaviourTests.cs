/*
 * Tests small components one by one: each test shows a layout or builds a `SceneObject`, triggers
 * the component, advances frames with `Step` where time matters, and checks the object. Objects
 * built by hand often start inactive, so that all their settings are in place before the component
 * is first enabled. Sounds aren't listened to; the names asked for are collected in `played`
 * through the static hook `SoundGroups.Asked`. That hook and the static screen setting are reset
 * in `Dispose`.
 */
using System.Numerics;

namespace Larkfield.Tests.Binding;

/// <summary>Tests small components that only affect their own object.</summary>
public sealed class BehaviourTests : BindingTest
{
    readonly List<string> played = [];

    /// <summary>
    /// Must run before a layout is shown, since a sound with the trigger "WhenEnabled" is asked for
    /// as soon as its object appears.
    /// </summary>
    public BehaviourTests() => SoundGroups.Asked = played.Add;

    public override void Dispose()
    {
        SoundGroups.Asked = null;
        LocalSettingScript.S_IPHONEX_SCREEN_HALF_WIDTH = 0;
        base.Dispose();
    }

    /// <summary>
    /// One click includes press and release, so each of these triggers sounds once. A disabled
    /// button stays silent on a click, but "WhenEnabled" has already sounded when the layout
    /// appeared. "Custom" waits for a call from code.
    /// </summary>
    [Theory]
    [InlineData("OnClick", true, 1)]
    [InlineData("OnClick", false, 0)]
    [InlineData("OnPress", true, 1)]
    [InlineData("OnRelease", true, 1)]
    [InlineData("WhenEnabled", false, 1)]
    [InlineData("Custom", true, 0)]
    public void Sounds_are_played_at_their_moment(string trigger, bool usable, int expected)
    {
        Show($"<Layout name='L'><Object name='B'><Widget width='100' height='50' /><Button isEnabled='{usable}' /><UIPlayGroupSound m_AudioName='tap' trigger='{trigger}' /></Object></Layout>");
        Click("B");
        Assert.Equal(expected, played.Count);
    }

    [Fact]
    public void Hovering_sounds_once_until_the_pointer_has_left()
    {
        Show("<Layout name='L'><UIPlayGroupSound m_AudioName='over' trigger='OnMouseOver' /></Layout>");
        foreach (var isOver in new[] { true, true, false, true })
            Get<UIPlayGroupSound>().OnHover(isOver);
        // The second `true` in a row is ignored, and `false` makes the sound ready again, so the
        // four calls give two sounds.
        Assert.Equal(2, played.Count);
    }

    [Fact]
    public void Rows_are_numbered_as_they_come()
    {
        for (var i = 0; i < 3; i++)
            Show("<Layout name='Rank'><Label /><RankOrderController RankUI='Rank' /></Layout>");
        // Other objects may already lie under `UI`, and the rows count them too. With 2 others the
        // labels read 3, 4 and 5, and subtracting 2 gives 1, 2 and 3.
        var others = UI.Children.Count - 3;
        Assert.Equal([1, 2, 3], UI.Children.Skip(others).Select(c => int.Parse(Texts(c)) - others));
        Assert.Equal("Rank_" + UI.Children.Count, UI.Children[^1].Name);
    }

    [Fact]
    public void A_popup_comes_back_onto_the_screen()
    {
        Show("<Layout name='L'><Object name='Tip' at='600 300' active='false'><Widget width='100' height='80' pivot='BottomLeft' /><InCameraController /></Object></Layout>");
        Find("Tip").SetActive(true);
        Find("Tip").SetActive(false);
        Find("Tip").SetActive(true);
        // The popup would reach from 600 to 700 across and from 300 to 380 up, so it moves by its
        // own size: 600 - 100 and 300 - 80. Showing it a second time must not move it again, to
        // 400 and 140.
        Assert.Equal(new Vector3(500, 220, 0), Find("Tip").Transform.LocalPosition);
    }

    [Fact]
    public void Long_screens_show_a_little_more()
    {
        var camera = World.Find("UI Camera")!.GetComponent<Camera>()!;
        var tall = camera.Object.AddComponent<IPhoneXCam>();
        Assert.Equal((1, 1), (camera.OrthographicSize, tall.GetOrhSize(1)));
        LocalSettingScript.S_IPHONEX_SCREEN_HALF_WIDTH = 100;
        // The component reads the setting when it is enabled, so it has to be switched off and on
        // to notice the new value.
        tall.Enabled = false;
        tall.Enabled = true;
        Assert.Equal((1.03f, -0.05f), (camera.OrthographicSize, camera.Transform.Position.Y));
    }

    [Fact]
    public void A_text_floats_up_and_takes_its_parent_along()
    {
        Show("<Layout name='L'><Object name='Hit'><Object name='Text'><TextUp speed='60' delay='0.1' time='0.5' destroyOnEnd='false' /></Object></Object></Layout>");
        // Kept in a variable because the object is destroyed by the end of the test and is then
        // only asked whether it is alive.
        var hit = Find("Hit");
        Step(5);
        Assert.Equal(0, Find("Hit/Text").Transform.LocalPosition.Y);
        Step(20);
        // If a frame lasts 1/60 s, 25 frames are 0.42 s. Without the delay of 0.1 s that leaves
        // 0.32 s, and at a speed of 60 about 19 units.
        Assert.InRange(Find("Hit/Text").Transform.LocalPosition.Y, 15, 25);
        Step(20);
        Assert.False(hit.Alive());
    }

    [Fact]
    public void Models_have_another_size_on_the_hero_screen()
    {
        var model = new SceneObject("Model");
        // `ScaleForUI` sits on a child but changes the scale of its parent, the model.
        new SceneObject("Scale", model, active: false).AddComponent<ScaleForUI>().Scale_for_UI = 2;
        model.Children[0].SetActive(true);
        Assert.Equal(1, model.Transform.LocalScale.X);
        var screen = new SceneObject("Heroes");
        screen.AddComponent<ChangeHeroConfigUI>();
        model.SetParent(screen);
        // Moving the model to another parent doesn't resize it by itself here; the call looks for
        // `ChangeHeroConfigUI` above the model and applies the factor 2.
        model.Children[0].GetComponent<ScaleForUI>()!.ChangeLocalScale();
        Assert.Equal(2, model.Transform.LocalScale.X);
        Assert.True(Shader.IsGlobalKeywordOn("DEFAULTSH_OFF"));
        screen.Destroy();
        // The keyword is global, so it must go together with the screen, or everything drawn
        // afterwards would keep it.
        Assert.False(Shader.IsGlobalKeywordOn("DEFAULTSH_OFF"));
    }

    [Fact]
    public void A_start_animation_counts_while_it_plays()
    {
        var alone = new SceneObject("Alone");
        alone.AddComponent<StartAnimController>();
        // Without a clip there is nothing to wait for: the object goes at once and leaves the
        // count at 0.
        Assert.Equal((false, 0), (alone.Alive(), StartAnimController.count));

        var show = new SceneObject("Show", active: false);
        show.AddComponent<StartAnimController>();
        var player = show.AddComponent<ClipPlayer>();
        player.clip = new AnimationClip { length = 1.5f };
        var done = 0;
        show.GetComponent<StartAnimController>()!.onAnimDone = () => done++;
        show.SetActive(true);
        // The clip lasts 1.5 s, or 90 frames at 60 per second. It still plays after 60 frames and
        // is over after 150.
        Step(60);
        Assert.Equal((1, 0), (StartAnimController.count, done));
        Step(90);
        Assert.Equal((0, 1, false), (StartAnimController.count, done, show.Alive()));
    }

    [Fact]
    public void Hints_go_some_time_after_the_last_layout()
    {
        Show("""
            <Layout name="L"><VLDelayHideChecker DetectTargets="Grid" toggleObjects="Hint,Fading" />
              <Object name="Grid"><UIGrid /></Object><Object name="Hint" active="false" /><Object name="Fading"><Widget /><TweenAlpha duration="0.2" enabled="false" /></Object></Layout>
            """);
        var grid = Get<UIGrid>("Grid");
        grid.Reposition();
        Assert.True(Find("Hint").ActiveSelf);
        Step(30);
        // A new layout restarts the wait. 50 frames later, 80 after the first layout, the hint is
        // still there; another 30 frames later it is gone.
        grid.Reposition();
        Step(50);
        Assert.True(Find("Hint").ActiveSelf);
        Step(30);
        // An object with a `TweenAlpha` is faded out and stays active, while one without it is
        // switched off.
        Assert.Equal((false, true, 0f), (Find("Hint").ActiveSelf, Find("Fading").ActiveSelf, Get<Widget>("Fading").alpha));
    }

    [Fact]
    public void Things_can_show_later()
    {
        Show("""
            <Layout name="L"><Object name="A"><VLDelayDisplayer DelayTime="0.5" targetObject="Late" path="L/Far" /></Object>
              <Object name="B"><VLDelayDisplayer triger_disable="true" show="false" targetObject="Until" /></Object>
              <Object name="Late" /><Object name="Far" /><Object name="Until" /></Layout>
            """);
        // Targets that are to be shown later are hidden at the start. "Until" has `show="false"`
        // and therefore stays visible until "B" is disabled.
        Assert.Equal((false, false, true), (Find("Late").ActiveSelf, Find("Far").ActiveSelf, Find("Until").ActiveSelf));
        Step(40);
        Find("B").SetActive(false);
        Assert.Equal((true, true, false), (Find("Late").ActiveSelf, Find("Far").ActiveSelf, Find("Until").ActiveSelf));
    }

    [Fact]
    public void A_long_line_runs_slower_through_its_panel()
    {
        Show("""
            <Layout name="L"><Panel clipping="Hard" baseClipRegion="0 0 200 40" />
              <Object name="Text"><Label text="0123456789" fontSize="20" pivot="Left" /><TweenPosition enabled="false" /><VLLabelScroll UIPanel="L" SetOnEnable="true" /></Object></Layout>
            """);
        var tween = Get<TweenPosition>("Text");
        // The panel reaches from -100 to 100. The text starts with its left edge at 100 and has
        // left completely at -200, if its ten digits are 100 units wide.
        Assert.Equal((100, -200, 3.5f), (tween.from.X, tween.to.X, tween.duration));
    }

    /// <summary>
    /// The visible area is 2 units high. At 2400 x 1080 it is 4.44 wide, so a picture that keeps
    /// 16:9 must be 2.5 high to cover it; stretched both ways, the picture takes the shape of the
    /// screen.
    /// </summary>
    [Theory]
    [InlineData(2400, 1080, false, false, 2560f / 1440)]
    [InlineData(2048, 1536, false, false, 2560f / 1440)]
    [InlineData(2048, 1536, true, true, 2048f / 1536)]
    public void A_picture_behind_the_interface_covers_the_screen(int width, int height, bool across, bool up, float shape)
    {
        Screen.SetSize(width, height);
        var quad = new SceneObject("Quad", active: false);
        var resize = quad.AddComponent<VLResizeQuad>();
        (resize.Stretch_Width, resize.Stretch_Height) = (across, up);
        quad.SetActive(true);
        var size = quad.Transform.LocalScale;
        Assert.Equal(shape, size.X / size.Y, 1e-3);
        Assert.True(size.X >= 2f * width / height - 1e-3 && size.Y >= 2 - 1e-3);
    }

    /// <summary>
    /// "WIDTH" leaves the height of 30 alone, and "HEIGHT_PADDING" takes 20 off the screen's 720.
    /// With the shape kept, 1440 x 9 / 16 gives 810.
    /// </summary>
    [Theory]
    [InlineData("", 1440, 720)]
    [InlineData("resizeType='WIDTH'", 1440, 30)]
    [InlineData("resizeType='HEIGHT_PADDING' Padding='20'", 50, 700)]
    // The screen isn't 16:9. The picture keeps its shape and covers all of it, so it is larger.
    [InlineData("IsStretch='false'", 1440, 810)]
    public void Pictures_are_as_large_as_the_screen(string settings, int width, int height)
    {
        Screen.SetSize(1440, 720);
        Step();
        Show($"<Layout name='L'><Widget width='50' height='30' /><VLResizeImage {settings} /></Layout>");
        Assert.Equal((width, height), (Get<Widget>().width, Get<Widget>().height));
    }

    [Fact]
    public void Sprites_turn_and_snap_and_large_pictures_go()
    {
        Show("<Layout name='L'><Object name='A'><Sprite spriteName='any' width='5' height='5' /><VLUISpriteRotationVerts speed='-90' angle='-350' /><VLUISpriteSizeSnap isPlayOnEnable='true' /></Object><Object name='B'><VLTextureFree /><Object name='C'><TextureWidget /></Object></Object></Layout>");
        Step(10);
        // The width of 5 snaps to the sprite's own 32. At 60 frames per second, 10 frames turn the
        // angle from -350 to -365, which must wrap to -5 instead of growing without end.
        Assert.Equal((32, true), (Get<Sprite>("A").width, Get<Sprite>("A").rotationAngle is > -20 and < 0));
        Find("B").SetActive(false);
        Assert.Null(Find("B/C").GetComponent<TextureWidget>());
    }
}
