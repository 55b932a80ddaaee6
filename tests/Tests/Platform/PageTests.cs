using HalvernS;
using Larkfield.Tests.Screens;

namespace Larkfield.Tests.Platform;

/// <summary>Tests the publisher's pages in the game, such as the terms and notices, as players see and use them. Saves
/// pictures in build/pictures. Look at them after changing a page.</summary>
public sealed class PageTests : PublisherTest
{
    readonly List<UIViewState> states = [];

    public PageTests()
    {
        ProgramContent.Open(Path.Combine(BuiltContent.Root, "build", "content"));
        SignIn();
    }

    public override void Dispose()
    {
        base.Dispose();
        BuiltContent.Close();
    }

    void Show(int location)
    {
        states.Clear();
        UIView.Show(location, states.Add);
        Step(4, 0.1);
    }

    static void Click(string path)
    {
        var button = World.Find("PublisherPages/" + path).OrNull() ?? throw new ArgumentException($"There is no {path}");
        var place = EventCamera.ToPixels(button.Transform.Position, button.Layer);
        Input.Post(new(InputKind.PointerDown, place));
        Step();
        Input.Post(new(InputKind.PointerUp, place));
        Step(3);
    }

    // The publisher's promotion page opens once. The page that asks for a review opens each time its component is
    // enabled.
    [Fact]
    public void Objects_open_their_pages()
    {
        new SceneObject("Offer").AddComponent<HVPromotionViewer>();
        Step(4, 0.1);
        Assert.True(World.Find("PublisherPages/PromotionPage") != null);

        var asks = new SceneObject("Review").AddComponent<VLReview>().Object;
        for (var showing = 0; showing < 2; showing++)
        {
            Step(4, 0.1);
            Click("ReviewPage/Window/Close");
            Assert.True(World.Find("PublisherPages/ReviewPage") == null);
            asks.SetActive(false);
            asks.SetActive(true);
        }
    }

    [Fact]
    public void The_terms_are_read_and_agreed_to_once()
    {
        Show(TermsOfService.TERMS_OF_SERVICE);
        Click("TermsPage/Window/Close");
        Assert.Equal([UIViewState.OPENED, UIViewState.FAILED], states);
        Show(TermsOfService.TERMS_OF_SERVICE);
        Click("TermsPage/Window/Night");
        Click("TermsPage/Window/Agree");
        Assert.Equal([UIViewState.OPENED, UIViewState.CLOSED], states);
        Assert.Equal(1, PublisherSdk.State.allowPush["nightNotice"]);
        Assert.Null(World.Find("PublisherPages"));

        StartProgram();
        SignIn();
        Show(TermsOfService.TERMS_OF_SERVICE);
        Assert.Equal([UIViewState.CLOSED], states);
        Assert.Empty(Errors);
    }

    [Fact]
    public void Enter_presses_the_golden_button_of_the_front_page()
    {
        foreach (var (page, answer) in new[] { (Review.REVIEW, UIViewState.REWARDED), (Exit.EXIT, UIViewState.CLOSED) })
        {
            Show(page);
            PressEnter();
            Assert.Equal([UIViewState.OPENED, answer], states);
        }
    }

    [Fact]
    public void Who_ends_the_game_before_everything_is_saved_is_asked_first()
    {
        Assert.True(EndQuestion.MayEnd(isWorldSaved: true));
        Assert.False(EndQuestion.MayEnd(isWorldSaved: false));
        Step(4, 0.1);
        Click("UnsavedPage/Window/Stay");

        // No file can take the place of a folder, as on a full disk.
        var account = Path.Combine(Folder, "publisher.json");
        File.Delete(account);
        Directory.CreateDirectory(account);
        PublisherSdk.State.Save();
        Assert.False(EndQuestion.MayEnd(isWorldSaved: true));
        Assert.True(EndQuestion.MayEnd(isWorldSaved: true));   // He has closed the game again instead of answering.
        Step(4, 0.1);
        Click("UnsavedPage/Window/Stay");
        Directory.Delete(account);
        Assert.True(EndQuestion.MayEnd(isWorldSaved: true));

        Assert.False(EndQuestion.MayEnd(isWorldSaved: false));
        Step(4, 0.1);
        Click("UnsavedPage/Window/Ok");
        Assert.True(EndQuestion.MayEnd(isWorldSaved: false));
    }

    [Theory]
    [InlineData("TermsPage")]
    [InlineData("PaymentPage")]
    [InlineData("UnsavedPage")]
    public void Enter_neither_agrees_nor_pays(string page)
    {
        PublisherPage.Open(page, null, states.Add, 0);
        PressEnter();
        Assert.Empty(states);
    }

