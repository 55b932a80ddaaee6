using System.Numerics;

namespace Larkfield;

/// <summary>Points at the thing on a screen that the player must click next for a step of the story.</summary>
public abstract class TargetHand : StoryHand
{
    /// <summary>Where the hand is drawn, relative to what it points at.</summary>
    public Vector3 offset;

    /// <summary>The parent of the panels that show an item.</summary>
    public SceneObject? details;

    // What the hand has scrolled into view last, and the list at that time. The player may scroll it away again.
    (object Thing, object? List) scrolledTo;

    protected override bool Point()
    {
        var panel = details.OrNull()?.Children.FirstOrDefault(panel => panel.ActiveSelf);
        var target = panel.Alive() ? FindTargetIn(panel) : FindTarget();
        if (!target.Alive() || !target.ActiveInHierarchy)
            return false;
        if (!IsInView(target) && IsFirstTime(target, null))
            target.GetComponentAbove<ScrollView>().OrNull()?.BringIntoView(target.Transform.Position);
        if (!IsInView(target) || !IsInReach(target))
            return false;
        hand.OrNull()?.Transform.Position = target.Transform.ToWorld(offset);
        return true;
    }

    protected abstract SceneObject? FindTarget();

    /// <summary>Returns what the hand points at while this panel shows an item.</summary>
    protected virtual SceneObject? FindTargetIn(SceneObject panel) => null;

    // Whether the thing is on show, and not scrolled out of its list.
    static bool IsInView(SceneObject thing) => thing.ActiveInHierarchy
        && thing.GetComponentAbove<Panel>().OrNull()?.IsVisible(thing.Transform.Position) != false;

    // Whether a click on the thing, or on the button to which it belongs, would not hit a window above it.
    static bool IsInReach(SceneObject thing)
        => thing.GetComponentAbove<BoxCollider>().OrNull() is { } touched && Pointers.IsInReach(touched.Object);

    // Whether the thing hasn't been scrolled into view yet since the list was drawn.
    bool IsFirstTime(object thing, object? list)
    {
        if (scrolledTo == (thing, list))
            return false;
        scrolledTo = (thing, list);
        return true;
    }

    /// <summary>Returns the visible slots of a list of items, from the upper left to the lower right.</summary>
    protected static IEnumerable<SceneObject> SlotsOf(SceneObject? list) => SlotsWith<rk.InvenSlot>(list, _ => true);

    static IEnumerable<SceneObject> SlotsWith<T>(SceneObject? list, Predicate<T> isWanted) where T : class
        => (list.OrNull()?.GetComponentBelow<UIGrid>().OrNull()?.Object.Children ?? [])
            .Where(slot => IsInView(slot) && slot.Transform.Bound<T>() is { } shown && isWanted(shown))
            .OrderByDescending(slot => slot.Transform.LocalPosition.Y).ThenBy(slot => slot.Transform.LocalPosition.X);

    /// <summary>Returns the first slot of a list that shows something wanted. If that is scrolled out of view, first scrolls
    /// the list to it.</summary>
    protected SceneObject? SlotWith<T>(SceneObject? list, Predicate<T> isWanted) where T : class
    {
        if (SlotsWith(list, isWanted).FirstOrDefault() is { } seen)
            return seen;
        if (list.OrNull()?.GetComponentBelow<RollingGridMapper>() is not { } mapper
            || ElementsOf<T>(list).FirstOrDefault(element => isWanted(element)) is not { } wanted
            || !IsFirstTime(wanted, mapper.data_list))
            return null;
        mapper.BringIntoView(wanted);
        return SlotsWith(list, isWanted).FirstOrDefault();
    }

    /// <summary>Returns all that a list shows, even what is scrolled out of view.</summary>
    protected static IEnumerable<T> ElementsOf<T>(SceneObject? list)
        => list.OrNull()?.GetComponentBelow<RollingGridMapper>().OrNull()?.data_list?.OfType<T>() ?? [];
}

/// <summary>Points at the weapon whose socket the story asks the player to fill: the worn one or, if that has no socket,
/// one in the bag. Then points at the socket, and at a crystal for it.</summary>
public class SocketHand : TargetHand
{
    /// <summary>The slot of the worn weapon, the list of those in the bag, and the tab that opens this list.</summary>
    public SceneObject? worn, list, tab;

