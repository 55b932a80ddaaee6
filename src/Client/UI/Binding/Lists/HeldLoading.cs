namespace Larkfield;

/// <summary>A component's share in the loading popup: one count at most, so that no way out of a draw leaves the screen
/// covered.</summary>
static class HeldLoading
{
    public static void Take(ref bool isHeld)
    {
        if (isHeld)
            return;
        isHeld = true;
        MainDataManager.StartLoading(true, false);
    }

    public static void Release(ref bool isHeld)
    {
        if (!isHeld)
            return;
        isHeld = false;
        MainDataManager.StartLoading(false, false);
    }
}
