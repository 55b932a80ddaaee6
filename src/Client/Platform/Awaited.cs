namespace Larkfield;

// What this folder calls of classes that are being built elsewhere. Each goes when the real one arrives.

public partial class QuestDataManager
{
    internal rk.UserQuest? max_main_quest;
    public rk.UserQuest getMaxMainQuestList() => max_main_quest ?? new();
}

public partial class OptionController : SDKComponent
{
    public static bool ChannelEnabled => KeyValueStore.GetText("CHANNEL_YN", "Y").Contains('Y');
}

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
