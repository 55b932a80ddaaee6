namespace Larkfield;

/// <summary>Offers a tutorial when this object is shown and the feature is unlocked, but only once per
/// player.</summary>
public class OnceTutorialController : Component
{
    public string TUTORIAL_KEY = "", TUTORIAL_PREFAB_NAME = "";

    /// <summary>With `SYSTEM_KEY`, selects the row of the table DISPLAY_CONDITION that says when the explained feature
    /// is unlocked.</summary>
    public string SYSTEM_TYPE = "";
    public int SYSTEM_KEY;

    public string title = "";

    protected override void OnEnabled()
    {
        var isLocked = MainDataProvider.getDisplayConditionProvider()?.getInfoTrue(SYSTEM_TYPE, SYSTEM_KEY) is { IS_OPEN: false };
        if (!isLocked && TutorialOffers.Take(TUTORIAL_KEY))
            TutorialPopupController.Offer(L.T(title)!, TUTORIAL_PREFAB_NAME, isAboutField: false);
    }
}

/// <summary>Opens a tutorial without asking, the first time that a low-level player sees this object.</summary>
public class FirstTimeTutorial : Component
{
    public string TUTORIAL_PREFAB_NAME = "";

    /// <summary>The highest hero level at which the tutorial still opens.</summary>
    public int maxLevel = 4;

    SceneObject? tutorial;

    protected override void OnEnabled()
    {
        if (MainDataManager.unitMgr?.MAIN_UNIT is { } hero && hero.LEVEL <= maxLevel)
            Calm.Then(Open);
    }

    // Opens the tutorial if this object is still visible. It may have disappeared while the tutorial waited for the end
    // of a fight; then the tutorial opens the next time.
    void Open()
    {
        if (this.Alive() && Object.ActiveInHierarchy && MainDataManager.userInfoMgr is { IS_TUTORIAL_PLAYING: false }
            && TutorialOffers.Take(TUTORIAL_PREFAB_NAME))
            tutorial = PopupManager.showTutorialPopup(TUTORIAL_PREFAB_NAME);
    }

    // Closes the tutorial when what it explains has gone, because the player has done it in another way.
    protected override void OnDisabled()
    {
        if (tutorial.Alive())
        {
            tutorial.GetComponent<TutorialCloser>().OrNull()?.SetForceOff();
            tutorial.Destroy();
        }
        tutorial = null;
    }
}

/// <summary>Offers the tutorial for an unlocked feature when the toast that announces it has disappeared and the player is in
/// an open field. Each player is offered a tutorial only once.</summary>
public class OpenTutorialController : Component
{
    static readonly string[] WithTutorial =
        ["MAIN_COLLECT", "MAIN_TRADE", "MAIN_RETRIEVE", "COMPOSECOLLECTION", "COMPOSECRYSTAL", "ACHIEVEMENT"];

    [State] public rk.TypeInfo? Tuto_type;
    [State] public string TUTORIAL_PREFAB_NAME = "";

    public void setTypeInfo(List<rk.TypeInfo> ti)
    {
        if (Tuto_type != null)
            return;
        Tuto_type = ti.Find(opened => WithTutorial.Contains(opened.TYPE) && TutorialOffers.Take(TutorialOffers.Prefix + opened.TYPE));
        if (Tuto_type != null)
            TUTORIAL_PREFAB_NAME = TutorialOffers.Prefix + Tuto_type.TYPE;
    }

    protected override void OnDestroyed()
    {
        if (Tuto_type != null && TUTORIAL_PREFAB_NAME != "")
            TutorialPopupController.OfferInPeace(Tuto_type.NAME ?? "", TUTORIAL_PREFAB_NAME);
    }
}

/// <summary>Stores which tutorials each player has been offered. They are stored before the player answers, so that
/// none is offered twice.</summary>
static class TutorialOffers
{
    public const string Prefix = "TUTORIAL_";
    const string Made = "Y";

    /// <summary>Records that the player has been offered the tutorial `stem`. Returns false if he was offered it
    /// before, or if nobody is signed in.</summary>
    public static bool Take(string stem)
    {
        if (MainDataManager.getUserInfoDataManager()?.getUserInfo() is not { } player)
            return false;
        var key = $"{stem}_{player.USER_SEQ}";
        if (KeyValueStore.GetText(key) == Made)
            return false;
        KeyValueStore.Set(key, Made);
        return true;
    }

    /// <summary>Whether the player has already used the feature that the tutorial explains, because his quest asked for
    /// it.</summary>
    public static bool IsNeedless(string tutorial)
        => MainDataProvider.getDisplayConditionProvider()?.getInfoTrue(tutorial.Replace(Prefix, ""), 0) is { CHECK_TYPE: "QUEST" } row
            // A step that leads into a dungeon doesn't ask for the new feature.
            && MainDataProvider.getQuestProvider()?.getQuestInfo(row.CHECK_VALUE, row.CHECK_VALUE_2 + 1)
                is { PROCESS_TYPE: "ALL", CONDITIONS: [{ CHECK_TYPE: "CHECK" }, ..] } next
            && (next.IS_QUEST_DONE
                || MainDataManager.getQuestDataManager()?.isUserQuestDone(next.QUEST_IDX, next.QUEST_ORDER) == true);
}
