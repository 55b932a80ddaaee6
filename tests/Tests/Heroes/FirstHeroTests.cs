using Larkfield.Tests.Battle;

namespace Larkfield.Tests.Heroes;

/// <summary>Tests the screen on which a new player chooses one of three heroes.</summary>
public sealed class FirstHeroTests() : PlayTest(draws: true)
{
    const string Choice = "Choice/", Sure = "NormalConfirmPopup/Body/Window/Ok", Sorry = "NormalAlertPopup/Body/Window/Ok",
        Shop = "UI Root (StyleShop)/Shop/";
    const int Mirinae = 103;

    int? Chosen(long userSeq) => Server.Store.Use(tx => tx.GetPlayer(userSeq).MainHero?.HeroIdx);

    static void Watch(double seconds)
    {
        for (var i = 0; i < seconds * 25; i++)
        {
            Step(1, 0.04);
            Thread.Sleep(2);   // Give the background threads time to load models and effects.
        }
    }

    [Fact]
    public void Three_heroes_wait_and_the_chosen_one_stands_in_the_field()
    {
        var userSeq = StartAs("new");
        Until(() => World.FindComponents<InitHeroController>(includeInactive: true)
            .TrueForAll(hero => hero.GetZManagedUnitGameObject() is { IsRealized: true }), "models");
        Watch(1.5);
        Save("choice-haram");
        Assert.Equal("노을길의 하람", Read(Choice + "Info/Name"));
        Click(Choice + "Names/102");
        Watch(1.5);
        Save("choice-dodam");
        Click(Choice + "Names/103");
        Click(Choice + "Info/Skills/2");
        Assert.Equal("서리꽃", Read(Choice + "Info/Skill/Name"));
        Watch(1);
        Save("choice-skill");
        Click(Choice + "Looks/3");
        Watch(2.5);
        Save("choice-legend");

        // Costumes can be tried on before a hero is chosen, but not bought yet.
        Click(Choice + "Looks/Costumes");
        UntilShown(Shop + "Figure");
        Until(() => Shown(Shop + "Bodies/View/Grid") is { Children.Count: > 0 }, "costumes");
        Watch(2);
        var dress = Shown(Shop + "Bodies/View/Grid")!.Children[0];
        dress.Name = "Dress";
        Click(Shop + "Bodies/View/Grid/Dress");
        Watch(2);
        Save("choice-costumes");
        Assert.Null(Shown(Shop + "Offer/Buy"));
        PressBack();
        Until(() => Shown(Shop + "Figure") == null, "way back");
        Watch(1);
        Save("choice-after-costumes");

        // The server refuses the choice. A message must appear, and the player must be able to choose again.
        Switches.Next(new() { Method = "unit.set_leader_unit", ErrorCode = RkErrors.ERR_CODE_UNIT_UPDATE_FAILED });
        Click(Choice + "Info/Begin");
        Click(Sure);
        Click(Sorry);
        Assert.False(MainDataManager.IsLoading());
        Assert.Null(Chosen(userSeq));

        // Go back to the list of worlds. On entering again, the player must be asked to choose again.
        Input.Post(new(InputKind.KeyDown, Key: Key.Escape));
        Step(2);
        Input.Post(new(InputKind.KeyUp, Key: Key.Escape));
        Watch(0.5);
        Save("choice-back");
        Click(Sure);
        UntilShown("ServerScript/UI/Login/World");
        UntilWorldIsChosen();
        Save("choice-left");
        Click("ServerScript/UI/Login/World/Enter");
        UntilShown(Choice + "Info");

        // Quit to the title before a hero is chosen. After the next sign-in, the player must be asked again.
        MainSceneItem.QuitApplication();
        UntilShown("Patch");
        UntilWorldIsChosen();
        Click("ServerScript/UI/Login/World/Enter");
        UntilShown(Choice + "Info");
        Click(Choice + "Names/103");
        Click(Choice + "Info/Begin");
        Assert.Contains("미리내로 시작하시겠습니까?", Read("NormalConfirmPopup/Body/Message"));
        Click(Sure);
        Until(() => IsInTown, "town");
        Assert.Equal((Mirinae, Mirinae), (Chosen(userSeq), MainDataManager.unitMgr!.MAIN_UNIT!.HERO_IDX));
        Assert.False(MainDataManager.IsLoading());
        Watch(1);
        Save("choice-done");
    }
}
