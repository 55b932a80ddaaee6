namespace Larkfield;

// Stand-ins for what other code already calls. Delete each when the real member arrives.

public partial class KBattleScript
{
    public partial class FlyingObject
    {
        public ZManagedUnitGameObject? gameObject;
    }
}
