using System.Globalization;

namespace Larkfield;

/// <summary>Provides named time periods. The player is notified when a period with a notice begins.</summary>
public class TimeConditionProvider() : DataProviderDicString<rk.TimeCondition>(row => row.TIME_KEY)
{
    public override string RESOURCE_NAME => "TIME_CONDITION";

    public override void InitSerial()
    {
        foreach (var row in dic.Values)
            if (!string.IsNullOrEmpty(row.NOTICE_PREFAB))
                MainDataManager.instance.OrNull()?.AddOnTimeAction(row.TIME_KEY!, () => Notify(row.TIME_KEY!, row.NOTICE_PREFAB));
    }

    static void Notify(string key, string notice)
    {
        if (MainDataProvider.getDisplayConditionProvider()?.getDisplayConditionResult(key, 0) == false)
            return;
        TimerUtil.GetPeriodByKey(key, out var start, out var end);
        PopupManager.ShowContentsOpen(notice,
            string.Format(CultureInfo.InvariantCulture, "{0:HH:mm} ~ {1:HH:mm}", start, end), null);
        if (key == "GUILD_RVR_ENTER")
            MainDataManager.getPvpDataManager()?.Fire("onGuildRvrEnterPossible");
    }
}