    // Presses Enter when the page has been in front long enough to be read.
    static void PressEnter()
    {
        Step(8, 0.1);
        Input.Post(new(InputKind.KeyDown, Key: Key.Enter));
        Step(3);
        Input.Post(new(InputKind.KeyUp, Key: Key.Enter));
        Step();
    }

    [Fact]
    public void A_notice_stays_away_for_the_day_when_asked_to()
    {
        var day = new DateTimeOffset(2026, 12, 24, 20, 0, 0, TimeSpan.FromHours(9));
        Clock.SetWallClock(() => day);
        Show(Notice.INTRO);
        Click("NoticePage/Window/Update");
        Assert.Equal(["Update"], World.Find("PublisherPages/NoticePage/Window")!.GetComponentsBelow<Toggle>()
            .Where(t => t.value).Select(t => t.Name));
        Click("NoticePage/Window/Today");
        Click("NoticePage/Window/Close");
        Show(Notice.INTRO);
        Assert.Equal([UIViewState.CLOSED], states);
        day += TimeSpan.FromHours(5);
        Show(Notice.INTRO);
        Assert.Equal([UIViewState.OPENED], states);
    }

    [Fact]
    public void The_back_key_closes_the_uppermost_page_and_nothing_behind_it()
    {
        var other = new SceneObject("Game").AddComponent<BackListener>();
        Show(Notice.INTRO);
        UIView.Show(HalvernS.Exit.EXIT, null);
        Step();
        for (var left = 1; left >= 0; left--)
        {
            PressBack();
            var pages = World.Find("PublisherPages");
            Assert.Equal(left, pages.Alive() ? pages.GetComponentsBelow<PublisherPage>().Count : 0);
        }
        Assert.Equal(0, other.Heard);
        PressBack();
        Assert.Equal(1, other.Heard);
        Assert.Equal([UIViewState.OPENED, UIViewState.CLOSED], states);

        static void PressBack()
        {
            Input.Post(new(InputKind.KeyDown, Key: Key.Escape));
            Step();
            Input.Post(new(InputKind.KeyUp, Key: Key.Escape));
            Step(3);
        }
    }

    public sealed class BackListener : Component
    {
        public int Heard;
        protected override void OnUpdate() => Heard += Input.BackPressed ? 1 : 0;
    }

    [Fact]
    public void A_coupon_is_redeemed_and_a_wrong_one_refused()
    {
        Show(Coupon.COUPON);
        var page = World.Find("PublisherPages/CouponPage")!;
        page.GetComponentBelow<InputField>()!.value = "MOON";
        Click("CouponPage/Window/Ok");
        Assert.True(page.Find("Window/Refusal")!.ActiveSelf);
        page.GetComponentBelow<InputField>()!.value = " lantern ";
        Click("CouponPage/Window/Ok");
        Assert.Equal([UIViewState.OPENED, UIViewState.REWARDED], states);
    }

    [Fact]
    public void All_pages_look_as_they_should()
    {
        using var window = new GameWindow("Pages", 1280, 720, "offscreen");
        var ground = new SceneObject("Ground");
        ground.AddComponent<UIRoot>();
        ground.AddComponent<Panel>();
        var camera = new SceneObject("Camera").AddComponent<Camera>();
        (camera.Orthographic, camera.OrthographicSize, camera.NearPlane, camera.FarPlane, camera.CullingMask) =
            (true, 1, -10, 10, 1);
        var picture = new SceneObject("Picture", ground).AddComponent<TextureWidget>();
        picture.mainTexture = Bundles.BuiltIn!.Load<Texture>("Evening");
        picture.SetSize(1280, 720);
        foreach (var (name, location) in ((string, int)[])[("terms", TermsOfService.TERMS_OF_SERVICE),
            ("notice", Notice.INTRO), ("promotion", Promotion.MAIN), ("coupon", Coupon.COUPON),
            ("support", CustomerSupport.HOME), ("guide", GameGuide.GAME_GUIDE), ("review", Review.REVIEW),
            ("exit", HalvernS.Exit.EXIT)])
        {
            Show(location);
            Step(5, 0.1);
            Directory.CreateDirectory(Path.Combine(BuiltContent.Root, "build", "pictures"));
            Assert.True(Screenshot.Save(Path.Combine(BuiltContent.Root, "build", "pictures", $"publisher-{name}.png")));
            World.Find("PublisherPages").Destroy();
        }
        Assert.Empty(Errors);
    }
}
