using Larkfield.Tests.Engine;
using Larkfield.Tests.Screens;

namespace Larkfield.Tests.Field;

/// <summary>Base of the tests for unit models outside a battle. Provides the built content and an object manager that
/// the test updates itself.</summary>
public abstract class UnitModelTest : EngineTest
{
    protected const int Hero = 101, Monster = 2001, Ride = 402;

    /// <summary>The first hero's weapon, coat, gloves and boots: basic ones, and the best ones.</summary>
    protected static readonly int[] FirstGear = [11101, 11201, 11301, 11401], BestGear = [16101, 16201, 16301, 16401];

    protected readonly VLObjectManagerDummy Manager = new("battle");
    protected readonly Transform Root = new SceneObject("Root").Transform;

    protected UnitModelTest() => BuiltContent.Open();

    public override void Dispose()
    {
        base.Dispose();
        BuiltContent.Close();
    }

    protected static int Hash(string name) => Animator.StringToHash(name);

    /// <summary>Requests a visible unit, without waiting until it is loaded.</summary>
    protected ZManagedUnitGameObject Request(int model, int[]? gear = null, int ride = 0)
        => ZManagedUnitGameObject.CreateUnitDisplay4(false, $"Unit {model}", SoundSetType.LOCAL, model, gear, ride, Root, Manager,
            new() { id = 500 }, true, false);

    protected ZManagedUnitGameObject Build(int model, int[]? gear = null, int ride = 0)
    {
        var unit = Request(model, gear, ride);
        FinishLoading();
        return unit;
    }

    protected void Play(int frames = 1)
    {
        for (var i = 0; i < frames; i++)
        {
            Manager.ProcessUpdateFrames();
            Step();
        }
    }

    protected void FinishLoading()
    {
        var isDone = false;
        UnitAsyncLoader.SetLoadingDone(() => isDone = true);
        for (var frame = 0; frame < 2000 && !isDone; frame++)
            Play();
        Assert.True(isDone, "The loader never fell idle");
    }

    protected static SkinnedMeshRenderer SkinOf(ZManagedUnitGameObject unit)
        => unit.gameObject!.Find("Skin0")!.GetComponent<SkinnedMeshRenderer>()!;
}
