namespace Larkfield.Tests.Screens;

public sealed class ToastTests : GameTest
{
    protected override string[] Layouts =>
    [
        """<Layout name="Touchable"><ToastAlertMsg useCollider="true" /></Layout>""",
        """<Layout name="Mute" />""",
        """<Layout name="News"><AnnouncementTurn /></Layout>""",
        """<Layout name="Level"><AnnouncementTurn isUrgent="true" /></Layout>""",
        """<Layout name="Tall"><AnnouncementTurn lowerBelowMenu="50" /></Layout>""",
        """<Layout name="Brief"><AnnouncementTurn freshFor="1" /></Layout>""",
        """<Layout name="Thanks"><AnnouncementTurn waitsForField="false" /></Layout>""",
        """
        <Layout name="Refusing"><PopupConfig /><Panel />
          <Object name="Go"><Sprite width="200" height="60" /><Button /></Object>
        </Layout>
        """,
        """
        <Layout name="Fitting"><PopupConfig /><Panel />
          <Object name="Hero"><TextureWidget width="400" height="480" /><CameraView /></Object>
          <Object name="Sets" at="0 240"><Sprite width="600" height="130" /><Button /><PopupCloser /></Object>
        </Layout>
        """,
        """
        <Layout name="Readable"><PopupConfig /><Panel />
          <Object name="Tab" at="0 260"><Sprite width="200" height="60" /><Button /><PopupCloser /></Object>
          <Object name="Hint" at="0 190"><Label text="how it works" /></Object>
          <Object name="Row" at="0 20"><Sprite width="600" height="80" /><Button /><PopupCloser /></Object>
        </Layout>
        """,
        Crowded,
    ];

    // A window in the middle of the screen with a figure in each of its lines
    static string Crowded => """<Layout name="Crowded"><PopupConfig /><Panel />"""
        + string.Concat(Enumerable.Range(0, 18).Select(line =>
            $"""<Object name="Line{line}" at="0 {300 - 36 * line}"><Label text="defence 23, health 1,140, attack 492, luck 17" /></Object>"""))
        + "</Layout>";

    // The texts of all visible toasts.
    static string[] Seen => [.. PopupManager.listToast.Where(t => t.Alive() && t.ActiveInHierarchy)
        .Select(t => t.GetComponentsBelow<Label>().Find(l => l.Name is "Text").OrNull()?.text ?? t.Name)];

    [Fact]
    public void Toasts_go_by_themselves_and_wait_for_each_other_when_told()
    {
        PopupManager.ToastAlert("one", 1f);
        PopupManager.ToastAlert_NoDuplicate("two", 1f);
        PopupManager.ToastAlert_NoDuplicate("three", 1f);
        Assert.Equal(["one"], Seen);
        Step(61);
        Assert.Equal(["two"], Seen);
        Step(61);
        Assert.Equal(["three"], Seen);
        PopupManager.ToastAlert("four", closeOthers: true);
        Step(20);
        Assert.Equal(["four"], Seen);
        Step(60);
        Assert.Empty(Seen);
        PopupManager.ToastAlert("", 1f);
        Assert.Equal(["저장했습니다."], Seen);
        Step(61);
        PopupManager.ToastAlert("금일 신규 가입한 길드에서는 이용할 수 없습니다.", 1f);
        Step(120);
        Assert.Single(Seen);   // This toast is still visible after two seconds, because its text is longer.
        Step(60);
        Assert.Empty(Seen);
    }

    [Fact]
    public void Announcements_take_turns_and_wait_until_the_field_is_in_view()
    {
        var gone = new List<string>();
        SceneObject Tell(string text) => PopupManager.ToastPopup("News", 1, () => gone.Add(text))!;
        var (first, second) = (Tell("level"), Tell("opened"));
        Step(2);
        Assert.True(first.ActiveSelf && !second.ActiveSelf);
        Step(50);
        Assert.Equal((true, false), (first.Alive(), second.ActiveSelf));
        Step(12);
        PopupManager.showConfirmPopup("A", "in the way", () => { });
        Step(120);
        Assert.Equal(["level"], gone);
        Assert.False(second.ActiveSelf);
        PopupManager.close();
        Step(20);
        Assert.True(second.ActiveSelf);   // The dialog is closed, so the waiting toast appears.
        Step(70);
        Assert.Equal(["level", "opened"], gone);
    }

    [Fact]
    public void News_in_the_field_waits_for_what_has_appeared_on_a_screen_and_is_still_visible()
    {
        PopupManager.showConfirmPopup("A", "on a screen", () => { });
        var (thanks, news) = (PopupManager.ToastPopup("Thanks", 3)!, PopupManager.ToastPopup("News", 1)!);
        Step(60);
        Assert.True(thanks.ActiveSelf && !news.ActiveSelf);
        PopupManager.close();
        Step(60);
        Assert.True(thanks.ActiveSelf && !news.ActiveSelf);
        Step(90);
        Assert.True(!thanks.Alive() && news.ActiveSelf);
    }

