namespace Larkfield
{
    // Stand-ins for what other code already calls. Delete each when the real member arrives.

    public partial class SmeltPopupController : Component
    {
        public static SmeltPopupController? instance => null;
        public SceneObject? InvenItemLayer;

        public void CloseAll() { }
    }
}

namespace rk
{
    public partial class UserItem
    {
        public bool IS_AVAIL => true;   // for the forge's current mode
        public bool IS_AVAIL_NOW => false;
    }
}