    protected override SceneObject? FindTarget()
    {
        if (worn.OrNull()?.Transform.Bound<rk.UserItem>() is { HAS_SOCKETS: true })
            return worn;
        if (!list.Alive() || !list.ActiveInHierarchy)
            return tab;
        return SlotWith<rk.InvenSlot>(list, slot => slot is { USER_ITEM.HAS_SOCKETS: true });
    }

    protected override SceneObject? FindTargetIn(SceneObject panel)
    {
        if (panel.Find("Crystals") is { ActiveSelf: true } crystals)
            return SlotsOf(crystals).MaxBy(slot => slot.Transform.Bound<rk.InvenSlot>()!.USER_ITEM.Row.GRADE);
        // Other sockets take only rare crystals.
        return panel.Find("Details/List/View/Sections/Sockets/Lines").OrNull()?.Children.FirstOrDefault(socket => socket.ActiveSelf
            && socket.Transform.Bound<rk.UserItemOpt>() is { OPT_ITEM_SEQ: 0, SLOT_CONDITION: "ALL" }).OrNull()?.Find("Ask");
    }
}

/// <summary>Points at something that the player can offer on the market, and then at the button that offers it, while the
/// story asks for that. The price is up to him.</summary>
public class OfferHand : TargetHand
{
    /// <summary>The player's goods, with a tab and a list for each kind.</summary>
    public SceneObject? bag;

    /// <summary>The panels for the price of a single thing and of a stack.</summary>
    public SceneObject? gear, stack;

    protected override SceneObject? FindTarget()
    {
        if (!bag.Alive())
            return null;
        if (Array.Find([gear, stack], panel => panel.Alive() && panel.ActiveInHierarchy) is { } chosen)
            return chosen.Find("Offer");
        // Whoever has many of a thing misses one least. Gear may be the player's best, or locked.
        return SlotsOf(bag.GetComponentBelow<VLTabLayer>().OrNull()?.Object)
                .Where(slot => slot.Transform.Bound<rk.InvenSlot>()!.ITEM.IsStack)
                .MaxBy(slot => slot.Transform.Bound<rk.InvenSlot>()!.ITEM_CNT).OrNull()
            ?? bag.GetComponentsBelow<VLTab>().Find(tab => MainDataManager.itemMgr?.getTradeInvenSlotListByType(tab.TabKey)
                .Exists(slot => slot.ITEM.IsStack) == true).OrNull()?.Object;
    }
}

/// <summary>Points at the item in the bag that the story asks the player to wear, and then at the button that puts it
/// on.</summary>
public class WearHand : TargetHand
{
    /// <summary>The bag, with a tab and a list for each kind of item.</summary>
    public SceneObject? bag;

    static ItemDataManager? Items => MainDataManager.getItemDataManager();

    // The item to wear. If the story accepts any gear, the best that isn't worn yet.
    rk.UserItem? Wanted => MainDataManager.getQuestDataManager()?.WhatStoryWaitsFor(condition) switch
    {
        null => null,
        { CONDITION_IDX: 0 } => Items?.FindBetterGear(),
        { CONDITION_IDX: var idx } => Items?.getUserItemInfoByItemIdx(idx),
    };

    protected override SceneObject? FindTarget()
    {
        if (!bag.Alive() || Wanted is not { } wanted)
            return null;
        var kind = wanted.Row.TAB_TYPE;
        var list = bag.GetComponentsBelow<VLTabLayer>().Find(list => list.TabKey == kind).OrNull()?.Object;
        return list.Alive()
            ? SlotWith<rk.InvenSlot>(list, slot => slot.ITEM_SEQ == wanted.ITEM_SEQ)
            : bag.GetComponentsBelow<VLTab>().Find(tab => tab.TabKey == kind).OrNull()?.Object;
    }

    protected override SceneObject? FindTargetIn(SceneObject panel)
        => panel.Transform.Bound<rk.UserItem>() is { } shown && Wanted?.ITEM_SEQ == shown.ITEM_SEQ ? panel.Find("Wearable/Wear") : null;
}

