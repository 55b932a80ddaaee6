namespace Larkfield;

// Stand-ins for what other code already calls. Delete each when the real member arrives.

public partial class FieldBossController
{
    public void StopHunt() { }
}
