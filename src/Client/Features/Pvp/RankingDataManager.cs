namespace Larkfield;

/// Who is the best at what.
public partial class RankingDataManager : DataManager;
