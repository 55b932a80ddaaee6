namespace Larkfield;

public static class EventManager
{
    /// What happened has no details: screens and managers listen by the event's name.
    public delegate void VoidDelegate();
}
