using Larkfield.LocalWorld;
using Larkfield.Tests.Hud;

namespace Larkfield.Tests.Quests;

/// <summary>The base class of tests that play quests like a real player, by clicking on visible controls.</summary>
public abstract class QuestPlayTest : HudPlayTest
{
    protected static NewQuestManager QuestList => MainDataManager.getQuestDataManager()!.GetNewQuestManager()!;
    protected static DefaultQuestController? Slot(int quest) => QuestList.GetQuestCtrl(quest);

    /// <summary>Returns the quest's step and status as saved by the server. Returns 0 and "REWARD_DONE" if the quest is
    /// over.</summary>
    protected (int Order, string Status) Saved(int quest) => Server.Store.Use(tx =>
    {
        var log = tx.GetPlayer(UserSeq).Get<QuestLog>();
        return log.Held.TryGetValue(quest, out var held) ? (held.Order, held.Status)
            : (0, log.Rewarded.Contains(quest) ? QuestLog.RewardDone : "");
    });

    static string lastClick = "";

    protected static void ClickOn(SceneObject o)
    {
        var center = o.GetComponent<BoxCollider>() is { } box ? box.center : Bounds.OfWidgets(o, o.Transform).Center;
        var at = EventCamera.ToPixels(o.Transform.ToWorld(center), o.Layer);
        lastClick = $"{o.Path}, which hit {Pointers.ObjectAt(at).OrNull()?.Path ?? "nothing"}";
        ClickAt(at);
    }

    protected static void ClickAt(System.Numerics.Vector2 at)
    {
        Input.Post(new(InputKind.PointerMove, at));
        Input.Post(new(InputKind.PointerDown, at));
        Step();
        Input.Post(new(InputKind.PointerUp, at));
        Step(2);
    }

    protected void ClickSlot(int quest)
    {
        PlayUntil(() => Slot(quest).Alive(), $"slot of {quest}");
        Play(1);
        ClickOn(Slot(quest)!.Object);
    }

    /// <summary>Returns a summary of recent fights, for the error message if the player is stuck.</summary>
    protected virtual string TellFights() => "";

    /// <summary>Lets subclasses play quests that require a certain game feature, such as the forge. Returns true if the
    /// test should do nothing else in this turn.</summary>
    protected virtual bool UseFeature(int quest) => false;

    // Takes the next action that the quest needs, such as continuing a dialogue or taking the reward. Does nothing if
    // none is needed now.
    void Act(int quest)
    {
        if (UseFeature(quest))
            return;
        if (World.FindComponents<QuestDialogueController>().Any(scene => scene.Object.ActiveInHierarchy))
            ClickAt(new(640, 400));   // Continues the dialogue.
        else if (Shown("QuestInfo/Window/Done/Take") is { } take)
            ClickOn(take);
        else if (Shown("TutorialClosePopup/Panel/Window/Cancel") is { } goOn)
            ClickOn(goOn);   // The back key was pressed during a tutorial.
        else if (World.FindComponents<TutorialItemController>()
            .FirstOrDefault(step => step.Object.ActiveInHierarchy && step.newGo.Alive()) is { } tap)
            ClickOn(tap.newGo!);
        else if (Shown("TUTORIAL_RIDE") != null)
            ClickOn(Shown("Button_Ride/Ride")!);
        else if (Shown("RebirthPopup") is { } rebirth)
            ClickOn(rebirth.Find("Window/Choices/Cancel")!);
        else if (Shown("TutorialConfirmPopup/Window/Cancel") is { } no)
            ClickOn(no);
        else if (!PopupManager.isPopupOn() && Shown("Better/Wear") is { } wear)
            ClickOn(wear);
        else if (MainSceneItem.IsHome() && PopupManager.isPopupOn())
            PressBack();   // Closes a popup with an explanation, which would cover the quest list.
        else if (!MainSceneItem.IsHome() && Saved(quest).Status == "OPEN")
        {
            if (Slot(quest).OrNull()?.quest_info?.IS_QUEST_DONE == true)
                PressBack();   // Returns to the field, where the step is finished.
            else
                DoOnScreen(quest);
        }
        else if (!PopupManager.isPopupOn() && Slot(quest) is { } slot && slot.Transform.LocalScale.X == 1
            && (!slot.IS_FOCUSED() || IsLeftUndone(slot)))
        {
            RollTo(slot.Object);
            ClickOn(slot.Object);
        }
    }

