using System.Numerics;
using Larkfield.Tests.Battle;

namespace Larkfield.Tests.Field;

/// <summary>Tests the town's NPCs and the units in quest scenes, in the running game.</summary>
public class NpcTests : PlayTest
{
    const int Oki = 3001, Bori = 3002, Duru = 3003, Barami = 3004, NorthGate = 3011;

    static List<SceneObject> MarksOn(NPCUnitObject npc)
        => [.. npc.mgo.rt!.Object.GetComponentsBelow<LookAtCamera>().Select(mark => mark.Object)
            .Where(o => o.Name.StartsWith("QuestMark"))];

    static Vector3 Spot(string name)
        => KBattleScript.GetSpotPos(name) is { } spot ? new Vector3(spot.X, spot.Z, spot.Y) / 1000 : default;

    NPCUnitObject Npc(int index)
    {
        var npc = NPCFactory.getNpcUnitObject(index)!;
        PlayUntil(() => npc.isRealized, "model");
        return npc;
    }

    [Fact]
    public void Walking_into_an_arrival_area_opens_its_npc()
    {
        Enter("town");
        var area = new SceneObject("Arrival", Npc(Bori).mgo.gameObject);
        area.AddComponent<CapsuleCollider>().radius = 2;
        area.AddComponent<ZoneArrive>();
        Play(0.5);
        Assert.Null(Shown("UI_NPC2"));

        ServerHero.Place(KBattleScript.StickToGround(Spot("Bori") + Vector3.UnitX), 0);
        PlayUntil(() => Shown("UI_NPC2") != null, "NPC screen", seconds: 5);
    }

    // Whether a tap can hit the NPC.
    static bool IsTouchable(NPCUnitObject npc)
    {
        var hits = new RayHit[20];
        var count = Contacts.RaycastAll(new(npc.displayPosition + 5 * Vector3.UnitY, -Vector3.UnitY), hits);
        return hits.Take(count).Any(hit => hit.Collider.GetComponentAbove<ObjectIdController>() is { } tag
            && tag.Object == npc.mgo.gameObject);
    }

    static bool IsNameShown(string name) => World.FindComponents<CrowdedPlate>()
        .Exists(plate => plate.Object.GetComponentBelow<Label>().OrNull()?.text == name);

    [Fact]
    public void Npcs_stand_at_their_spots_and_follow_the_players_quests_without_a_new_load()
    {
        Enter("town");
        var (oki, gate) = (Npc(Oki), Npc(NorthGate));
        Assert.True(Vector3.Distance(Spot("Oki"), oki.displayPosition) < 0.3f);
        Assert.Equal(KBattleScript.GetSpotPos("Oki")!.DAngle / -10f + 90, oki.angle, 0.1f);
        Assert.Equal(Oki, oki.mgo.gameObject!.GetComponent<ObjectIdController>()!.npcIdx);
        Assert.Equal("F_LarkField", gate.mgo.gameObject!.GetComponentAbove<PortalNpcConfig>()!.LEVEL_NAME);
        Assert.Equal(("open", ""), (NPCFactory.getNpcStatus(Bori), NPCFactory.getNpcStatus(NorthGate)));
        Assert.Equal("QuestMark_Open", Assert.Single(MarksOn(Npc(Bori))).Name);
        var listed = NPCFactory.getNowNPCList().ConvertAll(npc => npc.NPC_IDX);
        Assert.Equal([Oki, Bori, NorthGate], listed.Where(npc => npc is Oki or Bori or NorthGate));

        Assert.True(IsTouchable(oki) && IsNameShown("옥이 할머니"));
        var quests = MainDataManager.getQuestDataManager()!;
        quests.Take(new() { _0 = [new() { QUEST_IDX = 1002, QUEST_ORDER = 1, QUEST_STATUS = "OPEN" }] }, isFirst: false);
        NPCFactory.UpdateNpc();
        Assert.False(IsTouchable(oki) || IsNameShown("옥이 할머니"));
        Assert.DoesNotContain(NPCFactory.getNowNPCList(), npc => npc.NPC_IDX == Oki);
        Play(0.5);
        Assert.InRange(oki.mgo.gameObject!.Find("Skin0")!.GetComponent<WallHideController2>()!.cAlpha, 0.2f, 0.8f);
        Play(1);
        Assert.False(oki.mgo.gameObject.ActiveInHierarchy);
        Assert.Contains(NPCFactory.getNowNPCList(MainDataProvider.getStageProvider()!.getInfo(1002)!),
            npc => npc.NPC_IDX == Barami);

        quests.Take(new(), isFirst: false);
        NPCFactory.UpdateNpc();
        Assert.Same(oki, NPCFactory.getNpcUnitObject(Oki));
        Assert.True(oki.mgo.gameObject.ActiveInHierarchy && IsTouchable(oki) && IsNameShown("옥이 할머니"));

        NPCFactory.DeployNPC();
        Assert.False(oki.mgo.rt.Alive());
    }

