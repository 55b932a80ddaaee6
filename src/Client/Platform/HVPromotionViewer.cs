namespace Larkfield;

/// <summary>Opens an advertising page of the game's publisher when this component starts.</summary>
[UnusedHere]
public class HVPromotionViewer : Component
{
    const int Location = 6;

    protected override void OnStarted()
    {
        if (SDKManager.instance.OrNull()?.halvernMgr.OrNull() is { } publisher)
            publisher.ShowPromotion(Location, null);
    }
}

/// <summary>Opens the store's review page when its popup appears, then closes the popup.</summary>
public class VLReview : Component
{
    protected override void OnEnabled()
    {
        if (SDKManager.instance.OrNull()?.halvernMgr.OrNull() is { } publisher)
            publisher.ShowReview(() =>
            {
                EngineLog.Info("CallBack ShowReview");
                CloseSoon();
            });
        else
            CloseSoon();
    }

    void CloseSoon() => VLUtil.Invoke2(this, () => PopupManager.close(Object), 0.5f, "");
}

/// <summary>The page ids of the publisher's game guide.</summary>
[UnusedHere]
public class HVGameGuide
{
    public static string GCOVA_1 = "233", GCOVA_2 = "234", GCOVA_3 = "237";
}
