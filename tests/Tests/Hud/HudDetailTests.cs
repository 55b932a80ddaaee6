namespace Larkfield.Tests.Hud;

public sealed class HudDetailTests : HudPlayTest
{
    const string Digits = Root + "BattleMode/TopCenter/Timer/LastSeconds/Show/Digits";

    [Fact]
    public void The_last_seconds_of_a_stage_stand_in_large_digits()
    {
        Enter("meadow:101:5");
        ServerHero.TellOwner(ServerHero.Field.Wire.Rare(new vq.VMsgTimer { Tag = "STAGE", Until = 12 }));
        Play(1);
        Assert.Null(Shown(Digits));
        PlayUntil(() => Shown(Digits) != null, "digits");
        Assert.Equal("9", Read(Digits + "/Text"));
        Play(0.3);
        Picture("hud-last-seconds");
        PlayUntil(() => Read(Digits + "/Text") == "0", "last second");
        Play(1.2);
        Assert.Equal(0, Get<Panel>(Digits).alpha);
    }

    [Fact]
    public void A_guilds_emblem_hangs_beside_its_name()
    {
        Enter("member");
        PlayUntil(() => World.FindComponents<XUIHeroGuildEmblem>().Count > 0, "emblem");
        Play(0.5);
        Picture("hud-emblem");
        var emblem = World.FindComponents<XUIHeroGuildEmblem>()[0].GetComponent<Sprite>()!;
        Assert.StartsWith("Emblem", emblem.spriteName);
        Assert.NotEqual("EmblemNone", emblem.spriteName);
    }
}
