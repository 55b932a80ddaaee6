using vq;

namespace Larkfield.Tests.Scene;

public sealed class FlightTests : SceneTest
{
    const int GreatLark = 3008;

    public FlightTests() => Enter(Town);

    static void Fly(uint unit, string template = "LarkFlight")
        => Receive(new VMsgFly { ObjId = unit, PegasusId = GreatLark, PrefabName = template });

    static IEnumerable<string> FieldCameras
        => Camera.All.Where(camera => camera.Object.Tag != "MinimapCamera").Select(camera => camera.Name)
            .Where(name => name != "UI Camera");

    [Fact]
    public void A_flight_keeps_hero_and_camera_through_a_change_of_field_and_lands_with_the_hud()
    {
        Fly(HeroId);
        StepUntil(() => Field.isFlying);
        var flight = Field.flyingObject!;
        Play(4);
        Assert.Equal(["FlyingCamera"], FieldCameras);
        Assert.Equal("HIDE_ALL", UIOnOffManager.getCurrentTag());
        Assert.True(flight.displayPosition.Y > 15);
        Near(flight.displayPosition, Field.camCon!.mainCamera!.Transform.Position, tolerance: 12);
        Assert.Empty(Sent<CMsgFlyDone>());

        Hold(Key.W, 3);
        Assert.Single(Sent<CMsgFlyDone>());
        Assert.Empty(Sent<CMsgWalkTo>());
        Assert.Single(Copies("CloudWarp"));

        Connect(Meadow);
        Assert.False(LoadingController.GetActiveLoadingController());
        Welcome();
        StepUntil(() =>
        {
            // The next level and its HUD come on in the meantime, but the player still sees the clouds.
            Assert.Equal(("FlyingCamera", "HIDE_ALL"), (FieldCameras.Last(), UIOnOffManager.getCurrentTag()));
            return Sent<CLoadedLevel>().Count > 0;
        });
        Play(2.5);
        Assert.Equal(["FlyingCamera"], FieldCameras);
        Assert.True(Hero.mgoUnit.IsHide && flight.displayPosition.Y > 10);
        Assert.Empty(Copies("CloudWarp"));

        Play(3.5);
        Near(Hero.displayPosition, flight.displayPosition, tolerance: 1.2f);
        Play(2);
        Assert.Equal(["Main Camera"], FieldCameras);
        Assert.False(Field.isFlying || KBattleScript.GetLandingStatus() || Hero.mgoUnit.IsHide);
        Assert.Equal("SHOW_ALL", UIOnOffManager.getCurrentTag());
        Assert.Empty(Copies("RIDING").Concat(Copies("Carrier")));
        Near(Hero.displayPosition, AudioListener.Current!.Transform.Position, tolerance: 1);
        Hold(Key.W, 0.2);
        Assert.NotEmpty(Sent<CMsgWalkTo>());
    }

    [Fact]
    public void The_lark_that_carries_the_hero_isnt_also_in_its_nest()
    {
        const int LarkInTown = 3008, LarkAtFerry = 3009, Ferry = 1004;
        static bool IsShown(int npc) => NPCFactory.getNpcUnitObject(npc)!.mgo.rt!.Object.ActiveInHierarchy;
        var listed = new List<int>();   // as an open list of NPCs shows them
        MainDataManager.areaNpcMgr!.onNPCDeployed += () => listed = [.. NPCFactory.getNowNPCList().Select(npc => npc.NPC_IDX)];
        NPCFactory.DeployNPC();
        Assert.True(IsShown(LarkInTown));
        Fly(HeroId);
        StepUntil(() => Field.isFlying);
        Assert.False(IsShown(LarkInTown));

        Connect(Ferry);
        Welcome();
        StepUntil(() => Sent<CLoadedLevel>().Count > 0);
        Assert.False(IsShown(LarkAtFerry));
        StepUntil(() => !Field.isFlying);
        Assert.True(IsShown(LarkAtFerry));
        Assert.Equal([LarkAtFerry], listed);
    }

    [Fact]
    public void Who_takes_off_with_the_map_open_sees_the_flight()
    {
        UIOnOffManager.SetByTag(WorldmapController.Tag, true);
        Assert.DoesNotContain("Main Camera", FieldCameras);
        Fly(HeroId);
        StepUntil(() => Field.isFlying);
        Assert.Equal(["FlyingCamera"], FieldCameras);
    }

    [Fact]
    public void Who_is_moved_to_another_field_amid_the_flight_lands_there_and_keeps_his_hud()
    {
        Fly(HeroId);
        StepUntil(() => Field.isFlying);
        Play(0.5);
        Connect(Meadow);
        Welcome();
        StepUntil(() => !Field.isFlying);
        MainUIManager.OnMainUI();   // as whenever a screen is closed
        Assert.Equal("SHOW_ALL", UIOnOffManager.getCurrentTag());
        Assert.Empty(Sent<CMsgFlyDone>());
    }

    [Fact]
    public void Another_players_flight_touches_neither_camera_nor_hud_and_leaves_nothing()
    {
        var other = Add(22, 33, info => info.SHOW_ALWAYS = true);
        StepUntil(() => other.isRealized);
        Fly(other.getId);
        StepUntil(() => Copies("LarkFlight").Count > 0);
        var figure = World.FindComponent<FlyController>()!.oo!.Model!;
        Play(3);
        Assert.True(figure.Position.Y > 10);
        Assert.Equal(["Main Camera"], FieldCameras);
        Assert.False(Field.isFlying || LoadingController.isLoadingStatus());

        Play(4);
        Assert.False(figure.Alive());
        Assert.Empty(Copies("LarkFlight").Concat(Copies("Carrier")));
        Assert.Empty(Sent<CMsgFlyDone>());
    }

    [Fact]
    public void Who_takes_off_amid_a_fight_loses_his_outline()
    {
        var part = Hero.mgoUnit.gameObject!.GetComponentBelow<ModelRenderer>()!;
        RendererCache.Get(part)!.SetFloat(ShaderProperty.Id("_OutlineBorder"), 1.5f);
        Assert.NotNull(part.Properties);
        Fly(HeroId);
        StepUntil(() => Field.isFlying);
        Assert.True(part.Alive());
        Assert.Null(part.Properties);
    }

    [Fact]
    public void A_flight_without_a_path_leaves_the_hero_mounted_and_free()
    {
        Fly(HeroId, "../Nowhere");
        StepUntil(Hero.mgoUnit.IsRiding);
        Hold(Key.W, 0.2);

        Assert.False(Field.isFlying);
        Assert.NotEmpty(Sent<CMsgWalkTo>());
    }
}
