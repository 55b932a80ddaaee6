namespace Larkfield;

/// <summary>Opens the loading popup for one component and closes it again. Each component is counted only once, so that
/// the popup can't stay open after an error.</summary>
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