    [Fact]
    public void A_new_level_comes_first_and_old_news_not_at_all()
    {
        string[] names = ["News", "Brief", "News", "Level", "News"];
        var toasts = Array.ConvertAll(names, name => PopupManager.ToastPopup(name, 1.5f)!);
        toasts[4].GetComponent<AnnouncementTurn>()!.isStillSo = () => false;
        Step(2);
        Assert.Equal([0], Shown());
        Step(110);
        Assert.Equal([3], Shown());
        Step(100);
        Assert.Equal([2], Shown());
        Assert.False(toasts[1].Alive());
        Step(100);
        Assert.Empty(Shown());
        Assert.False(toasts[4].Alive());

        IEnumerable<int> Shown() => toasts.Index().Where(toast => toast.Item.Alive() && toast.Item.ActiveSelf).Select(toast => toast.Index);
    }

    [Fact]
    public void A_tall_announcement_moves_down_while_the_menu_is_unfolded()
    {
        var menu = new SceneObject("Menu");
        menu.AddComponent<UnfoldedMenu>();
        var toast = PopupManager.ToastPopup("Tall", 5)!;
        var usual = toast.Transform.LocalPosition.Y;
        Step(2);
        Assert.Equal(usual - 50, toast.Transform.LocalPosition.Y);
        menu.SetActive(false);
        Step();
        Assert.Equal(usual, toast.Transform.LocalPosition.Y);
    }

    sealed class Talk : Component, IQuestDialogue;

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void An_announcement_that_a_popup_or_talk_covers_comes_back_unless_it_was_read(bool isTalk)
    {
        foreach (var (seen, comesBack) in ((int, bool)[])[(20, true), (90, false)])
        {
            var toast = PopupManager.ToastPopup("News", 2)!;
            Step(seen);
            if (isTalk)
            {
                var talk = new SceneObject("Talk");
                talk.AddComponent<Talk>();
                PopupManager._showPopup(talk, "Talk");
            }
            else
                PopupManager.showConfirmPopup("A", "over it", () => { });
            Step(150);
            Assert.False(toast.Alive() && toast.ActiveSelf);
            PopupManager.close();
            Step(100);
            Assert.Equal(comesBack, toast.Alive() && toast.ActiveSelf);
            Step(60);
            Assert.False(toast.Alive());
        }
    }

    [Fact]
    public void A_message_on_a_screen_hides_neither_buttons_nor_the_figure()
    {
        PopupManager.showPopup("Fitting");
        var toast = PopupManager.ToastEquipAlert(89)!;
        Step(30);
        Assert.InRange(toast.Transform.LocalPosition.Y + toast.Find("Body")!.Transform.LocalPosition.Y, -330, -190);
    }

    [Fact]
    public void A_change_of_power_hides_no_figure_of_a_full_window()
    {
        PopupManager.showPopup("Crowded");
        var ground = PopupManager.ToastEquipAlert(-12345, 678)!.Find("Body")!.GetComponent<Sprite>()!;
        Step(30);
        var lines = World.FindComponents<Label>().Where(label => label.Name.StartsWith("Line")).ToList();
        Assert.Equal(18, lines.Count);
        var message = PlaceOf(ground, ground.LocalBounds);
        Assert.DoesNotContain(lines, line => PlaceOf(line, line.TextBounds) is var text
            && text.Min.X < message.Max.X && message.Min.X < text.Max.X && text.Min.Y < message.Max.Y && message.Min.Y < text.Max.Y);
        Assert.All(ground.Object.GetComponentsBelow<Label>(), text => Assert.True(text.Fits));

        static Bounds PlaceOf(Widget widget, Bounds bounds)
            => new() { Min = widget.Transform.ToWorld(bounds.Min), Max = widget.Transform.ToWorld(bounds.Max) };
    }

    [Fact]
    public void A_short_message_hides_no_text_where_there_is_room()
    {
        PopupManager.showPopup("Readable");
        var toast = PopupManager.ToastAlert("taken", 1f)!;
        Step(20);
        Assert.InRange(toast.Transform.LocalPosition.Y + toast.Find("Body")!.Transform.LocalPosition.Y, 80, 165);
    }

    [Fact]
    public void A_notice_that_comes_while_the_game_starts_waits_for_the_interface()
    {
        World.Find("UI Root (DontDestroy)").Destroy();
        PopupManager.ShowContentsOpen("GuildWarAlertPopup", "12:00 ~ 12:50");
        Step(120);
        Assert.Empty(Errors);
        Template("PersistentUI").Instantiate(prepare: o => o.Name = "UI Root (DontDestroy)");
        Step(60);
        Assert.Equal(["12:00 ~ 12:50"], Seen);
    }

