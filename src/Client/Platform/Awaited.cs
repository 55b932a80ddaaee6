namespace Larkfield;

// What this folder calls of classes that are being built elsewhere. Each goes when the real one arrives.

/// Billing.
public partial class HalvernIAP : SDKComponent
{
    public string? GetZone() => SDKManager.instance.OrNull()?.halvernMgr.OrNull()?.nGameZone;
    public string GetMarketType() => "googleplay";
}

/// The sounds of units in the field stand below this object.
public partial class SoundHandler
{
    static Transform? root;
    public static void SetRoot(Transform r) => root = r;
}

public static partial class BattleSoundManager
{
    public static void PreloadSound() { }
}