    // Scrolls the list until the row is visible, because only a few rows fit into it.
    void RollTo(SceneObject row)
    {
        for (var turn = 0; turn < 10; turn++)
        {
            var at = EventCamera.ToPixels(row.Transform.Position, row.Layer);
            if (Pointers.ObjectAt(at).OrNull()?.Path.StartsWith(row.Path, StringComparison.Ordinal) == true)
                return;
            Input.Post(new(InputKind.PointerMove, at));
            Input.Post(new(InputKind.Wheel, new(0, -1)));
            Play(0.3);
        }
    }

    int turnsAtRest;

    // Whether the hero has stopped working on the quest, for example because its screen was closed too early.
    bool IsLeftUndone(DefaultQuestController slot)
    {
        var isAtRest = slot.quest_info?.PROCESS_TYPE == "ALL" && !KBattleScript.s_instance!.IsAutoTracking()
            && KBattleScript.IsNullOrDead(Hero.target);
        turnsAtRest = isAtRest ? turnsAtRest + 1 : 0;
        return isAtRest && turnsAtRest % 4 == 0;
    }

    const string Bag = "UI Root (HeroEquip)/Gear/";

    // Operates the screen opened by a quest step, with one click per call.
    void DoOnScreen(int quest)
    {
        const int Powder = 10111, Tea = 10001;
        const string Anvil = "UI Root (Make)/LEVELUP/Anvil/Work", Gifts = "UI Root (Npc)/Gifts/";
        if (Shown("UI_Hero_Equip") != null)
            ClickFirst(Shown("Item/Wearable/Wear"),
                SlotWith(ui => IsGear(ui) && !ui.IN_EQUIP_SET && !ui.IS_EQUIPPED),
                Shown(gearTabs[nextTab++ % gearTabs.Length]));
        else if (Shown("UI_Make") != null)
            ClickFirst(Shown("LevelUpResultPopup/Window/Ok"), Shown(Anvil + "/Go/On"),
                Shown(Anvil) == null ? SlotWith(IsGear) : SlotWith(ui => ui.ITEM_IDX == Powder));
        else if (Shown("UI_NPC2") != null && Slot(quest).OrNull()?.quest_info?.CONDITIONS[0].CONDITION_TYPE == "GAVE_GIFTS")
            ClickFirst(Shown(Gifts + "Count/Window/Ok"), Shown(Gifts + "Bag/Picked/Grid").OrNull()?.Children.FirstOrDefault() == null
                ? SlotWith(ui => ui.ITEM_IDX == Tea) : Shown(Gifts + "Bag/Give"));
        else if (Shown("UI_NPC2") != null)
            ClickFirst(Shown("QuestInfo/Window/New/Accept"), World.FindComponent<SubQuestInfoController>().OrNull()?.Object);
        else
            PressBack();
    }

    protected static void ClickFirst(params SceneObject?[] things)
    {
        if (Array.Find(things, thing => thing.Alive()) is { } first)
            ClickOn(first);
    }

    protected internal static bool IsGear(rk.UserItem ui) => ui.Row.ITEM_CATEGORY2 is "EQUIP" or "COLLECTION";

    static readonly string[] gearTabs = [Bag + "Bag/WeaponsTab", Bag + "Bag/ArmourTab", Bag + "Bag/JewelsTab"];
    int nextTab;

