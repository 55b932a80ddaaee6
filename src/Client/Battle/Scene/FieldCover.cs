namespace Larkfield;

/// <summary>Marks an object that covers the field and needs the player's attention. The fight pauses while the object
/// is shown, as in a cut scene.</summary>
public class FieldCover : Component
{
    static readonly HashSet<FieldCover> shown = [];

    /// <summary>Whether the fight pauses while this object is shown. False for a tutorial in which the player must walk
    /// or attack.</summary>
    public bool isOn = true;

    // The tutorial that has last given way to a fight.
    static FieldCover? aside;

    /// <summary>Whether the open tutorial is hidden at present because the player fights.</summary>
    internal static bool IsTutorialAside => aside.Alive() && aside is { Enabled: false, Object.ActiveInHierarchy: true };

    // The longest time in seconds that a fight pauses for a screen that never appears.
    const double LongestLoad = 2;

    // The real time until which the fight pauses for a screen that is still loading.
    static double expectedUntil;

    internal static bool IsAnyShown => shown.Count > 0 || Clock.RealTime < expectedUntil;

    /// <summary>Pauses the fight already while the covering screen loads.</summary>
    internal static void Expect() => expectedUntil = Clock.RealTime + LongestLoad;

    /// <summary>Whether the player must read a tutorial before it gives way to a fight.</summary>
    internal static bool IsTutorialUnread
        => shown.Any(cover => cover.GetComponent<TutorialSpotlight>() is { MayHideForFight: false });

    /// <summary>Lets the fight go on during a tutorial, because the player attacks somebody. `TutorialSpotlight` hides the
    /// tutorial until the end of the fight. Returns false if the player must read it first.</summary>
    internal static bool GiveWayToFight()
    {
        foreach (var cover in shown.ToArray())
            if (cover.GetComponent<TutorialSpotlight>() is { } tutorial)
            {
                if (!tutorial.MayHideForFight)
                {
                    tutorial.Nudge();
                    return false;
                }
                cover.Enabled = false;
                aside = cover;
            }
        return true;
    }

    /// <summary>Moves the text of a tutorial that pauses the fight, because the player presses a skill that does nothing
    /// meanwhile. Returns false if there is none.</summary>
    internal static bool RemindOfTutorial()
    {
        foreach (var cover in shown)
            if (cover.GetComponent<TutorialSpotlight>() is { } tutorial)
            {
                tutorial.Nudge();
                return true;
            }
        return false;
    }

    [ResetAt(Moment.Title)]
    static void Forget()
    {
        shown.Clear();
        aside = null;
        expectedUntil = 0;
    }

    protected override void OnEnabled()
    {
        if (!isOn)
            return;
        shown.Add(this);
        expectedUntil = 0;
    }

    protected override void OnDisabled() => shown.Remove(this);
}
