namespace Larkfield;

// What the screens call of classes that are being built elsewhere. Each goes when the real one arrives.

// State managers. Leaving a field asks the server; until these do, they tell the log.

public partial class MainDataManager
{
    internal static AreaNpcDataManager? areaNpcMgr;
    internal static QuestDataManager? questMgr;
    internal static PartyDataManager? partyMgr;
    internal static MatchDataManager? matchMgr;
    internal static VoiceTalkDataManager? voiceTalkMgr;

    public static AreaNpcDataManager? getAreaNpcDataManager() => areaNpcMgr;
    public static QuestDataManager? getQuestDataManager() => questMgr;
    public static PartyDataManager? getPartyDataManager() => partyMgr;
    public static MatchDataManager? getMatchDataManager() => matchMgr;
    public static VoiceTalkDataManager? getVoiceTalkDataManager() => voiceTalkMgr;

    public const string LOADING_RESOURCE_ASSETBUNDLE_NAME = "loadingrsc";
    public static string? GetRandomLoadingResourceAssetName(string? key) => null;

    public bool IsNoShowDisconnectPopup;

    public void Disconnect(bool isMovePrevScene)
    {
        if (isMovePrevScene)
            VLSceneManager.LoadPatchScene();
    }
}

public partial class UserInfoDataManager
{
    public event EventManager.VoidDelegate? onHome { add { } remove { } }

    public void EnterLobby(Action? cb) => EnterLobby(false, cb);
    public void EnterLobby(bool doExitGuildTown, Action? cb) => Log.Warning($"EnterLobby {doExitGuildTown}");
    public void EnterLobbyWithQuestCheck(Action? cb) => Log.Warning("EnterLobbyWithQuestCheck");
    public void EnterGuild(bool check, Action? cb) => Log.Warning("EnterGuild");
    public void GiveUp() => Log.Warning("GiveUp");
    public void CheckContentsBlock(string name, Action? cb) => Log.Warning("CheckContentsBlock " + name);
}

public partial class UnitDataManager
{
    public rk.UnitInfo? SELECTED_HERO { get; set; }
    public rk.UnitInfo getMainUnit() => MAIN_UNIT ?? new();
    public void loadUnitList(Action? callback) => callback?.Invoke();
    public void ShowRebirthConfirm() => Log.Warning("ShowRebirthConfirm");
}

public partial class QuestDataManager : DataManager
{
    public bool checkHaveStartSceneQuest() => false;
}

public partial class PartyDataManager : DataManager
{
    internal bool isInParty;
    public bool InParty(bool includeMode) => isInParty;
    public void ResetParty(Action? cb) => cb?.Invoke();
}

public partial class MatchDataManager : DataManager
{
    public void ReturnModeLoadUI() { }
}

public enum VoiceTalkType { None, Party, Mode, Guild }

public partial class VoiceTalkDataManager : DataManager
{
    public void LeaveTalkRoom(VoiceTalkType type) { }
}

public partial class MainDataManager
{
    public static SocketManager? socketManager;
    public static SocketManager? GetSocketManager() => socketManager;

    /// 0: none, 1: the carrier's, 2: a local network.
    public int GetNetworkReachability() => System.Net.NetworkInformation.NetworkInterface.GetIsNetworkAvailable() ? 2 : 0;
}

public sealed partial class SocketManager
{
    int pingPongMs;
    public int GetLatestPingPongMs() => pingPongMs;
    public void SetLatestPingPongMs(int milliseconds) => pingPongMs = milliseconds;
}

// The publisher's host. Its exit dialog is a plain question here.

public partial class SDKManager
{
    public static SDKManager? instance = new();
    public Halvern? halvernMgr = new();
}

public partial class Halvern
{
    public void ShowExit(Action? callback)
        => PopupManager.showConfirmPopup(L.T("게임 종료"), L.T("게임을 종료하시겠습니까?"), GameLoop.End);
}

public partial class MainDataProvider
{
    public static RewardProvider? getRewardProvider() => null;
}

public partial class RewardProvider
{
    public List<rk.Reward> getList(string type, string sub_type, int sys_key) => [];
}

public static partial class TransformUtil
{
    /// An active object, and then children by name, whether they are active or not.
    public static SceneObject? Find(string path)
    {
        var slash = path.IndexOf('/');
        var first = World.Find(slash < 0 ? path : path[..slash]);
        return slash < 0 || !first.Alive() ? first : first.Find(path[(slash + 1)..]);
    }
}

// The field

public partial class KBattleScript : Component
{
    public static KBattleScript? instance;
    public bool isFlying;
    public void CancelNPCCamera() { }

    public partial class FlyingObject
    {
        public ZManagedUnitGameObject? gameObject;
    }
}

public partial class ZUnitObject;

/// A hero's figure.
public partial class ZManagedUnitGameObject
{
    public SceneObject? gameObject;

    public static ZManagedUnitGameObject CreateUnitDisplay(string name, int jobSeq, int[] equips, Transform root, object? manager)
        => new() { gameObject = new(name, root.Object) };

    public void SetEquip(int[] equips) { }
}

public static class VLObjectManagerDummy
{
    public static object? instance;
}

public static class NPCFactory
{
    public static void UpdateNpc() { }
}

public partial class InitHeroController : Component
{
    public SceneObject? m_SelectEffect;
    public HeroSelectController? hsc;
}

public partial class HeroSelectController : Component
{
    public bool _HideEffect;
}

/// Takes the colours out of what its camera shows.
public partial class GrayscaleEffect : Component;

public partial class BattlePvpController : Component
{
    public void initPvpBattle() { }
}

public partial class VLFindMinimapCamera : Component
{
    public static void MinimapOff() { }
}

public partial class MobileBloomGlow : Component;

/// What a film tells.
public enum MediaEvent { None, FinishedPlaying }

public partial class MediaPlayerVolume : Component
{
    public void SetVolume(float volume) { }
}

// Tutorials and scripts

public partial class VLLua : Component;
public partial class TutorialCloser : Component;
public partial class TutorialHoldController : Component;
