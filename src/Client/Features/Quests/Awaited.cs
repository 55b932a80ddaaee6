namespace Larkfield;

// Stand-ins for what other code already calls. Delete each when the real member arrives.
// Layouts to come: Scene_Warp_Past_Now, Scene_Warp_Now_Past

public partial class FieldBossController
{
    public void StopHunt() { }
}
