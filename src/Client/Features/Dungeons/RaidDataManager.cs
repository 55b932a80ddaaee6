namespace Larkfield;

/// Raids.
public partial class RaidDataManager : DataManager;
