using System.Globalization;

namespace Larkfield;

/// <summary>A red dot that is visible while the player can exchange items for a reward in an event.</summary>
public abstract class ExchangeDot : Component
{
    public SceneObject? redDotObj;

    /// <summary>The key of the exchange event that the dot stands for. An `AllChangeEventController` accepts several
    /// keys, separated by commas.</summary>
    public string strValue = "";

    private protected static ItemDataManager Items => MainDataManager.getItemDataManager()!;

    private protected abstract List<rk.UserEventItemChange>? Entries { get; }
    private protected abstract bool IsUsedUp(rk.UserEventItemChange entry);

    protected override void OnCreated()
    {
        if (Entries == null)
            LoadChangeEventInfo();
        else
            RedDotCheck();
    }

    public abstract void LoadChangeEventInfo();

    private protected void Load(string key)
        => MainDataManager.getUserInfoDataManager()!.getUserChangeEvent(key, () => this.OrNull()?.RedDotCheck());

    /// <summary>Shows or hides the red dot, depending on whether the player has the items for one of the exchanges that
    /// are left.</summary>
    public void RedDotCheck()
    {
        if (Items.getEventOnCheck() || !redDotObj.Alive())
            return;
        var open = Entries?.FindAll(entry => !IsUsedUp(entry) && entry.REWARD_LIST != null);
        if (open is { Count: > 0 })
            redDotObj.SetActive(open.Exists(entry => entry.REWARD_LIST!.TrueForAll(line => line.GOAL != 0 || line.IS_MAKABLE)));
    }
}

/// <summary>The red dot for item exchanges: the general exchange, and those of the events listed in
/// `strValue`.</summary>
public class AllChangeEventController : ExchangeDot
{
    private protected override List<rk.UserEventItemChange>? Entries => Items.getAllUserEventItemChangeList();

    /// <summary>Whether all exchanges are used up. A negative MAX_GOAL means no limit.</summary>
    private protected override bool IsUsedUp(rk.UserEventItemChange entry)
        => entry.MAX_GOAL >= 0 && entry.RECEIVE_GOAL >= entry.MAX_GOAL;

    public override void LoadChangeEventInfo()
    {
        Load("");
        foreach (var key in strValue.Split(',', StringSplitOptions.TrimEntries | StringSplitOptions.RemoveEmptyEntries))
            Load(key);
    }
}

/// <summary>Shows a red dot while the player can exchange items for a reward in the event with the key `strValue`. If
/// `strValue` is empty, the dot stands for all events without a key.</summary>
[UnusedHere]
public class ChangeEventController : ExchangeDot
{
    private protected override List<rk.UserEventItemChange>? Entries => Items.getUserEventItemChangeList(strValue);
    private protected override bool IsUsedUp(rk.UserEventItemChange entry) => entry.RECEIVE_GOAL >= entry.MAX_GOAL;
    public override void LoadChangeEventInfo() => Load(strValue);
}

/// <summary>Shows the event popup's level-up package tab if the server settings name a product for it.</summary>
public class EventPopupController : Component
{
    public SceneObject? objTabLevelup;

    protected override void OnEnabled()
    {
        var text = SettingProvider.GlobalSetting.LEVELUP_CASH_PRODUCT_SEQ_1?.Split(',')[0] ?? "";
        if (!int.TryParse(text, NumberStyles.Integer, CultureInfo.InvariantCulture, out var product) && text != "")
            Log.Error($"LEVELUP_CASH_PRODUCT_SEQ_1 is no number: {text}");
        if (objTabLevelup.Alive())
            objTabLevelup.SetActive(product > 0);
        if (product > 0)
            MainDataManager.getCashProductDataManager()?.SetPopLevelupPackageCashProductSeq(product);
    }
}