    protected internal static SceneObject? SlotWith(Predicate<rk.UserItem> isIt) => World.FindComponents<DataMapper>()
        .FirstOrDefault(slot => slot.Object.ActiveInHierarchy && slot.data is rk.InvenSlot { USER_ITEM: { } ui } && isIt(ui))
        .OrNull()?.Object;

    /// <summary>Plays a quest until `isSo` returns true. `what` describes that condition in the error
    /// message.</summary>
    protected void PlayOn(int quest, Func<bool> isSo, string what, double seconds = 100)
    {
        var next = 0.0;
        PlayUntil(() =>
        {
            if (Clock.RealTime >= next && IsInField)
            {
                Act(quest);
                next = Clock.RealTime + 1.2;
            }
            return isSo();
        }, what, seconds);
    }

    /// <summary>Plays until the quest has reached the step `order`, or until it is over if `order` is 0.</summary>
    protected void PlayStory(int quest, int order, double seconds = 240)
    {
        try
        {
            PlayOn(quest, () =>
            {
                var (now, status) = Saved(quest);
                return status == QuestLog.RewardDone || order > 0 && now >= order;
            }, $"{quest}/{order}", seconds);
        }
        catch
        {
            Picture($"quest-stuck-{quest}");
            Console.Error.WriteLine($"Stuck at {Saved(quest)}, wanted {quest}/{order}. Last click on {lastClick}. "
                + $"{Session.vsession?.OpenCalls} open calls, loading {MainDataManager.IsLoading()}, "
                + $"forging {MainDataManager.itemMgr?.IsForging}. Popups: "
                + string.Join(", ", PopupManager.list.Select(popup => $"{popup.Path} {(popup.ActiveInHierarchy ? "" : "(hidden)")}"))
                + ". Slots: "
                + string.Join(", ", QuestList.QuestDic?.Keys.Select(held => Slot(held)).OfType<DefaultQuestController>().Select(slot =>
                    $"{slot.Name} {slot.main_quest?.QUEST_ORDER} {slot.main_quest?.QUEST_STATUS} x{slot.Transform.LocalScale.X}") ?? [])
                + $". {TellFights()}");
            throw;
        }
    }

    protected const int Night = 1000;

    /// <summary>Plays the whole prologue, from the first steps in the meadow to the arrival in the town.</summary>
    protected void PlayNight() => PlayInNight(() => Saved(Night).Status == QuestLog.RewardDone, "morning", 260);

    protected void PlayInNight(Func<bool> isSo, string what, double seconds)
    {
        var next = 0.0;
        PlayUntil(() =>
        {
            if (Clock.RealTime >= next && IsInField)
            {
                ActInNight();
                next = Clock.RealTime + 1.5;
            }
            return isSo();
        }, what, seconds);
    }

    int strolls;

    /// <summary>Does the next thing that the game asks of the player in the prologue, which takes place at night.
    /// Walks, uses a skill or presses a button.</summary>
    protected void ActInNight()
    {
        if (World.FindComponents<QuestDialogueController>().Any(scene => scene.Object.ActiveInHierarchy))
            ClickAt(new(640, 300));
        else if (World.FindComponents<MovieScreen>().Any() || World.FindComponents<CutSceneManager>().Any())
            return;   // A movie or cut scene is running. There is nothing to do until it ends.
        else if (World.FindComponents<MoveTutorial>().Any())
            // Walk backwards every third time, because the hero may be standing at a wall.
            Hold(++strolls % 3 == 0 ? Key.S : Key.W, 1);
        else if (World.FindComponents<SkillTutorial>().Any())
            Tap(Key.Space);
        else if (World.FindComponents<RideTutorial>().Any())
            Click("Button_Ride/Ride");
        else if (!PopupManager.isPopupOn() && Slot(Night) is { } slot && !slot.IS_FOCUSED() && slot.Transform.LocalScale.X == 1)
            ClickOn(slot.Object);
    }
}
