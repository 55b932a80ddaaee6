using vq;

namespace Larkfield.Tests.Scene;

public sealed class VisibilityTests : SceneTest
{
    public VisibilityTests()
    {
        Enter();
        Field.REALIZE_RADIUS = 10;
    }

    static CBattleCameraConfigPreset Config => Field.fieldSetting!.cameraConfig;

    // Updates which units are visible. `most` is their maximum number.
    static void Pass(int most)
    {
        Field.bookRealize = false;
        Step(1, Field.SHOW_KEEP_TIME + 1);
        Field.MAX_SHOW = most;
        Field.bookRealize = true;
        Step();
    }

    [Fact]
    public void Attackers_come_first_then_the_party_the_camp_and_the_nearest_of_the_rest()
    {
        Receive(new VMsgPartyIdChanged { ObjId = HeroId, PartyId = 7 });
        ZUnitObject[] ranked =
        [
            Add(29, 30, info => (info.CampIndex, info.Target) = (3, HeroId)),
            Add(28, 30, info => info.PARTY_ID = 7),
            Add(27, 30),
            Add(22, 30, info => (info.PlayerId, info.PARTY_ID) = (0, 7)),   // a monster never counts as a party member
            Add(23, 30, info => info.CampIndex = 3),
            // this unit stands exactly on the edge of the area in which units are shown
            Add(20, 20, info => info.CampIndex = 3),
        ];
        var outside = Add(20, 19.9f, info => info.PARTY_ID = 7);

        foreach (var most in (int[])[9, 5, 3, 1, 4])
        {
            Pass(most);
            Assert.Equal(ranked.Take(most), Field.realizedObjects);
            Assert.Equal(ranked.Take(most), ranked.Append(outside).Where(unit => !unit.mgoUnit.IsHide));
        }
    }

    [Fact]
    public void A_unit_that_was_just_shown_keeps_its_place_except_against_the_heros_target()
    {
        var far = Add(27, 30);
        Pass(1);
        var near = Add(22, 30);
        // The client updates the visible units only once per second, so this update is still pending.
        Assert.True(Field.bookRealize);
        Play(1.1);
        Assert.Equal([far], Field.realizedObjects);

        Pass(1);
        Assert.Equal([near], Field.realizedObjects);

        Step(1, Field.SHOW_KEEP_TIME + 1);
        Receive(new VMsgUnitTarget { ObjectId = HeroId, TargetId = far.getId });
        Assert.Equal([far], Field.realizedObjects);
    }

    [Theory, InlineData(0, 3), InlineData(25, 3), InlineData(50, 5), InlineData(100, 10)]
    public void The_option_gives_a_share_of_the_fields_maximum(int percent, int expected)
    {
        (Config.MIN_SHOW_UNITS, Config.MAX_SHOW_UNITS) = (3, 10);
        Field.SetShowMaxUnit(percent);
        Assert.Equal(expected, Field.MAX_SHOW);
    }

    [Fact]
    public void The_minimap_camera_hangs_over_the_hero_and_the_other_users_are_known()
    {
        var camera = new SceneObject("Map").AddComponent<Camera>();
        KBattleScript.AddMiniMapCamera(camera);
        var other = Add(22, 30, info => info.Name = "나그네");
        AddMonster(23, 30);

        Near(new(20, 1000, 30), camera.Transform.Position);
        (camera.Orthographic, camera.OrthographicSize) = (true, 28);
        (MainDataManager.areaNpcMgr ??= new()).CURRENT_STAGE = new()
        {
            MINIMAP_SPRITE = "Map", POS_X1 = -40, POS_X2 = 60, POS_Y1 = -20, POS_Y2 = 20,
        };
        Step(1);
        // From north to south, the map is smaller than the camera's view. So the camera stays in its middle instead of
        // above the hero.
        Near(new(20, 1000, 0), camera.Transform.Position);
        Assert.Equal([other.x.USER_SEQ], Field.GetUserSeqs(includeMe: false));
        Assert.Equal([1, other.x.USER_SEQ], Field.GetUserSeqs(includeMe: true).Order());
        Assert.Single(Field.DumpString(["그네"], []));
    }
}
