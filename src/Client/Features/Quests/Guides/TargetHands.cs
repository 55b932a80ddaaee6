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
        if (!target.Alive() || !IsInView(target))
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

    static bool IsWanted => MainDataManager.getQuestDataManager()?.DoesStoryWaitFor("CRYSTAL_SET") == true;

    protected override SceneObject? FindTarget()
    {
        if (!IsWanted)
            return null;
        if (worn.OrNull()?.Transform.Bound<rk.UserItem>() is { HAS_SOCKETS: true })
            return worn;
        if (!list.Alive() || !list.ActiveInHierarchy)
            return tab;
        return SlotsOf(list).FirstOrDefault(slot => slot.Transform.Bound<rk.InvenSlot>() is { USER_ITEM.HAS_SOCKETS: true });
    }

    protected override SceneObject? FindTargetIn(SceneObject panel)
    {
        if (!IsWanted)
            return null;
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
        if (!bag.Alive() || MainDataManager.getQuestDataManager()?.DoesStoryWaitFor("OFFERED") != true)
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
    static rk.UserItem? Wanted => MainDataManager.getQuestDataManager()?.WhatStoryWaitsFor("EQUIPPED") switch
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
