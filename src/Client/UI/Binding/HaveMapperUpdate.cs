namespace Larkfield;

/// A record that can have the widgets redrawn that show it.
public interface IMapperUpdae
{
    Action? MapperUpdate { set; }
}

/// Base of the records that change while they are shown. Whoever changes one calls `DoMapperUpdate`.
public partial class HaveMapperUpdate : IMapperUpdae
{
    /// Set by the mapper that showed the record last.
    public Action? MapperUpdate { get; set; }

    public void DoMapperUpdate() => MapperUpdate?.Invoke();
}
