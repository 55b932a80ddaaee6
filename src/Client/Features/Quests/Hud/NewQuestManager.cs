using System.Numerics;

namespace Larkfield;

/// <summary>The quest list on the HUD. It has a slot for each open quest, and guide slots that suggest other
/// activities. At most one quest is selected, and the hero automatically walks only to its goals. `CompareRows` sorts
/// the slots.</summary>
public partial class NewQuestManager : Component
{
    /// <summary>Seconds to wait before the quest list scrolls to its start (`rep`) or is laid out again
    /// (`tableRep`).</summary>
    public float rep = 0.1f, tableRep = 0.5f;
    public Vector3 defaultPos = new(-140, -28, 0);
    public string DefaultSlotName = "DefaultQuestSlot";

    [State] public Dictionary<int, SceneObject>? QuestDic;

    // New quests, steps and states that the server has sent, but that the list doesn't show until the displayed step
    // has ended.
    Dictionary<int, List<rk.UserQuest>> next_quest_dic = [];
    Dictionary<int, rk.UserQuest> order_update_dic = [], status_update_dic = [];

    [State] public rk.UserQuest? selected_uq;

    // The errands that the player has taken in this field, or whose next step has begun here, oldest first. The newest one
    // comes directly below the story, because the list shows only its first slots.
    readonly List<int> takenHere = [];

    // Whether to scroll the list to its start, because a slot has been added.
    bool draw_new;

    // After the player has scrolled the quest list, it returns to the story quest in this many seconds: sooner if the
    // pointer has left it, because he then no longer reads it.
    const float ScrolledFor = 8, ReadFor = 40;

    // When the player last scrolled the list or moved the pointer over it. Infinity if the list needn't return.
    double lastReadAt = double.PositiveInfinity;

    static QuestDataManager? Quests => MainDataManager.getQuestDataManager();

    protected override void OnStarted()
    {
        SlotTable.OrNull()?.onCustomSort = CompareRows;
        NextLead.EnterField();
        LoadOpenQuest();
        Quests?.SetQuestManager(Object);
        if (LoadingController.s_instance.Alive())
            LoadingController.s_instance.AddNoResetEvent(Reposition);
        if (GetComponentAbove<ScrollView>() is not { } view)
            return;
        start = view.Transform.LocalPosition;
        view.onStoppedMoving = () => lastReadAt = Clock.GameTime;
    }

    protected override void OnUpdate()
    {
        if (double.IsInfinity(lastReadAt) || GetComponentAbove<ScrollView>() is not { } view)
            return;
        var isOver = IsPointerOver(view);
        if (isOver && Pointers.HasMoved)
            lastReadAt = Clock.GameTime;
        if (Clock.GameTime - lastReadAt > (isOver ? ReadFor : ScrolledFor))
            ToStart();
    }

    protected override void OnDestroyed()
    {
        if (LoadingController.s_instance.Alive())
            LoadingController.s_instance.RemoveNoResetEvent(Reposition);
        releaseQuestDic(false);
    }

    public void LoadOpenQuest()
    {
        QuestDic ??= [];
        DrawQuest();
    }

    // --- Drawing

    /// <summary>Updates the quest slots on the HUD to match the player's open quests.</summary>
    public void DrawQuest()
    {
        QuestDic ??= [];
        var isFirstTime = QuestDic.Count == 0;
        DrawEtcSlots();
        (next_quest_dic, order_update_dic, status_update_dic) = ([], [], []);
        List<rk.UserQuest> fresh = [], overtaken = [];
        foreach (var uq in Quests?.getAllOpenQuestList() ?? [])
            if (SlotOf(uq.QUEST_IDX) is { main_quest: { } shown } slot)
            {
                Compare(slot, shown, uq);
                if (uq.QUEST_ORDER > shown.QUEST_ORDER && !slot.IsEnding)
                    overtaken.Add(shown);
            }
            else if (!Waits(uq, uq.QUEST?.PRE_QUEST1_IDX) & !Waits(uq, uq.QUEST?.PRE_QUEST2_IDX))
                fresh.Add(uq);
        if (!isFirstTime)
            takenHere.AddRange(fresh.Where(IsErrand).Select(uq => uq.QUEST_IDX));
        foreach (var uq in fresh)
        {
            var leadsOn = NextLead.Is(uq);
            DrawQuestSlot(uq, leadsOn);
            if (leadsOn)
            {
                selected_uq = uq;   // at once: the arrival may end the step, and the next one takes over the selection
                NextLead.Begin();
            }
            else if (uq.IS_LV_DOABLE && NextLead.Offers(uq))
                SlotOf(uq.QUEST_IDX).OrNull()?.Offer();
        }
        overtaken.ForEach(EndQuest);
        draw_new |= fresh.Count > 0;
    }

