/*
 * Gathers independent components for development: cheat buttons, a store of test texts, a frame
 * rate display and lists that choose a unit for the preview. The level cheats are chains of
 * callbacks: the server call comes first, then the unit list is reloaded, and only then do
 * listeners hear of the change. The lists write their choice to `SELECTED_HERO` of the unit data
 * manager. The `DataTester` components share one store, found through a static property.
 */
using System.Globalization;

namespace Larkfield;

/// <summary>Keeps developer tools hidden from players: deactivates its object when it is first shown.</summary>
[UnusedHere]
public class VLOnlyDevMode : Component
{
    protected override void OnCreated() => Object.SetActive(false);
}

/// <summary>Buttons for the server's developer commands. The server checks who may use them.</summary>
[UnusedHere]
public class VesperTestController1 : Component
{
    /// <summary>
    /// Does nothing without a session. The callback ignores both its arguments, so the unit list is
    /// reloaded whatever they hold.
    /// </summary>
    public static void levelUp_Cheat()
    {
        if (Session.vsession is { } session)
            RC.vesper.level_up_Cheat(session, (_, _) => MainDataManager.getUnitDataManager()?.loadUnitList(ShowLevelUp));
    }

    /// <summary>
    /// Must run after the reload, because it reads the main unit from the unit data manager.
    /// </summary>
    static void ShowLevelUp()
    {
        if (MainDataManager.getUnitDataManager() is not { } units)
            return;
        var hero = units.getMainUnit();
        NPCFactory.UpdateNpc();
        if (PopupManager.ToastPopup("LevelUpPopup") is { } popup && popup.GetComponent<DataMapper>() is { } mapper)
            mapper.setData(hero);
        // Fired even if the popup could not be shown, so listeners don't depend on it.
        units.Fire("onUnitLVUpdate");
    }

    public static void levelDown_Cheat()
    {
        if (Session.vsession is { } session)
            RC.vesper.level_down_Cheat(session,
                (_, _) =>
                    MainDataManager.getUnitDataManager()?.loadUnitList(
                        () => MainDataManager.getUnitDataManager()?.Fire("onUnitLVUpdate")));
    }

    /// <summary>
    /// The log entry shows only that the callback ran; its arguments are not examined.
    /// </summary>
    public void guild_rvr_match_cheat()
    {
        if (Session.vsession is { } session)
            RC.vesper.guild_rvr_match_cheat(session, (_, _) => Log.Error(nameof(guild_rvr_match_cheat)));
    }

    public void guild_rvr_match_cheat3()
    {
        if (Session.vsession is { } session)
            RC.vesper.guild_rvr_match_cheat3(session, (_, _) => Log.Error(nameof(guild_rvr_match_cheat3)));
    }
}

/// <summary>Provides test texts by key, for layouts in development.</summary>
[UnusedHere]
public class DataTester : Component
{
    [LayoutData]
    public class ResourceEntry
    {
        public string key = "", value = "";
    }

    static DataTester? instance;

    readonly Dictionary<string, string> resources = [];

    /// <summary>The texts defined in the layout. If a key occurs twice, the last entry counts.</summary>
    public List<ResourceEntry> entries = [];

    protected override void OnCreated()
    {
        // Assigning through the indexer overwrites an earlier text, where `Add` would throw on a
        // repeated key.
        foreach (var entry in entries)
            resources[entry.key] = entry.value;
    }

    /// <summary>
    /// Searches the world only while no live component is cached, so a destroyed one is replaced at
    /// the next access.
    /// </summary>
    static DataTester? Instance => instance = instance.OrNull() ?? World.FindComponent<DataTester>();

    public string getClass() => GetComponent<DataMapper>() is { } mapper ? mapper.class_name : "";

    /// <summary>
    /// Reads from the shared component, which may not be this one. The result is null if the key is
    /// unknown or no component is found.
    /// </summary>
    public string? Get(string key) => Instance.OrNull()?.resources.GetValueOrDefault(key);

    public void Set(string key, string value)
    {
        if (Instance is { } shared && shared.Alive())
            shared.resources[key] = value;
        entries = [.. resources.Select(r => new ResourceEntry { key = r.Key, value = r.Value })];
    }
}

/// <summary>Shows the average frames per second over the last 60 frames.</summary>
[UnusedHere]
public class DebugFPSController : Component
{
    const int Samples = 60;

    readonly Queue<float> lastFps = new();
    double lastSec;
    Label? uiLabel;

    protected override void OnCreated() => uiLabel = GetComponent<Label>();

    protected override void OnUpdate()
    {
        // Without a live label, the component switches itself off instead of checking again in
        // each frame.
        if (!uiLabel.Alive())
        {
            Enabled = false;
            return;
        }
        // The lower limit avoids a division by zero and caps a sample at 1,000,000. The first
        // sample measures from time 0, not from a previous frame.
        lastFps.Enqueue((float)(1 / Math.Max(1e-6, Clock.RealTime - lastSec)));
        lastSec = Clock.RealTime;
        // Each update adds one sample, so removing one is enough to keep the limit.
        if (lastFps.Count > Samples)
            lastFps.Dequeue();
        // Averages rates, not frame times: frames of 0.01 s and 0.04 s give (100 + 25) / 2 = 62.5.
        uiLabel.text = lastFps.Average().ToString("0.0", CultureInfo.InvariantCulture);
    }
}

/// <summary>A list of heroes. Tapping one selects it for the preview.</summary>
[UnusedHere]
public class TestHeroListController : ListController
{
    public override bool listItemClicked(object?[] param)
    {
        if (param.Length == 0)
            return base.listItemClicked(param);
        // An item of another type clears the selection, since `as` then yields null.
        if (MainDataManager.getUnitDataManager() is { } units)
            units.SELECTED_HERO = param[0] as rk.UnitInfo;
        return false;
    }
}

/// <summary>A list of monsters for developers. Tapping a monster selects it as if it were a hero.</summary>
[UnusedHere]
public class TestMobListController : ListController
{
    public override bool listItemClicked(object?[] param)
    {
        if (param.Length == 0)
            return base.listItemClicked(param);
        // Unlike in the hero list, an item of another type leaves the selection unchanged.
        if (param[0] is not rk.Monster monster || MainDataManager.getUnitDataManager() is not { } units)
            return false;
        Log.Info(monster.MOB_NAME ?? "");
        // Only `HERO_IDX` is set here, so the selection carries none of the monster's other data.
        units.SELECTED_HERO = new() { HERO_IDX = monster.BASE_MOB_IDX };
        return false;
    }
}

[UnusedHere]
public class TestItemListController : ListController;
[UnusedHere]
public class TestHeroItemController : Component;
[UnusedHere]
public class ItemCheatController : Component;
