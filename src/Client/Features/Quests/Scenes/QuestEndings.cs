namespace Larkfield;

/// <summary>Ends the quest's dialogue when this component is disabled.</summary>
[UnusedHere]
public class QuestDialogueEndController : Component
{
    [State] public rk.UserQuest? uq;

    public void setEndInfo(rk.UserQuest quest) => uq = quest;

    protected override void OnDisabled()
    {
        if (!VLSceneManager.IsLeaving && uq != null)
            MainDataManager.getQuestDataManager()?.CheckDialogueQuestDone(uq, null);
    }
}

/// <summary>Shows the hero from the front in a victory pose at the end of a quest.</summary>
[UnusedHere]
public class QuestEndController : Component
{
    [State] public SceneObject? cameraObj;

    protected override void OnStarted()
    {
        World.Find("UI Root (Battle)/BattleMode").OrNull()?.SetActive(false);
        VLUtil.Invoke2(this, () =>
        {
            if (KBattleScript.getSelectedUnit() is { } hero)
                cameraObj = VLAssetManager.InstantiateToParentZeroPos<SceneObject>(VLAssetManager.POPUP, "BattleEndCamera",
                    hero.Transform, true);
            KBattleScript.victoryPose();
        }, 1, "");
    }
}

[UnusedHere]
public class QuestEndTitleController : Component
{
    public float delayTime = 3;

    protected override void OnEnabled() => VLUtil.Invoke2(this, () => PopupManager.close(isAll: false), delayTime, "");
}

/// <summary>Waits for the message that brings the player a new hero as a reward, then shows this hero.</summary>
[UnusedHere]
public class QuestEndTitleHeroController : Component
{
    public SceneObject? HideLayer;

    protected override void OnEnabled()
    {
        HideLayer.OrNull()?.SetActive(true);
        VLUtil.Invoke2(this, findHero, 3, "");
    }

    void findHero()
    {
        if (MainDataManager.getUserInfoDataManager() is not { } user)
            return;
        if (user.GetHeroMsgSeq() <= 0)
            VLUtil.Invoke2(this, findHero, 1, "");
        else
            user.GetPostMsg(ShowHero);
    }

    void ShowHero(rk.Message? letter)
    {
        if (letter == null || !this.Alive())
            return;
        HideLayer.OrNull()?.SetActive(false);
        if (PopupManager.showPopup("GetHeroInfoPopup", true) is { } popup)
            popup.GetComponent<DataMapper>().OrNull()?.setData(MainDataProvider.getHeroProvider()?.getInfo((int)letter.ATTACH_VALUE));
    }

    public void Close() => PopupManager.close(isAll: false);
}

/// <summary>Shows the player's current quest.</summary>
[UnusedHere]
public class QuestDetailInfoController : Component
{
    protected override void OnEnabled()
    {
        if (GetComponent<DataMapper>() is not { } mapper || MainDataManager.getQuestDataManager() is not { } quests)
            return;
        mapper.setData(quests.getAllOpenQuestList2() is [{ QUEST: { } step }, ..] ? step
            : MainDataProvider.getQuestProvider()?.getList("MAIN").FirstOrDefault());
    }
}
