using System.Globalization;

namespace Larkfield;

/// <summary>A red dot that shows while something can be exchanged now.</summary>
public abstract class ExchangeDot : Component
{
    public SceneObject? redDotObj;

    /// <summary>The keys of the events that it watches.</summary>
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

    /// <summary>Updates the dot; without an entry it stays unchanged.</summary>
    public void RedDotCheck()
    {
        if (Items.getEventOnCheck() || !redDotObj.Alive())
            return;
        var open = Entries?.FindAll(entry => !IsUsedUp(entry) && entry.REWARD_LIST != null);
        if (open is { Count: > 0 })
            redDotObj.SetActive(open.Exists(entry => entry.REWARD_LIST!.TrueForAll(line => line.GOAL != 0 || line.IS_MAKABLE)));
    }
}

/// <summary>Watches the general exchange events and those of all listed keys.</summary>
public class AllChangeEventController : ExchangeDot
{
    private protected override List<rk.UserEventItemChange>? Entries => Items.getAllUserEventItemChangeList();

    /// <summary>A negative number of exchanges is no limit.</summary>
    private protected override bool IsUsedUp(rk.UserEventItemChange entry)
        => entry.MAX_GOAL >= 0 && entry.RECEIVE_GOAL >= entry.MAX_GOAL;

    public override void LoadChangeEventInfo()
    {
        Load("");
        foreach (var key in strValue.Split(',', StringSplitOptions.TrimEntries | StringSplitOptions.RemoveEmptyEntries))
            Load(key);
    }
}

/// <summary>Watches the exchange events of one key; an empty key stands for the general events.</summary>
public class ChangeEventController : ExchangeDot
{
    private protected override List<rk.UserEventItemChange>? Entries => Items.getUserEventItemChangeList(strValue);
    private protected override bool IsUsedUp(rk.UserEventItemChange entry) => entry.RECEIVE_GOAL >= entry.MAX_GOAL;
    public override void LoadChangeEventInfo() => Load(strValue);
}

/// <summary>The event popup's tab with the level package, which the settings choose.</summary>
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
