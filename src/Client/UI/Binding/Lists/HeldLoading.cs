namespace Larkfield;

/// <summary>Shows the loading popup while a component waits for data. A flag in the component records that it has
/// opened the popup, so that repeated calls don't open or close it twice.</summary>
static class HeldLoading
{
    public static void Take(ref bool isHeld)
    {
        if (isHeld)
            return;
        isHeld = true;
        MainDataManager.CountLoading(true, false);
    }

    public static void Release(ref bool isHeld)
    {
        if (!isHeld)
            return;
        isHeld = false;
        MainDataManager.CountLoading(false, false);
    }
}
