namespace Larkfield;

public enum SUMMON_TYPE { ONE, TEN }

/// <summary>The film for summons whose best item is of this grade or above.</summary>
[LayoutData]
public class SummonEffect
{
    public int GRADE;
    public string EFFECT_NAME = "";
}

/// <summary>Shows what a summon has brought: one card, or a spread of them.</summary>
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

/// <summary>The notice on a summon's chances.</summary>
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

    /// <summary>Switches whether the notice is shown before the next summons.</summary>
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
