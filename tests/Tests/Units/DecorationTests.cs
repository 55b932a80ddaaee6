using vq;

namespace Larkfield.Tests.Units;

/// <summary>Tests which name plate, health bar, ring and minimap marker a unit gets. The test's templates are named
/// after the configuration fields that refer to them.</summary>
public class DecorationTests : FieldObjectTest
{
    readonly CBattleCameraConfigPreset config;

    sealed class Decoration : XUIHeroElement
    {
        public ZUnitObject? Unit;
        public override void OnSetHero(ZUnitObject x) => Unit = x;
    }

    public DecorationTests()
    {
        config = Scene.fieldSetting!.cameraConfig;
        config.SHOW_NPC_NAME = config.SHOW_OTHER_USER_NAME = config.SHOW_MOB_NAME = true;
        config.SHOW_MY_NAME = false;
        config.CAMP_SETTINGS = [new(), new(), Fill(new CombatTeamSetting())];
        Fill(config);
    }

    static T Fill<T>(T holder)
    {
        foreach (var field in typeof(T).GetFields().Where(field => field.FieldType == typeof(SceneObject)))
        {
            var template = new SceneObject(field.Name);
            template.AddComponent<Decoration>();
            if (field.Name.StartsWith("MiniMap", StringComparison.Ordinal))
                template.AddComponent<MiniMapResizer>();
            field.SetValue(holder, template);
        }
        return holder;
    }

    // Returns the names of the unit's decorations, such as its health bar. Ignores the special minimap marker that the
    // unit may have.
    static string Of(ZUnitObject unit)
    {
        unit.jobConfigSet.MINI_MAP_MARKER_ALLY = 0;
        unit.SetMiniMapMarker();
        return Worn(unit);
    }

    static string Worn(ZUnitObject unit) => string.Join(" ", World.FindComponents<Decoration>(includeInactive: true)
        .Where(decoration => decoration.Unit == unit).Select(decoration => decoration.Name).Order(StringComparer.Ordinal));

    [Theory]
    [InlineData(MyPlayer, MyCamp, "HPBAR_ME MiniMapMyArrow")]
    [InlineData(2, MyCamp, "HPBAR_ME USER_NAME_ALLY")]
    [InlineData(0, MyCamp, "HPBAR_ME MiniMapNpcArrow USER_NAME_NPC")]
    [InlineData(0, MonsterCamp, "HPBAR_ENEMY MiniMapMobArrow USER_NAME_ENEMY")]
    // The last digit of a camp's number selects its name plates and health bars. Only camps that end in 3 have their
    // own.
    [InlineData(2, 1003, "ENEMY_FOCUS ENEMY_HPBAR ENEMY_NAME MiniMapMobArrow")]
    [InlineData(0, 3, "ENEMY_HPBAR ENEMY_NAME MiniMapMobArrow")]
    [InlineData(2, 10, "HPBAR_ENEMY MiniMapMobArrow USER_NAME_ENEMY")]
    public void They_depend_on_the_unit_s_owner_and_camp(uint player, uint camp, string worn)
        => Assert.Equal(worn, Of(AddPlayer(player, info => info.CampIndex = camp)));

    [Fact]
    public void Another_player_s_marker_follows_the_hero_s_guild_and_party()
    {
        AddHero();
        var other = AddPlayer(2, info => (info.PARTY_ID, info.GuildSeq) = (4, 8));
        var plain = Of(other);
        Apply(new VMsgGuildChanged { ObjId = HeroId, GuildSeq = 8 });
        Assert.Equal("HPBAR_ME MiniMapGuildArrow USER_NAME_ALLY", Worn(other));
        Apply(new VMsgPartyIdChanged { ObjId = HeroId, PartyId = 4 });
        Assert.Equal("HPBAR_ME MiniMapPartyArrow USER_NAME_ALLY", Worn(other));
        Apply(new VMsgGuildChanged { ObjId = HeroId }, new VMsgPartyIdChanged { ObjId = other.getId });
        Assert.Equal(plain, Worn(other));
    }

    [Fact]
    public void In_a_war_of_camps_the_minimap_hides_enemy_players_but_not_monsters()
    {
        MainDataManager.getAreaNpcDataManager()!.CURRENT_STAGE = new() { STAGE_TYPE = "RVR" };
        Assert.DoesNotContain("MiniMap", Of(AddPlayer(2, info => info.CampIndex = MonsterCamp)));
        Assert.Contains("MiniMapMobArrow", Of(Add()));
    }
}
