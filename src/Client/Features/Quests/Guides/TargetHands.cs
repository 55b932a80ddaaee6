using System.Numerics;

namespace Larkfield;

/// <summary>Points at the thing on a screen that the player must click next for a step of the story.</summary>
public abstract class TargetHand : StoryHand
{
    /// <summary>Where the hand is drawn, relative to what it points at.</summary>
    public Vector3 offset;

    /// <summary>The parent of the panels that show an item.</summary>
    public SceneObject? details;

    protected override bool Point()
    {
        var panel = details.OrNull()?.Children.FirstOrDefault(panel => panel.ActiveSelf);
        var target = panel.Alive() ? FindTargetIn(panel) : FindTarget();
        if (!target.Alive() || !IsInView(target) || !IsInReach(target))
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

    /// <summary>Returns the visible slots of a list, from the upper left to the lower right.</summary>
    protected static IEnumerable<SceneObject> SlotsOf(SceneObject? list)
        => (list.OrNull()?.GetComponentBelow<UIGrid>().OrNull()?.Object.Children ?? [])
            .Where(slot => IsInView(slot) && slot.Transform.Bound<rk.InvenSlot>() != null)
            .OrderByDescending(slot => slot.Transform.LocalPosition.Y).ThenBy(slot => slot.Transform.LocalPosition.X);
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
        return SlotsOf(list).FirstOrDefault(slot => slot.Transform.Bound<rk.InvenSlot>() is { USER_ITEM.HAS_SOCKETS: true });
    }

    protected override SceneObject? FindTargetIn(SceneObject panel)
    {
        if (panel.Find("Crystals") is { ActiveSelf: true } crystals)
            return SlotsOf(crystals).FirstOrDefault();
        // The first socket takes any crystal.
        return panel.Find("Details/List/View/Sections/Sockets/Lines").OrNull()?.Children
            .Where(socket => socket.ActiveSelf && socket.Transform.Bound<rk.UserItemOpt>() is { OPT_ITEM_SEQ: 0 })
            .MaxBy(socket => socket.Transform.LocalPosition.Y).OrNull()?.Find("Ask");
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
        // Whoever has many of a thing misses one least.
        return SlotsOf(bag.GetComponentBelow<VLTabLayer>().OrNull()?.Object)
                .MaxBy(slot => slot.Transform.Bound<rk.InvenSlot>()!.ITEM_CNT).OrNull()
            ?? bag.GetComponentsBelow<VLTab>().Find(tab => MainDataManager.itemMgr?.getTradeInvenSlotListByType(tab.TabKey).Count > 0)
                .OrNull()?.Object;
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
            ? SlotsOf(list).FirstOrDefault(slot => slot.Transform.Bound<rk.InvenSlot>()!.ITEM_SEQ == wanted.ITEM_SEQ)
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
        if (forge.Button.OrNull()?.OnStatus?.FirstOrDefault().OrNull() is { ActiveInHierarchy: true } go)
            return forge.GainsByMore ? NextMaterial.OrNull() ?? go : go;
        if (MakeComposeParent.mainTarget.IS_AVAIL)
            // Without materials, the player must take the item off again.
            return auto.OrNull() ?? NextMaterial.OrNull() ?? forge.originDm.OrNull()?.Object;
        return FirstIn(forge.normalInven, forge.Suggests).OrNull() ?? OtherTab(forge.normalInven, forge).OrNull()
            ?? FirstIn(forge.normalInven, _ => true);
    }

    SceneObject? NextMaterial => FirstIn(forge!.sortInven, ui => !ui.IS_SELECTED_ITEM && forge.Suggests(ui));

    SceneObject? FirstIn(SceneObject? bag, Predicate<rk.UserItem> isWanted) => SlotsOf(bag)
        .Where(slot => slot.Transform.Bound<rk.InvenSlot>() is { USER_ITEM: { IS_AVAIL: true } ui } && isWanted(ui))
        .OrderBy(slot => forge!.RisksItems ? slot.Transform.Bound<rk.InvenSlot>()!.USER_ITEM.ITEM_GRADE : 0).FirstOrDefault();

    // Returns the tab of a list that isn't shown and has something to suggest.
    static SceneObject? OtherTab(SceneObject? bag, MakeComposeParent forge)
    {
        var shown = bag.OrNull()?.GetComponent<VLTabManager>().OrNull()?.now_tabKey;
        var kinds = MainDataManager.itemMgr?.getItemList().Where(ui => ui.IS_AVAIL && forge.Suggests(ui))
            .SelectMany(ui => new[] { ui.TAB_TYPE, ui.Row.ITEM_TYPE }).ToHashSet() ?? [];
        return bag.OrNull()?.GetComponentsBelow<VLTab>().Find(tab => tab.TabKey != shown && kinds.Contains(tab.TabKey)).OrNull()?.Object;
    }
}
