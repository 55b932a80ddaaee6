using System.Numerics;
using Larkfield.LocalWorld;
using Larkfield.Tests.Battle;

namespace Larkfield.Tests.Field;

/// <summary>Tests how the player's own hero looks while messages from the server arrive. Saves screenshots to
/// build/pictures.</summary>
public class HeroLookTests() : PlayTest(draws: true)
{
    const int Armour = 15201;

    static ZUnitObject Hero => KBattleScript.getSelectedUnitObject()!;

    static Mesh? Clothes => Hero.mgoUnit.gameObject!.Find("Skin0")!.GetComponent<SkinnedMeshRenderer>()!.Mesh;

    static string PathOf(SceneObject part) => part.Parent.Alive() ? $"{PathOf(part.Parent)}/{part.Name}" : part.Name;

    void Wear(int itemIdx)
    {
        var owned = Server.Store.Use(tx => tx.GetPlayer(UserSeq).Get<Bag>().Items.Single(item => item.ItemIdx == itemIdx).Seq);
        MainDataManager.getItemDataManager()!.attachItemToUnit(MainDataManager.getUnitDataManager()!.MAIN_UNIT!.UNIT_SEQ,
            new() { ITEM_SEQ = owned, ITEM_IDX = itemIdx }, Bag.FirstSet, null);
    }

    [Fact]
    public void New_gear_a_ride_and_a_pet_show_and_gold_catches_up_with_the_rider()
    {
        FramesPerStep = 1;
        Enter("rider");
        var (model, clothes) = (Hero.mgoUnit.gameObject, Clothes);
        Wear(Armour);
        PlayUntil(() => Clothes != clothes && Hero.pet is { isRealized: true }, "new gear and pet", 5);
        Assert.Same(model, Hero.mgoUnit.gameObject);

        Click(PathOf(World.FindComponent<XUIRide>()!.Object));
        PlayUntil(() => Hero.mgoUnit.rideObject.Alive(), "ride", 5);
        KBattleScript.StartUnitEff("DropGold", 1000, Hero.getId.ToString());
        KBattleScript.StartUnitEff("DropGold", 500, Hero.getId.ToString());
        var coin = World.FindComponent<RewardPopParam>()!;
        var ground = Hero.displayPosition.Y;
        Hold(Key.W, coin.delay - 0.2);
        Assert.InRange(coin.Transform.Position.Y - ground, -0.5f, 1);
        Assert.True(Vector3.Distance(coin.Transform.Position, Hero.displayPosition) > 3);

        Input.Post(new(InputKind.KeyDown, Key: Key.W));
        var told = new HashSet<string>();
        PlayUntil(() =>
        {
            told.UnionWith(World.FindComponents<Label>().Select(label => label.text).Where(text => text.StartsWith("골드 +")));
            return !World.FindComponent<RewardPopParam>().Alive();
        }, "gold", 4);
        // Each coin flies off in a random direction, and only those that reach the hero close together share a text.
        Assert.True(told.Contains("골드 +1,500") || told.SetEquals(["골드 +1,000", "골드 +500"]), string.Join(", ", told));
        Assert.True(Vector3.Distance(Hero.pet!.displayPosition, Hero.displayPosition) < 8);
        Save("riding");
        Input.Post(new(InputKind.KeyUp, Key: Key.W));
        Play(1.5);
        Assert.DoesNotContain(World.FindComponents<Transform>(),
            left => left.Name.StartsWith("GoldAmount") || left.Name == "GoldGained_");
    }

    [Fact]
    public void A_house_between_the_camera_and_the_hero_fades_and_comes_back()
    {
        FramesPerStep = 1;
        Enter("town");
        Play(2);   // Waits until the camera has reached its normal position.
        var eye = KBattleScript.s_instance!.mainCamera!.Transform;
        var behind = Vector3.Normalize((eye.Position - Hero.displayPosition) with { Y = 0 });
        var distance = Vector3.Distance(eye.Position, Hero.displayPosition);
        var house = World.FindComponents<MeshRenderer>().Where(mesh => mesh.Object.Tag == "Hide")
            .MaxBy(mesh => mesh.WorldBounds.Size.X)!;
        var (home, opaque) = (house.Transform.Position, house.Material);
        house.Transform.Position = Hero.displayPosition + behind * 4;
        house.Transform.LookAt(Hero.displayPosition);
        Play(0.7);
        // The house is directly in front of the camera, so it must be almost transparent.
        Assert.InRange(house.GetComponent<WallHideController2>()!.cAlpha, 0, 0.05f);
        Assert.Equal(distance, Vector3.Distance(eye.Position, Hero.displayPosition), 0.5f);
        Save("faded-house");

        house.Transform.Position = home;
        PlayUntil(() => ReferenceEquals(opaque, house.Material), "the opaque house");
    }

    [Fact]
    public void A_screen_space_mark_stays_over_its_unit_and_hides_with_it_and_behind_the_camera()
    {
        FramesPerStep = 1;
        Enter("town");
        var scene = KBattleScript.s_instance!;
        var npc = NPCUnitObject.CreateNPCUnit(3001, 3001, scene.broot);
        npc.SetDisplayPosition(Hero.displayPosition + Vector3.UnitX);
        var template = new SceneObject("Mark", new SceneObject("Templates", active: false));
        template.Layer = MotiveConst.LAYER_HUD;
        var mark = (ChildModule)npc.Insert3At(scene.broot, "Pivot_Top", new NormalBattlePrefabMgr(template, false), true);
        PlayUntil(() => npc.isRealized, "model");
        Play(0.05);
        var head = scene.mainCamera!.WorldToScreen(npc.FindPivot2("Pivot_Top").position);
        var shown = MGOBaseX.UICamera!.WorldToScreen(mark.go!.Transform.Position);
        Assert.True(Vector2.Distance(head.AsVector2(), shown.AsVector2()) < 1);

        var hidden = new List<bool>();
        Look();
        npc.mgo.rt!.Object.SetActive(false);
        Look();
        npc.mgo.rt.Object.SetActive(true);
        Look();
        npc.SetDisplayPosition(scene.mainCamera.Transform.Position - scene.mainCamera.Transform.Forward * 5);
        Look();
        Assert.Equal([false, true, false, true], hidden);

        void Look()
        {
            Play(0.05);
            hidden.Add(mark.go.Transform.Position.Z < MGOBaseX.HUD_HIDE_Z / 2);
        }
    }
}
