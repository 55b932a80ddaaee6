namespace Larkfield
{
    // What the account and screens ask of the field, which is being built elsewhere. Each goes when the real one arrives.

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
