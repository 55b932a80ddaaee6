/*
 * Gives the screens types to call for the battlefield, hero figures, video volume, tutorials and
 * mode selection. The methods with empty bodies return at once and change nothing, so a caller
 * can't rely on an effect from them. CreateUnitDisplay does build something: a wrapper whose
 * gameObject is a new scene object. The fields hold only what other code assigns to them.
 */
namespace Larkfield;

// What the screens call of classes that are being built elsewhere. Each goes when the real one arrives.

// The field

public partial class KBattleScript
{
    public partial class FlyingObject
    {
        public ZManagedUnitGameObject? gameObject;
    }
}

public partial class ZUnitObject;

/// A hero's figure.
public partial class ZManagedUnitGameObject
{
    public SceneObject? gameObject;

    /// <summary>
    /// Uses only the name and the root, whose object goes to the new SceneObject, so root must not
    /// be null. Different values of jobSeq, equips or manager give the same figure.
    /// </summary>
    public static ZManagedUnitGameObject CreateUnitDisplay(string name, int jobSeq, int[] equips, Transform root, object? manager)
        => new() { gameObject = new(name, root.Object) };

    public void SetEquip(int[] equips) { }
}

public static class VLObjectManagerDummy
{
    public static object? instance;
}

public static class NPCFactory
{
    public static void UpdateNpc() { }
    public static void Clear() { }
}

public partial class InitHeroController : Component
{
    public SceneObject? m_SelectEffect;
    public HeroSelectController? hsc;
}

public partial class HeroSelectController : Component
{
    public bool _HideEffect;
}

public partial class BattlePvpController : Component
{
    public void initPvpBattle() { }
}

public partial class VLFindMinimapCamera : Component
{
    public static void MinimapOff() { }
}

public partial class MobileBloomGlow : Component;

/// What a film tells.
public enum MediaEvent { None, FinishedPlaying }

public partial class MediaPlayerVolume : Component
{
    public void SetVolume(float volume) { }
}

// Tutorials and modes

public partial class TutorialCloser : Component;
public partial class TutorialHoldController : Component;

public partial class OpenTutorialController : Component
{
    public void setTypeInfo(List<rk.TypeInfo> opened) { }
}

public partial class ModeSlotController
{
    public static void setSelectMode(rk.Mode mode) { }
}
