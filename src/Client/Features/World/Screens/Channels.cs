namespace Larkfield;

/// <summary>The channel popup: lists the least crowded channels of the current stage and those of party members, and
/// has an input field for any other.</summary>
public class ChannelController : Component
{
    public SceneObject? channelPopup, PartyLayer;

    /// <summary>The input field for a channel number.</summary>
    public InputField? channelNumLabel;

    /// <summary>Places the two lists of channels (copies of a stage) below each other: those that party members are in,
    /// and the recommended ones.</summary>
    public Table? table;
    public GridMapper? l1, l2;

    static UserInfoDataManager? User => MainDataManager.userInfoMgr;

    protected override void OnEnabled() => ReEnable();

    protected override void OnDisabled()
    {
        if (GetComponent<ToggleLayerUtil>() is { action: ToggleLayerUtil.Action.Hide } toggle)
            toggle.OnToggleOff();
    }

    public void ReEnable()
    {
        if (Session.vsession?.userInfo is not { } player)
        {
            Log.Error("No User Info Error");
            return;
        }
        Object.Bind(player);
        User?.GetStageChannelList(User.NowStage());
        channelNumLabel.OrNull()?.value = "";
    }

    /// <summary>Shows the channels (copies) of the current stage, as last received from the server.</summary>
    public void setChannelLayer()
    {
        PartyLayer.OrNull()?.SetActive(User?.getUserInfo()?.IN_PARTY == true);
        l1.OrNull()?.setData(User?.getPartyChannelInfo(), false);
        l2.OrNull()?.setData(User?.getRecommendChannelInfo(), false);
        if (!table.Alive())
            return;
        table.Reposition();
        VLUtil.ResetPosition(table);
    }

    /// <summary>Switches to the channel whose number was typed. Ignores text that isn't a number.</summary>
    public void ChangeChannel()
    {
        var typed = channelNumLabel.OrNull()?.value.Trim() ?? "";
        if (typed == "")
            MainDataManager.Toast(L.T("채널을 입력하세요."));
        else if (User?.NowStage() is not { } stage)
            Log.Error("No Stage Info");
        else if (TypedNumber.Parse(typed) is >= 0 and var number)
            User.GetChannelInfo(stage.STAGE_IDX, number, crowd => Offer(number, isFull: crowd >= stage.CHANNEL_MAX_USER));
    }

    internal static void Offer(int channel, bool isFull)
    {
        if (isFull)
            MainDataManager.Toast(L.T("채널이 가득찼습니다."));
        else if (channel == User?.getCurrentChannel())
            MainDataManager.Toast(L.T("현재 입장 중인 채널입니다."));
        else
            PopupManager.showConfirmPopup(L.T("채널 변경"), L.T("_NUM_ 채널로 변경하시겠습니까?")!.Replace("_NUM_", $"{channel}"),
                () => User?.ChangeChannel(channel));
    }

    public void DisablePopup() => channelPopup.OrNull()?.SetActive(false);
}

/// <summary>A channel of the current stage in the list of the channel popup. The player can switch to it.</summary>
public class ChannelSlotController : Component
{
    const int Full = 4;

    public void ChangeChannel()
    {
        if (this.Bound<rk.ChannelInfo>() is { } channel)
            ChannelController.Offer(channel.CHANNEL_NUM, channel.CHANNEL_STATE == Full);
    }
}
