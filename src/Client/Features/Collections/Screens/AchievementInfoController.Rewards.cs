namespace Larkfield;

// Requests the reward of a goal. If the server refuses, the local records are outdated and are loaded again.
public partial class AchievementInfoController
{
    // The collection achievement whose reward is being requested from the server. Null if there is no such request.
    rk.UserAchievement? reward_achieve;

    public void ReceiveRewardPopupOpen()
    {
        if (Record is not { } record)
            return;
        // Copy the achievement's record for the popup, because the request changes the original to the achievement's
        // next step.
        var taken = record.USER_ACHIEVE_CLONE;
        Manager.ReceiveAchievement(record.ACHIEVEMENT_IDX, () => OpenFor("AchieveReceivePopup", taken), () => Reload(() =>
        {
            Redraw();
            Manager.Fire("onResetMissionUpdate");
        }));
    }

    /// <summary>Takes the reward for the achievement's current step, and shows the achievement's next step in the same
    /// slot.</summary>
    public void ReceiveRewardPopupOpenNow()
    {
        if (Record is not { } record)
            return;
        var taken = record.USER_ACHIEVE_CLONE;
        Manager.ReceiveAchievement2(record.ACHIEVEMENT_IDX, updated =>
        {
            OpenFor("AchieveReceivePopup", taken);
            if (updated != null && this.Alive())
                MoveToPlace(updated);
        }, () => Reload(Redraw));
    }

    void MoveToPlace(rk.UserAchievement updated)
    {
        Shown!.setData(updated);
        if (!gm.Alive())
            gm = GetComponentAbove<GridMapper>();
        if (!gm.Alive())
            return;
        Object.Name = gm.name_exp.Replace("{}", updated.ORDER_BY_STATUS2);
        gm.RepositionAndResetPosition(true);
    }

    public void ReceiveGuildReward()
    {
        if (Record is not { } record)
            return;
        // copied first, because the request moves the record on to its next step
        var taken = record.USER_ACHIEVE_CLONE;
        Manager.ReceiveGuildAchievement(record.ACHIEVEMENT_IDX, () =>
        {
            OpenFor("AchieveReceivePopup", taken);
            guildAchivList.OrNull()?.Refresh();
        }, () =>
        {
            if (guildAchivList.Alive())
                guildAchivList.Refresh();
            else
                Manager.loadGuildUserAchievement(() => DropRow(record));
        });
    }

    public void CollectionReceiveRewardPopupOpen()
    {
        if (reward_achieve != null || Record is not { } record)
            return;
        var isAsked = Manager.ReceiveAchievement(record.ACHIEVEMENT_IDX, () =>
        {
            reward_achieve = null;
            ToastFor("CollectionReceivePopup", record);
            record.ACHIEVE_STATUS = "REWARD_DONE";
            if (this.Alive())
                Shown!.setData(record);
        }, () =>
        {
            reward_achieve = null;
            Reload(() => DropRow(record));
        });
        if (isAsked)
            reward_achieve = record;
    }

    static void Reload(Action then) => Manager.loadUserAchievement(then, true);

    void DropRow(rk.UserAchievement record)
    {
        record.ACHIEVEMENT = null;
        Redraw();
    }

    void Redraw()
    {
        if (this.Alive())
            Shown.OrNull()?.reloadData();
    }
}

/// <summary>A reward icon that shows details when clicked.</summary>
public class AchieveRewardController : Component
{
    readonly rk.Reward reward = new();

    public void ShowRewardInfo() => Show(this.Bound<rk.Reward>());

    public void ShowEventRewardInfo()
    {
        if (this.Bound<rk.EventReward>() is not { } line)
            return;
        (reward.REWARD_VALUE, reward.REWARD_TYPE, reward.REWARD_CNT) = (line.REWARD_VALUE, line.REWARD_TYPE, line.REWARD_CNT);
        Show(reward);
    }

    public void ShowLootInfo()
    {
        if (this.Bound<rk.DiceReward>() is not { } loot)
            return;
        (reward.REWARD_VALUE, reward.REWARD_TYPE, reward.REWARD_CNT) = (loot.REWARD_VALUE, loot.REWARD_TYPE, loot.REWARD_CNT);
        Show(reward);
    }

    static void Show(rk.Reward? shown)
    {
        if (shown != null && PopupManager.showPopup("AchieveRewardPopup", isFirst: true) is { } popup && popup.Alive()
            && popup.GetComponent<DataMapper>() is { } mapper)
            mapper.setData(shown);
    }
}

/// <summary>The list of achievement levels, scrolled to the player's current level.</summary>
public class AchvInfoFocusListController : ListController
{
    public ScrollView? sv;

    /// <summary>How many slots are visible. `FocusStartIdx` is the index of the first one that can be
    /// centred.</summary>
    public int MaxDrawNum = 3, FocusStartIdx = 1;

    public override void drawList()
    {
        base.drawList();
        if (!IsCallPending(nameof(FocusingAchvInfoSlot)))
            CallLater(nameof(FocusingAchvInfoSlot), 0.1f);
    }

    public void FocusingAchvInfoSlot()
    {
        if (!gridMapper.Alive() || !gridMapper.grid.Alive() || !sv.Alive())
            return;
        var slots = gridMapper.grid.Object.Children.ToList();
        var last = slots.Count + FocusStartIdx - MaxDrawNum;
        if (last < 1)
            return;
        var own = slots.FindIndex(slot => slot.GetComponent<DataMapper>().OrNull()?.getData<rk.LevelExp>()
            is { EQUAL_CURRENT_ACHIEVE_LEVEL: true });
        var center = gridMapper.grid.Object.GetOrAddComponent<CenterOnChild>();
        center.CenterOn(slots[own < 0 ? FocusStartIdx : Math.Clamp(own, FocusStartIdx, last)]);
    }
}
