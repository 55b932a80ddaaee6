namespace Larkfield;

/// <summary>A page of the quest book: the chapters of one type, and the quests of the selected chapter. It opens at the
/// player's current chapter and quest. Both lists need a `name_exp`, because the page finds their slots by
/// name.</summary>
public class QuestCategoryGridController : Component
{
    public GridMapper? CategoryGridMapper, ListGridMapper;
    public QuestInfoController? QuestInfo;

    /// <summary>The type of the quests on this page, as in the column DP_TYPE: for example "1" for main quests and "3"
    /// for side quests.</summary>
    public string dp_type = "";

    /// <summary>Copies of the chapter rows, so that marking one as selected doesn't change the table.</summary>
    [State] public List<rk.Quest> chapterList = [];
    [State] public rk.UserQuest? doingQuest;

    /// <summary>The quest to select and scroll to.</summary>
    [State] public rk.Quest? questProv;
    [State] public ScrollView? ChapterView, QuestView;

    /// <summary>The chapter whose quests are currently listed.</summary>
    [State] public int DrawedChapterIdx;

    static QuestDataManager Quests => MainDataManager.getQuestDataManager()!;

    protected override void OnCreated()
    {
        ChapterView = CategoryGridMapper.OrNull()?.GetComponentAbove<ScrollView>();
        QuestView = ListGridMapper.OrNull()?.GetComponentAbove<ScrollView>();
        ForgetViews();
        if (ChapterView.Alive())
            ChapterView.onStoppedMoving = initList;
        initCategory();
    }

    protected override void OnDestroyed() => ForgetViews();

    void ForgetViews()
    {
        if (ChapterView.Alive())
            ChapterView.onStoppedMoving = ChapterView.onPositionReset = null;
        if (QuestView.Alive())
            QuestView.onPositionReset = null;
    }

    void initCategory()
    {
        if (dp_type == "")
            return;
        chapterList = [.. Quests.getQuestChapterListByDpType(dp_type).Select(chapter => chapter.clone())
            .OrderBy(chapter => chapter.QUEST_SEQ_STR, StringComparer.Ordinal)];
        CategoryGridMapper.OrNull()?.setData(chapterList, false);
    }

    void initList()
    {
        doingQuest = Quests.getOpenQuestByDPType(dp_type);
        if (doingQuest?.QUEST is { QUEST_SEQ: > 0 } current)
            questProv = current;
        questProv ??= chapterList.FirstOrDefault();
        FocusOnQuest();
    }

    void FocusOnQuest()
    {
        if (questProv == null || !CategoryGridMapper.Alive())
            return;
        if (ChapterView is { onStoppedMoving: not null } view && view.Alive())
        {
            view.onStoppedMoving = null;
            view.onPositionReset = FocusOnQuest;
            view.ResetPosition();
            return;
        }
        SoftStringIntern.FocusOnObject(CategoryGridMapper, questProv);
    }

    /// <summary>Lists the quests of the chapter that `q` belongs to. Selects the player's current quest if it is in
    /// this chapter, otherwise `q`.</summary>
    public void SelectMainQuestCategory(rk.Quest q)
    {
        if (q.CHAPTER_IDX == DrawedChapterIdx)
            return;
        foreach (var chapter in chapterList)
            chapter.IS_SELECTED2 = chapter.CHAPTER_IDX == q.CHAPTER_IDX;
        CategoryGridMapper.OrNull()?.reloadDrawedData();
        // read it again, because claiming a reward on this page may have opened the next quest
        doingQuest = Quests.getOpenQuestByDPType(dp_type);
        Choose(doingQuest?.QUEST is { } current && current.CHAPTER_IDX == q.CHAPTER_IDX ? current : q);
        DrawedChapterIdx = q.CHAPTER_IDX;
        if (!ListGridMapper.Alive())
            return;
        ListGridMapper.RepositionAndResetPosition(false);
        if (QuestView.Alive())
            QuestView.onPositionReset = QuestFocusFunc;
        ListGridMapper.setData(q.QUEST_LIST, false);
    }

    void QuestFocusFunc()
    {
        if (questProv != null && ListGridMapper.Alive())
            SoftStringIntern.FocusOnObject(ListGridMapper, questProv);
    }

    public void SelectQuest(rk.Quest q)
    {
        Choose(q);
        ListGridMapper.OrNull()?.reloadDrawedData();
    }

    /// <summary>Called when the player's quests have changed. Loading them again has reset the selection.</summary>
    public void ShowChanges()
    {
        CategoryGridMapper.OrNull()?.reloadDrawedData();
        if (questProv != null)
            SelectQuest(questProv);
    }

    void Choose(rk.Quest q)
    {
        questProv = q;
        Quests.setSelectedQuest(q);
        QuestInfo.OrNull()?.updateData(q);
    }
}

/// <summary>Selects the chapter of this slot when it is tapped.</summary>
public class ChapterTapClickController : Component
{
    public DataMapper? dm;
    [State] public QuestCategoryGridController? ct;

    protected override void OnCreated()
    {
        dm = dm.OrNull() ?? GetComponent<DataMapper>();
        ct = GetComponentAbove<QuestCategoryGridController>();
    }

    public void SelectQuestChapter()
    {
        if (dm.OrNull()?.getData<rk.Quest>() is { } chapter && !QuestProvider.IsNullOrEmpty(chapter))
            ct.OrNull()?.SelectMainQuestCategory(chapter);
    }
}
