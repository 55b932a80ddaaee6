namespace Larkfield;

/// <summary>A record that can trigger an update of the widgets that show it.</summary>
public interface IMapperUpdae
{
    Action? MapperUpdate { set; }
}

/// <summary>Base class of records that can change while they are shown. Code that changes such a record must call
/// `DoMapperUpdate`.</summary>
public partial class HaveMapperUpdate : IMapperUpdae
{
    /// <summary>Redraws the widgets that show this record. If several `DataMapper`s show it, only the last one is
    /// updated.</summary>
    public Action? MapperUpdate { get; set; }

    public void DoMapperUpdate() => MapperUpdate?.Invoke();
}
