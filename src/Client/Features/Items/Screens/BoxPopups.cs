namespace Larkfield;

/// <summary>Asks how many boxes to open.</summary>
public class UseGachaCountController : CountChooser
{
    public Label? cntLabel;

    long boxSeq;
    Action? cb;

    protected override (string, string) LimitTexts
        => ("최대 수량입니다. 더 이상 사용 개수를 증가시킬 수 없습니다.", "최소 수량입니다. 더 이상 사용 개수를 감소시킬 수 없습니다.");

    /// <summary>Sets the stack of boxes from which the player opens some. `remain_inven` is the number of free bag
    /// slots, or 0 if the contents of the boxes need none.</summary>
    public void InitUserItem(rk.UserItem user_item, int remain_inven, Action? cb)
    {
        (boxSeq, this.cb) = (user_item.ITEM_SEQ, cb);
        // Opening all boxes also frees the slot that they occupy, so one missing slot doesn't matter.
        var fitting = remain_inven != 0 && remain_inven + 1 < user_item.ITEM_CNT ? remain_inven : user_item.ITEM_CNT;
        maxCnt = Math.Min(fitting, user_item.Row.STACK_CNT);
        Object.Bind(user_item.clone());
        SetCount(maxCnt);
    }

    protected override void ShowCount() => cntLabel.OrNull()?.text = $"{Count}";

    public void AddCount() => Step(1);
    public void SubCount() => Step(-1);
    public void MaxCount() => SetCount(maxCnt);
    public void MinCount() => SetCount(1);
    public void setCountBySlider() => FollowSlider();
    public void UseItems() => MainDataManager.itemMgr!.useItems(boxSeq, 0, Count, cb);
    public void Cancel() => PopupManager.close(Object);
}

/// <summary>Lets the player choose an item from a box.</summary>
public class UseGachaPickController : Component
{
    public GridMapper? mapper;
    public DataMapper? InfoLayer;

    /// <summary>The confirm button. It is checked (enabled) once an item is selected.</summary>
    public VLCheckBox? button;
    public Table[] optionT = [];

    long boxSeq;
    rk.Item? picked;
    Action? cb;

    protected override void OnCreated()
    {
        GetComponent<PopupConfirmHandler>().OrNull()?.setOKNoClose(UseItem);
        InfoLayer.OrNull()?.setData(ItemProvider.EMPTY);
        button.OrNull()?.setChecked(false);
    }

    protected override void OnDisabled() => picked?.PICKED = false;

    public void setData(rk.UserItem? user_item, Action? cb)
    {
        if (user_item is null or { ITEM_SEQ: 0 })
            return;
        (boxSeq, this.cb) = (user_item.ITEM_SEQ, cb);
        mapper.OrNull()?.setData(user_item.Row.AVAIL_GACHA_LIST, false);
    }

    public void pickItem(rk.Item it)
    {
        picked?.PICKED = false;
        (picked = it).PICKED = true;
        InfoLayer.OrNull()?.setData(it);
        foreach (var table in optionT)
            table.Reposition();
        button.OrNull()?.setChecked(true);
        mapper.OrNull()?.reloadDrawedData();
    }

    public void UseItem()
    {
        if (picked is not { } choice)
            ItemDialogs.Alert("안내", "선택한 아이템이 없습니다.");
        else
            PopupManager.showConfirmPopup2(L.T("안내"), L.T("선택한 아이템을 획득하시겠습니까?"), $"[{choice.ITEM_NAME}]",
                () => MainDataManager.itemMgr!.useItems(boxSeq, choice.ITEM_IDX, 1, cb));
    }
}

public class GachaPickSlotController : Component
{
    public void selectItem()
    {
        if (this.Bound<rk.Item>() is { ITEM_IDX: not 0 } choice)
            GetComponentAbove<UseGachaPickController>().OrNull()?.pickItem(choice);
    }
}
