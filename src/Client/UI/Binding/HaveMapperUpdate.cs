namespace Larkfield;

/// <summary>A record that can have the widgets redrawn that show it.</summary>
public interface IMapperUpdae
{
    Action? MapperUpdate { set; }
}

/// <summary>Base of the records that change while they are shown. Whoever changes one calls `DoMapperUpdate`.</summary>
public partial class HaveMapperUpdate : IMapperUpdae
{
    /// <summary>Redraws the record; set by the mapper that showed it last.</summary>
    public Action? MapperUpdate { get; set; }

    public void DoMapperUpdate() => MapperUpdate?.Invoke();
}
