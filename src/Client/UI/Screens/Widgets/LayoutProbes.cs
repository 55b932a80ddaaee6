/*
 * Logs a fixed error message when a component starts, is enabled or is disabled, and changes
 * nothing.
 */
namespace Larkfield;

[UnusedHere]
public class DescPositionChecker : Component
{
    protected override void OnStarted() => Log.Error("DescPositionChecker???");
}

[UnusedHere]
public class DisableChecker : Component
{
    protected override void OnEnabled() => Log.Error("Enable");
    protected override void OnDisabled() => Log.Error("Disable");
}
