using System.Numerics;

namespace Larkfield;

/// <summary>Points at the weapon whose socket the story asks the player to fill: the worn one or, if that has no socket,
/// one in the bag.</summary>
public class SocketHand : Component
{
    const float LookEvery = 0.25f;

    public SceneObject? hand;

    /// <summary>Where the hand is drawn, relative to what it points at.</summary>
    public Vector3 offset;

    /// <summary>The slot of the worn weapon, the grid with those in the bag, and the tab that opens this grid.</summary>
    public SceneObject? worn, grid, tab;

    /// <summary>The parent of the panels that show an item. The hand is hidden while one of them is open.</summary>
    public SceneObject? details;

    protected override void OnEnabled() => CallRepeatedly(nameof(Look), LookEvery, LookEvery);
    protected override void OnDisabled() => CancelCalls(nameof(Look));

    public void Look()
    {
        var isNeeded = details.Alive() && !details.Children.Any(panel => panel.ActiveSelf)
            && MainDataManager.getQuestDataManager()?.DoesStoryWaitFor("CRYSTAL_SET") == true;
        var target = isNeeded ? FindTarget() : null;
        hand.OrNull()?.SetActive(target.Alive());
        if (target.Alive())
            hand.OrNull()?.Transform.Position = target.Transform.ToWorld(offset);
    }

    SceneObject? FindTarget()
    {
        if (worn.OrNull()?.Transform.Bound<rk.UserItem>() is { HAS_SOCKETS: true })
            return worn;
        if (!grid.Alive() || !grid.ActiveInHierarchy)
            return tab;
        return grid.Children.Where(slot => slot.ActiveSelf && slot.Transform.Bound<rk.InvenSlot>() is { USER_ITEM.HAS_SOCKETS: true })
            .OrderByDescending(slot => slot.Transform.LocalPosition.Y).ThenBy(slot => slot.Transform.LocalPosition.X)
            .FirstOrDefault();
    }
}
