using System.Numerics;

namespace Larkfield;

/// <summary>Points at the thing on a screen that the player must click next for a step of the story.</summary>
public abstract class TargetHand : Component
{
    const float LookEvery = 0.25f;

    public SceneObject? hand;

    /// <summary>Where the hand is drawn, relative to what it points at.</summary>
    public Vector3 offset;

    /// <summary>The parent of the panels that show an item.</summary>
    public SceneObject? details;

    protected override void OnEnabled() => CallRepeatedly(nameof(Look), LookEvery, LookEvery);
    protected override void OnDisabled() => CancelCalls(nameof(Look));

    public void Look()
    {
        var panel = details.OrNull()?.Children.FirstOrDefault(panel => panel.ActiveSelf);
        var target = panel.Alive() ? FindTargetIn(panel) : FindTarget();
        var isVisible = target.Alive() && target.ActiveInHierarchy;
        hand.OrNull()?.SetActive(isVisible);
        if (isVisible)
            hand.OrNull()?.Transform.Position = target!.Transform.ToWorld(offset);
    }

    protected abstract SceneObject? FindTarget();

    /// <summary>Returns what the hand points at while this panel shows an item.</summary>
    protected virtual SceneObject? FindTargetIn(SceneObject panel) => null;
}

/// <summary>Points at the weapon whose socket the story asks the player to fill: the worn one or, if that has no socket,
/// one in the bag.</summary>
public class SocketHand : TargetHand
{
    /// <summary>The slot of the worn weapon, the grid with those in the bag, and the tab that opens this grid.</summary>
    public SceneObject? worn, grid, tab;

    protected override SceneObject? FindTarget()
    {
        if (MainDataManager.getQuestDataManager()?.DoesStoryWaitFor("CRYSTAL_SET") != true)
            return null;
        if (worn.OrNull()?.Transform.Bound<rk.UserItem>() is { HAS_SOCKETS: true })
            return worn;
        if (!grid.Alive() || !grid.ActiveInHierarchy)
            return tab;
        return grid.Children.Where(slot => slot.ActiveSelf && slot.Transform.Bound<rk.InvenSlot>() is { USER_ITEM.HAS_SOCKETS: true })
            .OrderByDescending(slot => slot.Transform.LocalPosition.Y).ThenBy(slot => slot.Transform.LocalPosition.X)
            .FirstOrDefault();
    }
}

/// <summary>Points at the item in the bag that the story asks the player to wear, and then at the button that puts it
/// on.</summary>
public class WearHand : TargetHand
{
    const string Grid = "View/Grid", WearButton = "Wearable/Wear";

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
            ? list.Find(Grid)!.Children.FirstOrDefault(slot => slot.ActiveSelf
                && slot.Transform.Bound<rk.InvenSlot>()?.ITEM_SEQ == wanted.ITEM_SEQ)
            : bag.GetComponentsBelow<VLTab>().Find(tab => tab.TabKey == kind).OrNull()?.Object;
    }

    protected override SceneObject? FindTargetIn(SceneObject panel)
        => panel.Transform.Bound<rk.UserItem>() is { } shown && Wanted?.ITEM_SEQ == shown.ITEM_SEQ ? panel.Find(WearButton) : null;
}