    static bool IsErrand(rk.UserQuest uq) => uq.QUEST_TYPE is "SUB" or "REPEAT" or "DAILY";

    void Compare(DefaultQuestController slot, rk.UserQuest shown, rk.UserQuest now)
    {
        if (now.QUEST_ORDER < shown.QUEST_ORDER)
        {
            NewQuestSceneManager.ResetQuestSceneAll(now.QUEST_IDX, shown.QUEST_ORDER);
            slot.UpdateQuest(now);
        }
        else if (now.QUEST_ORDER > shown.QUEST_ORDER)
            order_update_dic[now.QUEST_IDX] = now;
        else if (now.QUEST_STATUS != shown.QUEST_STATUS)
            status_update_dic[now.QUEST_IDX] = now;
    }

    bool Waits(rk.UserQuest uq, int? preQuest)
    {
        if (preQuest is not >= 1 || !QuestDic!.ContainsKey(preQuest.Value))
            return false;
        VLUtil.AddDicList(next_quest_dic, preQuest.Value, uq);
        return true;
    }

    public SceneObject? DrawQuestSlot(rk.UserQuest uq, bool focused) => DrawQuestSlot(uq, focused, defaultPos);

    // `position` is where the slot stands until the list is laid out again.
    SceneObject? DrawQuestSlot(rk.UserQuest uq, bool focused, Vector3 position)
    {
        QuestDic ??= [];
        var made = PrefabMananger.SlotInstantiateToParentLocalPos(DefaultSlotName, Transform, position, true);
        if (!made.Alive())
            return null;
        if (focused)
            NextLead.InNextField = uq;   // at once: the hero may already be leaving this field
        made.Name = uq.QUEST_SLOT_NAME;
        QuestDic[uq.QUEST_IDX] = made;
        if (made.GetComponent<DefaultQuestController>() is { } slot)
        {
            NewQuestSceneManager.ResetQuestScene(uq);
            slot.default_name = uq.QUEST_SLOT_NAME;
            draw_new = true;
            TableReposition();
            slot.StartQuest(uq, focused);
        }
        return made;
    }

    /// <summary>Called when a quest step ends. The quest list then shows the quest's next step instead, and the quests
    /// that waited for this one.</summary>
    public void EndQuest(rk.UserQuest uq)
    {
        var focused = selected_uq?.QUEST_IDX == uq.QUEST_IDX || NextLead.HasReturnedFor(uq, uq.QUEST_ORDER + 1);
        if (status_update_dic.TryGetValue(uq.QUEST_IDX, out var changed))
        {
            if (SlotOf(uq.QUEST_IDX) is { } slot)
                slot.UpdateQuest(changed);
            TableReposition();
            return;
        }
        // The next step or quest takes this one's place at once. At `defaultPos`, the player could neither see nor click it
        // until the list is laid out again.
        var position = SlotOf(uq.QUEST_IDX) is { Transform.LocalScale.X: > 0 } ended ? ended.Transform.LocalPosition : defaultPos;
        DestroySlot(uq.QUEST_IDX);
        var drawn = order_update_dic.TryGetValue(uq.QUEST_IDX, out var next);
        if (drawn)
        {
            if (IsErrand(next!))
                takenHere.Add(next!.QUEST_IDX);
            DrawQuestSlot(next!, focused, position);
        }
        if (next_quest_dic.TryGetValue(uq.QUEST_IDX, out var waiting))
            foreach (var follower in waiting)
            {
                if (waiting.Count > 1 && follower.QUEST?.DP_TYPE == "3")
                    focused = false;
                if (SlotOf(follower.QUEST_IDX).Alive())
                    continue;
                DrawQuestSlot(follower, focused, drawn ? defaultPos : position);
                drawn = true;
            }
        if (drawn)
            TableReposition();
    }

    public void RemoveQuest(rk.UserQuest uq)
    {
        if (QuestDic?.ContainsKey(uq.QUEST_IDX) != true)
            return;
        if (uq.QUEST_TYPE != "MAIN" && NextLead.HasLedToEnd(uq))
            // Otherwise, the hero would just stand there after an errand.
            Slots.Find(slot => slot.main_quest is { QUEST_TYPE: "MAIN", QUEST_STATUS: "OPEN", IS_LV_DOABLE: true }
                && !slot.IsEndOfStory).OrNull()?.Offer();
        if (SlotOf(uq.QUEST_IDX) is { } slot && slot.IS_FOCUSED())
            TraceUtil.StopTrace(true, false);
        DestroySlot(uq.QUEST_IDX);
        status_update_dic.Remove(uq.QUEST_IDX);
        TableReposition();
    }