/// <summary>Points at the first thing in a list, and at the button that uses what the player has chosen as soon as that is
/// shown.</summary>
public class ChoiceHand : TargetHand
{
    /// <summary>The list, the button, and the tab that opens the list.</summary>
    public SceneObject? list, go, tab;

    protected override SceneObject? FindTarget() => go.Alive() && go.ActiveInHierarchy ? go
        : list.Alive() && list.ActiveInHierarchy ? SlotsOf(list).FirstOrDefault() : tab;
}

/// <summary>Points at what the player must choose in a mode of the forge: the item, its materials, and then the button that
/// begins the work.</summary>
public class ForgeHand : TargetHand
{
    /// <summary>The button that chooses the materials, if this mode has one.</summary>
    public SceneObject? auto;

    MakeComposeParent? forge;

    protected override void OnCreated() => forge = GetComponentAbove<MakeComposeParent>();

    protected override SceneObject? FindTarget()
    {
        if (!forge.Alive())
            return null;
        var target = MakeComposeParent.mainTarget;
        if (forge.Button.OrNull()?.OnStatus?.FirstOrDefault().OrNull() is { ActiveInHierarchy: true } go
            && (!forge.RisksItems || forge.Suggests(target)))
            return forge.GainsByMore ? NextMaterial.OrNull() ?? go : go;
        if (target.IS_AVAIL)
            // Without materials, the player must take the item off again. The same goes for one that he would rather not
            // change, and that still lies there from another mode.
            return auto.OrNull() ?? NextMaterial.OrNull() ?? LockedPiece.OrNull() ?? forge.originDm.OrNull()?.Object;
        if (ElementsOf<rk.InvenSlot>(forge.normalInven).Any(slot => Fits(slot, forge.Suggests)))
            return FirstIn(forge.normalInven, forge.Suggests);
        return OtherTab(forge.normalInven, forge).OrNull() ?? FirstIn(forge.normalInven, _ => true);
    }

    SceneObject? NextMaterial => FirstIn(forge!.sortInven, ui => !ui.IS_SELECTED_ITEM && forge.Suggests(ui));

    // A piece for the fusion that the player has locked. A click on it tells him so.
    SceneObject? LockedPiece => forge is not ItemFusionController ? null
        : SlotWith<rk.InvenSlot>(forge.sortInven, slot => slot.USER_ITEM is { LOCKED_YN: "Y" } ui && forge.Suggests(ui));

    // Returns the slot of the first item that fits. Worn gear comes before the rest, but where the work may destroy the item,
    // the one with the lowest grade does.
    SceneObject? FirstIn(SceneObject? bag, Predicate<rk.UserItem> isWanted)
    {
        var best = ElementsOf<rk.InvenSlot>(bag).Where(slot => Fits(slot, isWanted))
            .OrderBy(slot => forge!.RisksItems ? slot.USER_ITEM.ITEM_GRADE : slot.USER_ITEM.IN_EQUIP_SET ? 0 : 1).FirstOrDefault();
        return best == null ? null : SlotWith<rk.InvenSlot>(bag, slot => slot == best);
    }

    static bool Fits(rk.InvenSlot slot, Predicate<rk.UserItem> isWanted)
        => slot is { USER_ITEM: { IS_AVAIL: true } ui } && isWanted(ui);

    // Returns the tab of a list that isn't shown and has something to suggest.
    static SceneObject? OtherTab(SceneObject? bag, MakeComposeParent forge)
    {
        var shown = bag.OrNull()?.GetComponent<VLTabManager>().OrNull()?.now_tabKey;
        var kinds = MainDataManager.itemMgr?.getItemList().Where(ui => ui.IS_AVAIL && forge.Suggests(ui))
            .SelectMany(ui => new[] { ui.TAB_TYPE, ui.Row.ITEM_TYPE }).ToHashSet() ?? [];
        return bag.OrNull()?.GetComponentsBelow<VLTab>().Find(tab => tab.TabKey != shown && kinds.Contains(tab.TabKey)).OrNull()?.Object;
    }
}

/// <summary>Points at the button that takes a reward of the codex.</summary>
public class CodexHand : TargetHand
{
    public SceneObject? list;

    protected override SceneObject? FindTarget()
        => SlotWith<rk.UserAchievement>(list, entry => entry.ACHIEVE_STATUS == "DONE").OrNull()?.Find("Take/Button");
}
