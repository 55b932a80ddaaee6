namespace Larkfield;

/// <summary>The details of one PvP mode.</summary>
public class PvpInfoController : Component
{
    public string pvpPopupName = "", pvpType = "";
    [State] public rk.Pvp? p;

    protected override void OnEnabled()
    {
        p = MainDataProvider.getPvpProvider()?.getInfoByType(pvpType);
        if (Object.GetComponent<DataMapper>() is not { } mapper)
            return;
        if (p != null)
            mapper.setData(p);
        PvpDataManager.SELECTED_PVP = p;
    }

    public void clicked()
    {
        if (this.Bound<rk.Pvp>() is not { } mode)
            return;
        PvpDataManager.SELECTED_PVP = mode;
        if (PopupManager.showPopup(pvpPopupName, isFirst: true) is { } popup && popup.Alive())
            (popup.GetComponent<DataMapper>().OrNull() ?? popup.GetComponent<PopupDataMapperDelegate>().OrNull()?.dataMapper)
                .OrNull()?.setData(mode);
    }

    /// <summary>Tells the player that a search without a text shows the whole list again.</summary>
    public void CheckSearchText(InputField input)
    {
        if (string.IsNullOrEmpty(input.value))
            MainDataManager.Toast(L.T("닉네임을 입력하지 않아, 목록이 갱신됩니다."));
    }
}

/// <summary>Shows a mode's rewards for a victory, a draw and a defeat.</summary>
public class PvpRewardController : Component
{
    public string PVP_TYPE = "ARENA";
    public GridMapper? reward_list;

    protected override void OnCreated()
    {
        if (MainDataProvider.getPvpProvider()?.getInfoByType(PVP_TYPE) is not { } mode
            || MainDataProvider.getRewardProvider()?.getList("PVP", $"{mode.PVP_IDX}") is not { } rows)
            return;
        (int Key, string Name)[] results = [(1, "승리"), (0, "무승부"), (-1, "패배")];
        reward_list.OrNull()?.setData(results.Select(result => new rk.PvpReward
        {
            type = L.T(result.Name),
            reward_list = rows.FindAll(row => row.SYSTEM_KEY == result.Key && row.REWARD_TYPE?.Contains("PVP") == true),
        }).ToList(), false);
    }
}

/// <summary>Shows the player's kills and deaths in this battle.</summary>
public class PvpMyKDController : Component
{
    public enum DP_TYPE { ALL, KILL, DEATH }

    public string format = "{0}/{1}";
    public DP_TYPE dpType = DP_TYPE.ALL;

    protected override void OnEnabled() => UpdateKillDeath();

    public void UpdateKillDeath()
    {
        if (Object.GetComponent<Label>() is not { } label || MainDataManager.getPvpDataManager() is not { } manager)
            return;
        label.text = dpType switch
        {
            DP_TYPE.ALL => string.Format(format, manager.MY_KILL, manager.MY_DEATH),
            DP_TYPE.KILL => string.Format(format, manager.MY_KILL),
            DP_TYPE.DEATH => string.Format(format, manager.MY_DEATH),
            _ => label.text,
        };
    }
}
