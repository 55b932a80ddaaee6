namespace Larkfield.Tests.Startup;

/// <summary>Plays the prologue in the program's window with mouse and keyboard, from the selection of a hero to the
/// town. Screenshots are saved to build/pictures as window-night-….</summary>
[Takes(seconds: 120)]
public sealed class FirstFiveMinutesTests : IDisposable
{
    readonly string folder = Directory.CreateTempSubdirectory("larkfield-night-").FullName;
    readonly VirtualScreen screen = new("새벽별");

    public void Dispose()
    {
        screen.Dispose();
        Directory.Delete(folder, recursive: true);
    }

    [Fact]
    public void A_new_hero_fights_and_comes_into_the_town()
    {
        using var player = new Player(screen, "--data", folder, "--enter", "--alone");
        player.SitDown();
        player.See("UserNameInputPopup/Window/Ok");
        player.Type("새벽별");
        player.Click("UserNameInputPopup/Window/Ok");
        player.Click("ServerScript/Confirm/Body/Window/Ok");
        player.Read("Choice/Info/Name", "하람");
        player.Click("Choice/Info/Begin");
        player.See("NormalConfirmPopup/Body/Window/Ok");
        player.Picture("night-0-question", after: 1.5);
        player.AnswerByEnter("NormalConfirmPopup/Body/Window/Ok/Text");

        player.Read("Page/Text", "일어났어?");
        player.Picture("night-1-waking", after: 2.5);
        player.ReadOn("일어났어?");
        player.Read("Page/Text", "들어 봐");
        player.Picture("night-2-lark", after: 2.5);
        player.ReadOn("들어 봐");

        player.Read("Text", "W A S D");
        player.Picture("night-3-walk");
        player.HoldUntil("w", "Strike/Bubble/Text", "Space");
        player.Picture("night-4-strike");
        player.PressUntil("space", "Conditions/Line1", "(1/3)");
        player.Picture("night-5-fight", after: 0);

        player.PressUntil("space", "Bubble/Text", "할 일은 늘 여기");
        player.Picture("night-6-quest");
        player.Click(Slot);
        player.Read("Page/Text", "몽실이다!");
        player.Picture("night-7-sheep");
        player.ReadOn("몽실이다!", "메에.", "타라는 뜻이야.");
        player.See("Button_Ride/Ride");
        player.Picture("night-8-ride");
        player.Click("Button_Ride/Ride");
        player.RoamUntil("Gallop/Bubble/Text", "조금만 더");

        player.RoamUntil("Words", "또 왔군");
        player.Picture("night-9-terrace", after: 1.5);
        player.Read("Words", "노래가 끝나면");
        player.Picture("night-10-owl", after: 2);
        player.Read("Words", "저 부엉이");
        player.Picture("night-11-heroes", after: 2);
        player.ReadOn("비켜라.", "잠투정이 너무 커!");
        player.Click(Slot);
        player.Picture("night-12-fight", after: 9);

        player.PressUntil("space", "Words", "종달새는 아침을");
        player.Picture("night-13-song", after: 1.5);
        player.Read("Words", "네 조각으로");
        player.Picture("night-14-breaks", after: 1);
        player.Read("MiniMap/Place/Name", "종달마을");
        player.Picture("night-15-town", after: 2);
        Assert.Equal(0, player.Game.End());
        var log = File.ReadAllText(Directory.GetFiles(folder, "game.log", SearchOption.AllDirectories)[0]);
        Assert.DoesNotContain("Exception: ", log);
    }

    const string Slot = "MAIN_QUEST_INFO__1000";
}
