namespace Larkfield
{
    // What the account and screens ask of the field, which is being built elsewhere. Each goes when the real one arrives.

    public partial class KBattleScript : Component
    {
        public static KBattleScript? instance;
        public bool isFlying;
        public void CancelNPCCamera() { }

        static readonly List<Action> afterHold = [];
        static bool holdLoading;

        /// The battle servers that the player was sent to.
        internal static readonly List<uint> Begun = [];

        public static int campId() => 0;
        public static void StartUnitEff(string slot, int value, string? unit) => Awaited.Tell();
        public static void Send(vq.IPacketEncoder message) => Log.Info($"To the battle server: {message.GetType().Name}");

        public static void BeginBattle(bool no_loading_sprite)
        {
            if (MainDataManager.BattleServerId == 0)
                MainDataManager.instance.OrNull()?.DisconnectPopup(L.T("필드 이동 중 서버와의 연결에 실패하여\n타이틀 화면으로 돌아갑니다."));
            else
                Begun.Add(MainDataManager.BattleServerId);
        }

        /// While the player must stay, moves wait.
        public static void CheckHold(Action after)
        {
            if (holdLoading)
                afterHold.Add(after);
            else
                after();
        }

        public static void SetHoldLoading(bool flag)
        {
            holdLoading = flag;
            if (flag)
                return;
            var waiting = afterHold.ToArray();
            afterHold.Clear();
            foreach (var action in waiting)
                Guard.Run(action);
        }

        public static void InitHoldLoading()
        {
            holdLoading = false;
            afterHold.Clear();
        }
    }

    public partial class UnitAnimLoader
    {
        public static void InitHeroHash() { }
        public static void LoadHeroes(rk.Stage stage, bool is_same) { }
    }

    public partial class MapSettingController : Component
    {
        public static MapSettingController? instance;
        public void SetBossDistance(float fDistanceToBoss) { }
    }

    public partial class TraceUtil
    {
        public static Func<int, HashSet<int>, bool, bool, bool, bool> BeginTraceMob = (stage, monsters, explicitCancel, isWithFighting, cancelQuest) => false;
    }
}

namespace vq
{
    public interface IPacketEncoder;

    public partial class CMsgMoveZone : IPacketEncoder
    {
        public int X, Y, Z;
        public string? LEVEL_NAME, SPOT_NAME;
    }
}
