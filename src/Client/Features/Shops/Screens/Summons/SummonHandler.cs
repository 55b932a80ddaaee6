namespace Larkfield;

public enum SUMMON_TYPE { ONE, TEN }

/// <summary>An effect that is played before the items from a summon are shown, if the best of them has at least the
/// grade `GRADE`.</summary>
[LayoutData]
public class SummonEffect
{
    public int GRADE;
    public string EFFECT_NAME = "";
}

/// <summary>Shows the random items that the player got from a summon in the store: one card, or several.</summary>
public class SummonHandler : Component
{
    public SummonResultController? one_Obj, ten_Obj;

    public void setData(rk.UserItem[] rewards)
    {
        var isOne = rewards.Length == 1;
        one_Obj.OrNull()?.Object.SetActive(isOne);
        ten_Obj.OrNull()?.Object.SetActive(!isOne);
        (isOne ? one_Obj : ten_Obj).OrNull()?.SetRewards(rewards);
    }
}

/// <summary>The popup that shows, before a summon, how likely each item grade is.</summary>
public class SummonInfoPopupController : Component
{
    public SceneObject? showOnceCheckbox, check_flag;
    public string pref_key = "SummonInfoShow_pref_key";

    protected override void OnCreated()
    {
        ShowCheckbox(false);
        if (check_flag.Alive())
            check_flag.SetActive(false);
    }

    /// <summary>Stores whether the player wants to see this popup again at the next summons.</summary>
    public void Check()
    {
        var isWanted = KeyValueStore.GetText(pref_key) != "N";
        KeyValueStore.Set(pref_key, isWanted ? "N" : "Y");
        if (check_flag.Alive())
            check_flag.SetActive(isWanted);
    }

    public void ShowCheckbox(bool isShown)
    {
        if (showOnceCheckbox.Alive())
            showOnceCheckbox.SetActive(isShown);
    }

    public void SortingPanel(int depth, string sortingLayer)
    {
        if (Object.GetComponentBelow<Panel>(includeInactive: true) is not { } panel)
            return;
        panel.depth = depth;
        panel.sortingLayer = sortingLayer;
    }
}
