using MoonSharp.Interpreter;

namespace Larkfield;

// What this folder and the screens call of classes that are being built elsewhere. Each goes when the real one arrives.

// The hub

public partial class MainDataManager
{
    public static readonly Dictionary<string, DataManager> DataManagers = [];

    public static DataManager? getDataManager(string type) => DataManagers.GetValueOrDefault(type);

    public void DataManagerInitDone() { }
    public void DataManagerInitUserDone() { }

    public static Transform? getUIRootTransform() => World.Find("UI Root (DontDestroy)") is { } root ? root.Transform : null;

    internal static UnitDataManager? unitMgr;
    internal static ItemDataManager? itemMgr;
    internal static UserInfoDataManager? userInfoMgr;

    public static UnitDataManager? getUnitDataManager() => unitMgr;
    public static ItemDataManager? getItemDataManager() => itemMgr;
    public static UserInfoDataManager? getUserInfoDataManager() => userInfoMgr;
}

public partial class UnitDataManager : DataManager
{
    public event EventManager.VoidDelegate? onLeaderChanged, onItemListReloadData;
    public rk.UnitInfo? MAIN_UNIT { get; internal set; }
    internal int usedSkillPoints;
    public int GetUseSkillPoint() => usedSkillPoints;
}

public partial class ItemDataManager : DataManager
{
    public event EventManager.VoidDelegate? onItemListRedraw, onItemSortOrderChanged, onSelectedItemListUpdate;
    internal long listTime = 100;
    public string sortTab = "";
    public long getItemListTime() => listTime;
}

public partial class UserInfoDataManager : DataManager
{
    internal rk.UserInfo? userInfo;
    internal readonly Dictionary<string, rk.UserResource> resources = [];
    internal int maxChecks;

    public bool IS_TUTORIAL_PLAYING { get; internal set; }
    public rk.UserInfo? getUserInfo() => userInfo;
    public rk.UserResource getUserResource(string? type) => resources.GetValueOrDefault(type ?? "") ?? new();
    public void checkUserResourceMax() => maxChecks++;
}

// Static data

public partial class MainDataProvider
{
    internal static readonly SettingProvider settings = new();
    internal static readonly GuidProvider guids = new();
    internal static readonly DisplayConditionProvider displayConditions = new();
    internal static readonly ChallengeProvider challenges = new();

    public static ChallengeProvider? getChallengeProvider() => challenges;
    public static SettingProvider? getSettingProvider() => settings;
    public static GuidProvider? getGuidProvider() => guids;
    public static DisplayConditionProvider? getDisplayConditionProvider() => displayConditions;
}

public partial class SettingProvider
{
    internal readonly Dictionary<string, rk.Setting> rows = [];
    public rk.Setting? getInfo(string key) => rows.GetValueOrDefault(key);
}

public partial class GuidProvider
{
    internal readonly Dictionary<string, int> rows = [];
    public int getInfoByKey2(string key) => rows.GetValueOrDefault(key);
}

public partial class DisplayConditionProvider
{
    internal rk.DisplayCondition? row;
    public rk.DisplayCondition? getInfoTrue(string? systemType, int systemKey) => row;
}

public partial class ChallengeProvider
{
    public int INFINITE_END_FLOOR = 100;
}

public partial class ItemProvider
{
    public static bool IsNullOrEmpty(rk.UserItem? item) => item == null || item.ITEM_IDX == 0;
}

public static class CostUtil
{
    public static string getCostSprite(string? type) => type ?? "";
    public static bool checkCost(string? type, int cost) => MainDataManager.getUserInfoDataManager()?.getUserResource(type).ALL_AMT >= cost;
}

// Item screens, the battle and the field

public partial class SmeltPopupController : Component
{
    public void CloseAll() { }
}

public partial class MakeComposeParent
{
    public static string tabName = "";
    public static rk.UserItem? mainTarget { get; set; }
}

public partial class XUIHero : Component;

[LayoutData]
public partial class KeyUnitTemplateItem
{
    public string KEY = "";
    public XUIHero? TEMPLATE;
}

public partial class NpcMenuController : Component
{
    public string GetNpcSkill() => "";
}

public static class CameraControl
{
    public static bool isBackViewMode { set => KeyValueStore.Set("CameraOptionBackViewMode", value ? 1 : 0); }
    public static float fieldOfView { set => KeyValueStore.Set("CameraOptionDistance", value); }
    public static bool battleCamera { set => KeyValueStore.Set("CameraOptionBattle", value ? 1 : 0); }
    public static bool autoCamera { set => KeyValueStore.Set("CameraOptionAuto", value ? 1 : 0); }
    public static bool customCamera { set => KeyValueStore.Set("CameraOptionCustom", value ? 1 : 0); }
}

public partial class LocalSettingScript
{
    public static void Load() { }
}

public partial class ParticleSystem : Component;

// Scripts and sound

public static class VLLuaUtil
{
    public static Script GetLuaScript(string script_name, string pre_fix)
    {
        var source = VLAssetBundleManager.GetAsset<TextAsset>("lua", script_name).OrNull() ?? throw new InvalidOperationException($"There is no script {script_name}");
        UserData.RegisterType<VLDotChecker>();
        UserData.RegisterType(typeof(CountChecker));
        var script = new Script(CoreModules.Preset_SoftSandbox);
        script.DoString(source.Text);
        return script;
    }

    public static void RemoveLuaScript(string script_name, string pre_fix) { }
}

/// Groups by name; an unknown one is silent.
public static class SoundGroups
{
    internal static readonly List<string> played = [];

    public static PlayingSound? Play(string group, float volume = 1, float pitch = 1)
    {
        played.Add(group);
        return null;
    }

    public static PlayingSound? PlayAt(Transform place, string group, float volume = 1) => Play(group, volume);
    public static void Stop(string group) => played.Remove(group);
}

public sealed class PlayingSound
{
    public bool IsPlaying => false;
}
