namespace Larkfield;

/// <summary>A page of the quest book with a single list: the quests in progress ("DOING") or the hero's quests
/// ("HERO"). Initially selects the first quest.</summary>
public class ChapterInitializer : Component
{
    public string type = "";

    /// <summary>The panel that shows the selected quest.</summary>
    public QuestInfoController? detail;

    /// <summary>The quest selected on this page. It is stored here, because `QuestDataManager` has only one selection
    /// for all pages.</summary>
    [State] public rk.Quest? select_quest;

    static QuestDataManager Quests => MainDataManager.getQuestDataManager()!;

    bool hasStarted;

    protected override void OnStarted()
    {
        hasStarted = true;
        init();
    }

    protected override void OnEnabled()
    {
        if (!hasStarted)
            return;
        if (select_quest == null || type == "DOING" && Quests.getOpenQuestRows().Count == 0)
            VLUtil.Invoke2(this, init, 0, "");   // delayed, because the tabs are still switching to this page
        else
            setSelectedQuest(select_quest);
    }

    public void init()
    {
        if (type == "DOING")
        {
            if (Quests.getOpenQuestRows() is [var first, ..])
                setSelectedQuest(first);
            else
                ShowStory();
        }
        else if (type == "HERO")
        {
            var quest = Quests.getOpenHeroQuestList() is [var held, ..] ? held.QUEST
                : Quests.getHeroQuestByCurrentHero().FirstOrDefault();
            if (quest != null)
                setSelectedQuest(quest);
        }
    }

    static void ShowStory()
    {
        PopupManager.ToastAlert(L.T("현재 수행중인 퀘스트가 없습니다."), "ToastAlertPopup", 2, false, false);
        VLTabManager.setTabMenu("QUEST_SUB", "Main");
        VLTabManager.changeTabMenu("QUEST_SUB", "Main");
    }

    public void setSelectedQuest(rk.Quest? select_quest)
    {
        Quests.setSelectedChapter(select_quest);
        Quests.setSelectedQuest(select_quest);
        detail.OrNull()?.updateData(QuestProvider.GetEmptyIfNull(select_quest));
        this.select_quest = select_quest;
    }
}

/// <summary>Shows `OnTab` while any quest is in progress, otherwise `OffTab`.</summary>
[UnusedHere]
public class QuestTabController : Component
{
    public SceneObject? OnTab, OffTab;

    protected override void OnEnabled()
    {
        var isBusy = MainDataManager.getQuestDataManager()?.getAllOpenQuestList2() is { Count: > 0 };
        OnTab.OrNull()?.SetActive(isBusy);
        OffTab.OrNull()?.SetActive(!isBusy);
    }

    public void OffTabClick() => PopupManager.ToastAlert(L.T("현재 수행중인 퀘스트가 없습니다."), "ToastAlertPopup", 2, false, false);
}