    [Fact]
    public void Toasts_make_room_for_newer_ones()
    {
        var toasts = ((string[])["one", "two", "three", "four"]).Select(text => PopupManager.ToastAlert(text)!).ToArray();
        PopupManager.ToastAlert_NoDuplicate("waits", 1);
        Step();
        Assert.Equal(["three", "four"], Seen);
        var newest = toasts[^1].Transform.LocalPosition.Y;
        Assert.Equal([56, 0], toasts[2..].Select(toast => MathF.Round(toast.Transform.LocalPosition.Y - newest)));
    }

    [Fact]
    public void A_double_click_tells_its_message_once()
    {
        Pointers.GuardsDoubleClicks = true;
        PopupManager.showPopup("Refusing")!.Find("Go")!.GetComponent<Button>()!.onClick.Add(() => PopupManager.ToastAlert("not yet"));
        Step(30);
        Click("Refusing/Go");
        Click("Refusing/Go");
        Assert.Equal(["not yet"], Seen);
        Step(30);
        Click("Refusing/Go");
        Assert.Equal(["not yet", "not yet"], Seen);
    }

    [Fact]
    public void A_touch_dismisses_a_toast_after_its_first_moments()
    {
        var toast = PopupManager.ToastAlert("", "Touchable", 10)!;
        Step();
        Click(new System.Numerics.Vector2(200, 200));
        Assert.True(toast.Alive());
        Step(30);
        Click(new System.Numerics.Vector2(200, 200));
        Assert.False(toast.Alive());
        var gone = 0;
        PopupManager.ToastPopup("Mute", 1, () => gone++);
        Step(62);
        Assert.Equal(1, gone);
    }

    [Fact]
    public void A_change_of_battle_power_names_its_parts()
    {
        Assert.Null(PopupManager.ToastEquipAlert(0));
        var first = PopupManager.ToastEquipAlert(200)!;
        var toast = PopupManager.ToastEquipAlert(-1500, 1000)!;
        Step(70);
        Assert.False(first.Alive());
        Assert.Equal(("1,500", "전투력 하락", "1,000", "-2,500"),
            (Read("EquipScoreToast/Body/Sum/Value"), Read("EquipScoreToast/Body/Sum/Title"), Read(
                "EquipScoreToast/Body/Detail/Equip"), Read("EquipScoreToast/Body/Detail/Skill")));
        Assert.Equal((false, true), (toast.Find("Body/Sum/Up")!.ActiveSelf, toast.Find("Body/Sum/Down")!.ActiveSelf));

        toast.SetActive(false);   // as while it waits for the end of a fight
        PopupManager.ToastEquipAlert(1800);
        Step(70);
        Assert.Equal(("300", "전투력 상승", "1,000", "-700"),
            (Read("EquipScoreToast/Body/Sum/Value"), Read("EquipScoreToast/Body/Sum/Title"), Read(
                "EquipScoreToast/Body/Detail/Equip"), Read("EquipScoreToast/Body/Detail/Skill")));
    }

    [Fact]
    public void A_change_of_battle_power_that_still_waits_is_dropped_with_a_change_of_hero()
    {
        var heroes = MainDataManager.unitMgr = new() { MAIN_UNIT = new(1) };
        PopupManager.ToastPopup("News", 1);
        var toast = PopupManager.ToastEquipAlert(200)!;
        Step(2);
        Assert.False(toast.ActiveSelf);
        heroes.MAIN_UNIT = new(2);
        Step(90);
        Assert.False(toast.Alive());
    }

    [Fact]
    public void Notices_are_announced_one_after_the_other_in_their_order()
    {
        var opened = new List<string>();
        void Announce(string popup) => PopupManager.ShowContentsOpen(popup, popup, toast => opened.Add(toast.Name));
        Announce("GuildWarAlertPopup");
        Announce("GuildWarAlertPopup");   // This repeated notice must be ignored.
        Announce("Nowhere");
        Announce("Mute");
        Announce("GuildSiegeAlertPopup");
        Assert.Empty(Seen);
        Step(31);
        // The popup "Mute" never reports that it has closed. The next popup must open all the same.
        Assert.Equal(["Mute"], opened);
        Step(181);
        // The popup "Nowhere" doesn't exist, but the ones after it must still open.
        Assert.Equal(["Mute", "GuildSiegeAlertPopup"], opened);
        PopupManager.ToastAlert_NoDuplicate("meanwhile", 1f);
        Announce("FieldBossAlertPopup");
        Step(60);
        Assert.Equal(2, opened.Count);
        Step(125);
        Assert.Equal("FieldBossAlertPopup", opened[^1]);
        Step(181);
        Assert.Equal("GuildWarAlertPopup", opened[^1]);
        Step(200);
        Assert.Equal(4, opened.Count);
        Announce("AncientDungeonAlertPopup");
        Step(31);
        Assert.Equal(5, opened.Count);
    }
}
