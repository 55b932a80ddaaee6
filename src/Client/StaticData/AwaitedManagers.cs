// What the providers and records ask of the player's state and of screens that are being built elsewhere.
// All of it answers "nothing", unless a test tells it to. Each class goes when the real one arrives.

namespace Larkfield
{
    public partial class OpenTutorialController : Component
    {
        public void setTypeInfo(List<rk.TypeInfo> opened) { }
    }

    public partial class ModeSlotController
    {
        public static void setSelectMode(rk.Mode mode) { }
    }

    // The field

    public partial class TraceUtil
    {
        public static Func<int, HashSet<int>, bool, bool, bool, bool> BeginTraceMob = (stage, monsters, explicitCancel, isWithFighting, cancelQuest) => false;
    }

    public partial class UnitAnimLoader
    {
        public static void InitHeroHash() { }
    }
}

namespace rk
{
    public partial class UserItem
    {
        public bool IS_AVAIL => true;   // for the forge's current mode
        public List<int>? SETTING_IDX_LIST => null;
        public int ITEM_EQUIP_SCORE_SUM => ITEM_EQUIP_SCORE;
    }

    public partial class Quest
    {
        public string DISPLAY_CONDITION_DP_QUEST_TITLE => QUEST_TITLE ?? "";
    }

    public partial class Stage
    {
        public string? STAGE_TYPE_DP => STAGE_TYPE;
    }

    public partial class Title
    {
        public bool IS_USER_TITLE => false;
    }
}