    void DestroySlot(int quest_idx)
    {
        if (QuestDic?.Remove(quest_idx, out var slot) == true && slot.Alive())
            slot.Destroy();
    }

    public void ReloadQuestSlot() => Slots.ForEach(slot => slot.LvUp());

    public void releaseQuestDic(bool destroy)
    {
        foreach (var slot in QuestDic?.Values.ToArray() ?? [])
            if (slot.Alive())
                slot.Destroy();
    }

    public void ReDrawQuest()
    {
        guides.Clear();
        VLUtil.DestroyAllChildren(this);
        QuestDic = null;
    }

    /// <summary>Rebuilds the quest list when the player has switched to another hero, because each hero has his own
    /// quests.</summary>
    public void LeaderChanged()
    {
        MainSceneItem.ClearOnHome();
        releaseQuestDic(false);
        ReDrawQuest();
        LoadOpenQuest();
    }

    // --- Layout

    Table? SlotTable => GetComponent<Table>();

    /// <summary>Compares two slots of the quest list by the names of their objects, which determine the order. The main
    /// story comes first, then quests whose reward waits, what the player has taken in this field, and the hero's own
    /// quests.</summary>
    internal int CompareRows(SceneObject row, SceneObject other) => string.CompareOrdinal(SortKey(row), SortKey(other));

    string SortKey(SceneObject row)
    {
        const int Most = 999;
        if (row.GetComponent<DefaultQuestController>() is not { main_quest: { } uq })
            return row.Name;
        // The third character decides the order: ` comes before |, and | before ~.
        if (uq is { QUEST_STATUS: "DONE", QUEST_TYPE: not "MAIN" })
            return "00`" + row.Name;
        var taken = takenHere.LastIndexOf(uq.QUEST_IDX);
        return taken >= 0 ? $"00|{Most - taken:000}" : uq.QUEST_TYPE is "HERO" or "RANDOM" ? "00~" + row.Name : row.Name;
    }

    void ToStart()
    {
        lastReadAt = double.PositiveInfinity;
        if (GetComponentAbove<ScrollView>() is not { } view)
            return;
        view.ResetPosition();
        start = view.Transform.LocalPosition;
    }

    // The scroll view's position when it shows the first slots.
    Vector3 start;

    // Whether the player has scrolled the list and still has the pointer over it. New slots then don't scroll it back.
    bool IsBeingRead => GetComponentAbove<ScrollView>() is { } view && view.Transform.LocalPosition != start && IsPointerOver(view);

    static bool IsPointerOver(ScrollView view)
    {
        const float buttonBelow = 40;   // The button below the list, which scrolls down, belongs to it.
        return view.IsUnderPointer(margin: buttonBelow);
    }

    public void TableReposition() => VLUtil.Invoke2(this, () =>
    {
        TableReposition2();
        if (draw_new && !IsBeingRead)
            ToStart();
        draw_new = false;
    }, tableRep, "");

    public void TableResetReposition()
    {
        draw_new = true;
        TableReposition();
    }

    public void TableReposition2()
    {
        KeepStoryInFront();
        SlotTable.OrNull()?.Reposition();
    }

    // Hides guide slots that would distract: nearly all in a fight, and most of them for beginners.
    void KeepStoryInFront()
    {
        const int BeginnerLevel = 10, GuidesForBeginners = 2;
        var isFighting = MainDataManager.areaNpcMgr?.IsFightStage() == true;
        foreach (var slot in guides.Values)
            if (slot.Alive())
                slot.Transform.LocalScale = !isFighting || slot.GetComponent<ModeEndSlot>().Alive() ? Vector3.One : Vector3.Zero;
        if (isFighting || MainDataManager.unitMgr?.MAIN_UNIT is not { LEVEL: < BeginnerLevel })
            return;
        var shown = Object.Children.Where(slot => slot.GetComponent<GuideSlot>() is { IsShown: true })
            .OrderBy(slot => slot.Name, StringComparer.Ordinal).ToList();
        var gear = shown.Find(slot => slot.GetComponent<QuestBestEquipController>().Alive());
        var room = GuidesForBeginners - (gear == null ? 0 : 1);
        foreach (var slot in shown)
            slot.Transform.LocalScale = slot == gear || room-- > 0 ? Vector3.One : Vector3.Zero;
    }

    public void DelayReposition() => Reposition();
    public void ResetPosition() => VLUtil.Invoke2(this, ToStart, rep, "");

    public void Reposition() => VLUtil.Invoke2(this, () =>
    {
        TableReposition2();
        ToStart();
    }, rep, "");
}
