namespace Larkfield;

/// <summary>One stat of the awakening stone, with its plus and minus buttons.</summary>
public class AwStoneSlotController : Component
{
    public Label? Used_Point_Label, Used_Value_Label;
    public SceneObject? PlusBtn, MinusBtn;

    [State] public AwStonePopupController? AwStoneManager;
    [State] public int CurrentStatAwIdx, temp_used_point;
    [State] public bool isPlus = true;
    [State] public rk.AwStone? AwStoneData;

    static UnitDataManager Heroes => MainDataManager.unitMgr!;

    protected override void OnStarted()
    {
        AwStoneData = this.Bound<rk.AwStone>();
        if (AwStoneData == null)
            return;
        AwStoneManager = GetComponentAbove<AwStonePopupController>();
        CurrentStatAwIdx = AwStoneData.AWAKENING_IDX;
        SettingUsedPoint();
    }

    protected override void OnEnabled()
    {
        if (AwStoneData != null)
            SettingUsedPoint();
    }

    /// <summary>Updates the displayed points after the awakening stone has changed.</summary>
    internal void Refresh()
    {
        GetComponent<DataMapper>().OrNull()?.reloadData();
        OnEnabled();
    }

    public void SettingUsedPoint()
    {
        temp_used_point = Heroes.getAwStoneTempUsedPoint(CurrentStatAwIdx);
        DisplayTempUsedPoint(true);
    }

    public void DisplayTempUsedPoint(bool isStart)
    {
        checkPlusMinusBtnEnable();
        if (AwStoneData is not { } stone)
            return;
        Heroes.setAwStoneTempUsedPoint(CurrentStatAwIdx, temp_used_point);
        Show(Used_Point_Label, temp_used_point);
        Show(Used_Value_Label, temp_used_point * stone.VALUE);
        if (isStart || !AwStoneManager.Alive())
            return;
        AwStoneManager.TabDic.GetValueOrDefault(AwStoneManager.CurrentTab).OrNull()?.GetComponent<AwStoneTabController>()
            .OrNull()?.SetPlusPoint(isPlus);
        AwStoneManager.CheckCategory(AwStoneManager.CurrentTab);
    }

    static void Show(Label? label, int gain)
    {
        if (!label.Alive())
            return;
        label.Object.SetActive(gain != 0);
        label.text = $"+ {gain}";
    }

    public void checkPlusMinusBtnEnable()
    {
        if (AwStoneManager.Alive() && AwStoneManager.temp_RestPoint == 0)
            AwStoneManager.notifyToAllAwsSlot(false);
        else if (PlusBtn.OrNull()?.ActiveSelf == false)
            AwStoneManager.OrNull()?.notifyToAllAwsSlot(true);
        MinusBtn.OrNull()?.SetActive(temp_used_point > 0);
    }

    public void StatPlusBtnClick()
    {
        if (AwStoneData is not { } stone || !AwStoneManager.Alive())
            return;
        if (Heroes.MAIN_UNIT?.STONE_LV < stone.OPEN)
        {
            PopupManager.ToastAlert(L.T("각성의돌 레벨이 부족합니다."));
            return;
        }
        if (!AwStonePopupController.IsOpened(stone))
        {
            PopupManager.ToastAlert(L.T("선행 스탯 레벨이 부족합니다."));
            return;
        }
        if (stone.USED_POINT + temp_used_point >= stone.MAX_LV)
        {
            PopupManager.ToastAlert(L.T("스탯 강화 최대량 입니다."));
            return;
        }
        if (!AwStoneManager.TempStatPlus(CurrentStatAwIdx))
        {
            DisplayTempUsedPoint(true);
            return;
        }
        temp_used_point++;
        isPlus = true;
        DisplayTempUsedPoint(false);
    }

    public void StatMinusBtnClick()
    {
        if (!AwStoneManager.Alive())
            return;
        if (temp_used_point < 1)
        {
            PopupManager.ToastAlert(L.T("스탯이 더 이상 내려갈 수 없습니다."));
            return;
        }
        if (IsNeeded())
        {
            PopupManager.ToastAlert(L.T("선행 스탯 레벨이 부족합니다."));
            return;
        }
        if (!AwStoneManager.TempStatMinus(CurrentStatAwIdx))
        {
            DisplayTempUsedPoint(true);
            return;
        }
        temp_used_point--;
        isPlus = false;
        DisplayTempUsedPoint(false);
    }

    // Whether another stat with unsaved points requires the point that the player takes back.
    bool IsNeeded() => MainDataProvider.getAwStoneProvider()!.list.Exists(other => other.REQUIRE == CurrentStatAwIdx
        && other.REQUIRE_LV >= AwStonePopupController.PointsOf(CurrentStatAwIdx)
        && Heroes.getAwStoneTempUsedPoint(other.AWAKENING_IDX) > 0);
}