    [Fact]
    public void An_npc_has_one_mark_and_one_model_at_a_time_and_none_without_its_spot()
    {
        Enter("town");
        var npc = Npc(Duru);
        foreach (var (status, mark) in ((string?, string?)[])
            [("open", "QuestMark_Open"), ("star", "QuestMark_Done"), ("star", "QuestMark_Done"),
                ("main_star", "QuestMark_Talk"), (null, null), ("odd", null)])
        {
            npc.UpdateQMark(status);
            Assert.Equal(mark, MarksOn(npc).SingleOrDefault().OrNull()?.Name);
        }
        Assert.Contains("NO PREFAB -odd- 4", Errors);

        var row = MainDataProvider.getNpcProvider()!.getInfo(Duru)!;
        NPCFactory.newNPCManager(row, new() { NPC_IDX = Duru, JOB_IDX = Bori, DP_YN = "Y", SPOT_NAME = "Duru" });
        var other = Npc(Duru);
        Assert.Equal((false, true), (npc.mgo.rt!.Object.ActiveSelf, other.mgo.rt!.Object.ActiveSelf));

        NPCFactory.newNPCManager(row, new() { NPC_IDX = Duru, JOB_IDX = Bori, DP_YN = "Y", SPOT_NAME = "Nowhere" });
        Assert.False(other.mgo.rt.Object.ActiveSelf);
        Assert.Contains($"NPC [{row.NPC_NAME}] SPOT IS NULL!", Errors);
    }

    [Theory]
    [InlineData("SUB", "CLOSED", 0, true)]
    [InlineData("SUB", "GIVEUP", 0, true)]
    [InlineData("SUB", "OPEN", 0, false)]
    [InlineData("SUB", "REWARD_DONE", 200, false)]
    [InlineData("DAILY", "REWARD_DONE", 100, false)]
    [InlineData("DAILY", "REWARD_DONE", 101, true)]
    public void A_quest_is_on_offer_until_it_is_taken_and_a_daily_one_again_after_the_reset(string type, string status,
        long resetAt, bool offered)
        => Assert.Equal(offered,
            NPCManager.CanBeTaken(new() { QUEST_TYPE = type, QUEST_STATUS = status, S_AT = 100, BEF_RS_AT = resetAt }));

    [Fact]
    public void A_scene_places_its_own_units_once_and_borrows_the_fields_npc_where_it_stands()
    {
        Enter("town");
        var scene = new SceneObject("Scene", active: false).AddComponent<StateMachine>();
        scene.states =
        [
            new()
            {
                actions =
                [
                    new HeroLoaderAction
                    {
                        ID = "hero", HERO_ID = "DODAM", NO_WEAPON = true, Position = new(1.5f, 0, -3.25f),
                        Rotation = new(0, 90, 0)
                    },
                    new MonsterLoaderAction { ID = "monster", MONSTER_ID = "MOB_CAPLING" },
                    new NPCLoaderAction { ID = "npc", NPC_ID = "NPC_OKI", use_field_npc = true },
                ],
            },
        ];
        scene.Object.SetActive(true);
        Play(0.2);
        var quests = MainDataManager.getQuestDataManager()!;
        var (hero, monster) = (quests.getHeroUnit("hero")!, quests.getHeroUnit("monster")!);
        PlayUntil(() => hero.isRealized && monster.isRealized, "models");
        Assert.Equal(new vq.GPoint(1500, -3250, 0), hero.Pos.Point);
        Assert.Equal(90, hero.angle, 0.1f);
        Assert.Equal("NPC", Layers.Names[hero.mgo.gameObject!.Find("Skin0")!.Layer]);
        Assert.Empty(hero.mgo.gameObject.FindBone("WeaponR")!.Children);
        Assert.Same(NPCFactory.getNpcUnitObject(Oki), quests.getHeroUnit("npc"));
        Assert.True(Vector3.Distance(Spot("Oki"), quests.getHeroUnit("npc")!.displayPosition) < 0.3f);

        hero.mgo.rt!.Object.SetActive(false);
        scene.Go("");
        Play(0.2);
        Assert.True(quests.getHeroUnit("hero") == hero && hero.mgo.gameObject.ActiveInHierarchy);
    }
}
