namespace Larkfield;

/// <summary>Lets the growth guide open the page about the hero's affinity with NPCs.</summary>
public class GrowthGuideController : Component
{
    public void OpenCommunityPopup() => GetComponentAbove<MyDetailInfoController>().OrNull()?.OnOffCommunityPopup();
}

public class GrowthGuideSlotController : Component
{
    public void OpenCommunityPopup() => GetComponentAbove<MyDetailInfoController>().OrNull()?.OnOffCommunityPopup();
}

/// <summary>A page of the publisher's game guide. Reading it gives a reward once.</summary>
public class GuideKitController : Component
{
    /// <summary>Selects this page's row in the table of the game guide, by its `GUIDE_KEY`.</summary>
    public string guidekitKey = "";
    [State] public DataMapper? dm;

    protected override void OnCreated() => dm = GetComponent<DataMapper>();

    protected override void OnEnabled()
    {
        if (dm.Alive() && MainDataProvider.getGameGuideProvider()?.getInfoByKey(guidekitKey) is { } kit)
            dm.setData(kit);
    }

    public void getGameGuideKit()
    {
        if (!dm.Alive() || dm.getData<rk.GameGuide>() is not { } kit
            || MainDataProvider.getTryCountProvider()?.getInfo(kit.TRY_CNT_IDX) is not { } row
            || SDKManager.instance.OrNull()?.halvernMgr.OrNull() is not { } publisher)
            return;
        var used = MainDataManager.getTryCountDataManager()?.GetInfo(kit.TRY_CNT_IDX)?.CNT ?? 0;
        publisher.ShowGameGuide(kit.GUIDE_ID, () =>
        {
            if (used < row.CNT && this.Alive())
                ReceiveGuideRewardPopupOpen();
        });
    }

    public void ReceiveGuideRewardPopupOpen()
    {
        if (!dm.Alive())
            return;
        if (dm.getData<rk.GameGuide>() is not { } kit)
        {
            Log.Error("gg is null");
            return;
        }
        var popup = PopupManager.showPopup("GuideKitReceivePopup", isFirst: true);
        if (!popup.Alive())
            return;
        popup.GetComponent<DataMapper>().OrNull()?.setData(kit);
        popup.GetOrAddComponent<PopupConfirmHandler>().setOK(ReceiveReward);
    }

    public void ReceiveReward()
    {
        if (GetComponent<DataMapper>() is not { } shown)
            Log.Error("dm is null");
        else if (shown.getData<rk.GameGuide>() is not { } kit)
            Log.Error("gg is null");
        else
            MainDataManager.getUserInfoDataManager()?.GetGuideKitReward(kit.GUIDE_KEY ?? "", kit.TRY_CNT_IDX,
                () => shown.OrNull()?.reloadData());
    }
}
