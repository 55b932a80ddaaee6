using System.Numerics;
using Larkfield.Tests.Battle;

namespace Larkfield.Tests.Field;

/// What the player sees of the own hero as the server's messages come. Pictures land in build/pictures.
public class HeroLookTests() : PlayTest(draws: true)
{
    static ZUnitObject Hero => KBattleScript.getSelectedUnitObject()!;

    static Mesh? Clothes => Hero.mgoUnit.gameObject!.Find("Skin0")!.GetComponent<SkinnedMeshRenderer>()!.Mesh;

    [Fact]
    public void New_gear_a_ride_and_a_pet_show_and_gold_catches_up_with_the_rider()
    {
        FramesPerStep = 1;
        Enter("meadow");
        var (model, clothes) = (Hero.mgoUnit.gameObject, Clothes);
        ServerHero.ChangeSheet(ServerHero.Sheet with { Gear = [16101, 16201, 16301, 16401], Ride = 402, Pet = 401 });
        PlayUntil(() => Clothes != clothes && Hero.pet is { isRealized: true }, "new gear and pet", 5);
        Assert.Same(model, Hero.mgoUnit.gameObject);

        KBattleScript.s_instance!.Send(new vq.CMsgRideSet());
        PlayUntil(() => Hero.mgoUnit.rideObject.Alive(), "ride", 5);
        KBattleScript.StartUnitEff("DropGold", 1500, Hero.getId.ToString());
        var coin = World.FindComponent<RewardPopParam>()!;
        var ground = Hero.displayPosition.Y;
        Hold(Key.W, coin.delay - 0.2);
        Assert.InRange(coin.Transform.Position.Y - ground, -0.5f, 1);
        Assert.True(Vector3.Distance(coin.Transform.Position, Hero.displayPosition) > 3);

        Input.Post(new(InputKind.KeyDown, Key: Key.W));
        PlayUntil(() => !coin.Alive(), "gold", 4);
        Assert.Contains(World.FindComponents<TextMesh>(), amount => amount.text == "골드 +1,500");
        Assert.True(Vector3.Distance(Hero.pet!.displayPosition, Hero.displayPosition) < 8);
        Save("riding");
        Input.Post(new(InputKind.KeyUp, Key: Key.W));
        Play(1.5);
        Assert.DoesNotContain(World.FindComponents<Transform>(),
            left => left.Name.StartsWith("GoldAmount") || left.Name == "GoldGained_");
    }
}
