namespace Larkfield;

// Guide slots that suggest how a hero can become stronger.

/// <summary>Shows a suggestion below the quest list if the hero's level is too low for the main quest. Checks this
/// again in each new field.</summary>
public class LevelUpGuideSlotController : GuideSlot
{
    /// <summary>An arrow that points at the slot until the player first taps it.</summary>
    public SceneObject? ArrowObject;
    [State] public bool isFirstClick = true;

    LoadingController? loading;
    Action? checkAgain;

    protected override void OnStarted()
    {
        loading = LoadingController.s_instance.OrNull();
        loading.OrNull()?.AddNoResetEvent(checkAgain = setSlotLayer);
        setSlotLayer();
        ArrowObject.OrNull()?.SetActive(isFirstClick);
    }

    protected override void OnDestroyed()
    {
        if (checkAgain != null)
            loading.OrNull()?.RemoveNoResetEvent(checkAgain);
    }

    public void setSlotLayer()
    {
        if (SlotLayer.Alive())
            ShowAndCloseGap(checkSlotLayer() & setSlotMode());
    }

    bool checkSlotLayer()
    {
        try
        {
            return MainHero is { IS_MAX_LEVEL: false } hero
                && (hero.CURRENT_MAIN_QUEST_DIFFICULTY == "H" || !hero.IS_RECOMMEND_BATTLE_POWER_OVER);
        }
        catch (Exception e)
        {
            Log.Exception(e);
            return false;
        }
    }

    static bool setSlotMode()
        => MainDataManager.getAreaNpcDataManager()?.CURRENT_STAGE?.STAGE_TYPE is "NORMAL" or "GUILD_TOWN";

    public void doQuest()
    {
        ArrowObject.OrNull()?.SetActive(false);
        isFirstClick = false;
        PopupManager.showPopup("MyDetailPopup");
    }
}

public abstract class GrowthSlot : GuideSlot
{
    // `isDeclined`: the player has declined what this slot suggests, such as wearing better gear. The slot then stays
    // hidden.
    bool hasStarted, isDeclined;

    protected override void OnStarted()
    {
        Show(false);
        hasStarted = true;
        checkSlotLayer();
    }

    protected override void OnEnabled() => LookAgain();

    public void LookAgain()
    {
        if (hasStarted && !isDeclined && MainDataManager.instance.Alive())
            checkSlotLayer();
    }

    protected void Decline()
    {
        isDeclined = true;
        Show(false);
        CloseGap();
    }

    public abstract void checkSlotLayer();
}

/// <summary>The line below the field's quest list that suggests wearing better gear from the bag.</summary>
public class QuestBestEquipController : GrowthSlot
{
    public override void checkSlotLayer()
    {
        Show(MainDataManager.getItemDataManager()?.isEquipedBestItem() == false);
        CloseGap();
    }

    public void doQuest() => PopupManager.showConfirmPopup(L.T("장비 교체"), L.T("교체 가능한 더 좋은 장비가 있습니다. 교체하시겠습니까?"),
        () => MainDataManager.getItemDataManager()?.setEquipBestItem(null), Decline);
}

/// <summary>A suggestion below the quest list to spend the hero's unspent points, such as those of the awakening
/// stone.</summary>
public abstract class HeroPointSlot(string system) : GrowthSlot
{
    public override void checkSlotLayer()
    {
        Show(!IsTutorialStage && IsOpen(system) && MainHero is { } hero && HasPoints(hero));
        CloseGap();
    }

    protected abstract bool HasPoints(rk.UnitInfo hero);
}

public class QuestAwStoneController() : HeroPointSlot("AW_STONE")
{
    protected override bool HasPoints(rk.UnitInfo hero) => hero is { IS_MAX_LEVEL: true, AW_STONE_REST_POINT: > 0 };
    public void doQuest() => OpenScreen("UI_Hero", "HERO", "AWAKE");
}

public class QuestTalentController() : HeroPointSlot("TALENT")
{
    protected override bool HasPoints(rk.UnitInfo hero) => hero.TALENT_POINT > 0;
    public void doQuest() => OpenScreen("UI_Hero", "HERO", "TALENT");
}

public class QuestSkillLvController : GrowthSlot
{
    public override void checkSlotLayer() => ShowAndCloseGap(!IsTutorialStage && IsOpen("SKILL")
        && MainDataManager.getUnitDataManager()?.GetRemainSkillPoint() > 0);

    public void doQuest() => OpenScreen("UI_Hero", "HERO", "SKILL");
}

/// <summary>Shows an arrow at a quest marked for guidance, unless the hero goes on by himself. While the player reads a quest's
/// result, it also waits, because a click would open the reward over it.</summary>
public class TouchGuideController : Component
{
    public SceneObject? GuideLayer;
    [State] public DefaultQuestController? dqc;

    // How often to check whether the player follows a quest, in seconds.
    const float LookEvery = 0.5f;

    protected override void OnStarted()
    {
        GuideLayer.OrNull()?.SetActive(false);
        dqc = GetComponentAbove<DefaultQuestController>();
        if (dqc.OrNull()?.main_quest?.QUEST?.GUIDE_YN != "Y")
            Object.SetActive(false);
        else
            // poll, because no event tells when the player follows another quest
            CallRepeatedly(nameof(CheckFocus), LookEvery, LookEvery);
    }

    public void CheckFocus()
    {
        if (dqc.Alive())
            GuideLayer.OrNull()?.SetActive(!dqc.IS_FOCUSED() && MainDataManager.userInfoMgr is not { IS_TUTORIAL_PLAYING: true }
                && !AnnouncementTurn.IsResultUnread && GetComponentAbove<NewQuestManager>() is { GoesOn: false });
    }
}
