namespace Larkfield;

/// Base of the records that tell their bound widgets to redraw.
public partial class HaveMapperUpdate;
