namespace Larkfield;

/// What shops offer.
public partial class ProviderDataManager : DataManager;
