namespace Larkfield;

/// <summary>A record that can trigger an update of the widgets that show it.</summary>
public interface IMapperUpdae
{
    Action? MapperUpdate { set; }
}

/// <summary>Base class of records that can change while the UI shows them. Call `DoMapperUpdate` after a change to
/// redraw the record.</summary>
public class HaveMapperUpdate : IMapperUpdae
{
    /// <summary>Redraws the record on the screen. Set by the `DataMapper` that shows it. If there are several, only the
    /// last one is redrawn.</summary>
    public Action? MapperUpdate { get; set; }

    public void DoMapperUpdate() => MapperUpdate?.Invoke();
}
