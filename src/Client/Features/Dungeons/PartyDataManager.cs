namespace Larkfield;

/// The player's party, and that of the mode that is played.
public partial class PartyDataManager : DataManager;
