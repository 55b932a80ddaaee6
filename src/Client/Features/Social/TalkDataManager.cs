namespace Larkfield;

/// Rooms in which players write to each other.
public partial class TalkDataManager : DataManager;
