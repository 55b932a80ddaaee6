/*
 * Gathers the HUD's widgets in one pass over the scene, so that `KBattleScript` can loop over
 * ready lists instead of searching for each message. Until `Init` runs, the lists are empty and
 * such loops do nothing. Each `Init` replaces what the previous one found.
 */
namespace Larkfield;

/// <summary>The HUD's widgets by type, and its named anchors. Collected once per level, so widgets created later are
/// missing.</summary>
public class KBattleUICache
{
    public XUICurrentHero[] currentHero = [];
    public XUISubSkillRoot[] subSKillRoot = [];
    public XUICurrentTarget[] currentTarget = [];
    public XUICurrentToT[] currentToT = [];
    public XUISkills[] skills = [];
    public XUIHeroList[] unitList = [];
    public XUIBattleSetting[] settings = [];
    public XUIRevertCamera[] unlockCamera = [];
    public XUICamp[] camps = [];
    public XUITimer[] timers = [];
    public XUIBroadcastMessage[] messages = [];
    public XUIStageGoals[] goals = [];
    public XUICasting[] castings = [];
    public readonly Dictionary<string, Transform> uiShortcuts = [];

    /// <summary>Clears the cast bars, goals and timers, because they may still show those of the last visit.</summary>
    public void ClearStageDisplays()
    {
        // The cast is needed because a collection expression has no type of its own, and the three
        // arrays differ in element type.
        foreach (var display in (XUIRoot[])[.. castings, .. goals, .. timers])
            display.OrNull()?.Clear();
    }

    public void Init()
    {
        // Inactive widgets count too, so a panel that is closed during the search still gets later
        // updates.
        var roots = World.FindComponents<XUIRoot>(includeInactive: true);
        currentHero = [.. roots.OfType<XUICurrentHero>()];
        subSKillRoot = [.. roots.OfType<XUISubSkillRoot>()];
        currentTarget = [.. roots.OfType<XUICurrentTarget>()];
        currentToT = [.. roots.OfType<XUICurrentToT>()];
        skills = [.. roots.OfType<XUISkills>()];
        unitList = [.. roots.OfType<XUIHeroList>()];
        settings = [.. roots.OfType<XUIBattleSetting>()];
        unlockCamera = [.. roots.OfType<XUIRevertCamera>()];
        camps = [.. roots.OfType<XUICamp>()];
        timers = [.. roots.OfType<XUITimer>()];
        messages = [.. roots.OfType<XUIBroadcastMessage>()];
        goals = [.. roots.OfType<XUIStageGoals>()];
        castings = [.. roots.OfType<XUICasting>()];

        // The dictionary is reused, so without this, names from an earlier search would remain.
        uiShortcuts.Clear();
        // If two items share a name, the later one wins.
        foreach (var provider in World.FindComponents<ShortCutAtBase>(includeInactive: true))
            foreach (var item in provider.GetItems())
                if (item.tr.Alive())
                    uiShortcuts[item.atName] = item.tr;
    }
}
