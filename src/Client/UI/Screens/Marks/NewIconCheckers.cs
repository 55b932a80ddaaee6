namespace Larkfield;

/// <summary>Shows a "new" mark while the counter `CheckKey` is above `NewCheckCount`.</summary>
[UnusedHere]
public class NewIconChecker : Component
{
    public enum CountChkList
    {
        POST_CNT, MISSION_CNT, ACHIEVE_CNT, COLLECTION_F_CNT, COLLECTION_D_CNT, COLLECTION_R_CNT, MSG_CNT, FRIEND_REQUESTED_CNT,
        GUILD_ACHV_CNT, HERO_COLLECTION, COLLECTION_C_CNT,
    }

    public int NewCheckCount;
    public CountChkList CheckKey;
    public SceneObject? NewIconLayer;

    protected override void OnEnabled() => checkNew();

    public void checkNew()
    {
        if (NewIconLayer.Alive())
            NewIconLayer.SetActive(CountChecker.getCount(CheckKey.ToString()) > NewCheckCount);
    }
}

/// <summary>Shows a "new" mark and animates the icon next to it while the counter `CheckKey`, such as the number of
/// mails, exceeds `NewCheckCount`.</summary>
public class NewIconCheckerPinpong : Component
{
    public enum CountChkList { POST_CNT }

    public int NewCheckCount;
    public CountChkList CheckKey;

    /// <summary>The icon to animate. Has the tweens and a `UIAnimationController` that plays them.</summary>
    public SceneObject? OriginIconLayer;
    public SceneObject? NewIconLayer;

    protected override void OnEnabled() => checkNew();

    public void checkNew()
    {
        if (!OriginIconLayer.Alive() || !NewIconLayer.Alive())
            return;
        var isNew = CountChecker.getCount(CheckKey.ToString()) > NewCheckCount;
        if (OriginIconLayer.GetComponent<UIAnimationController>() is { } tweens)
            if (isNew)
                tweens.UITweenerON();
            else
                tweens.UITweenerOff();
        NewIconLayer.SetActive(isNew);
    }
}
