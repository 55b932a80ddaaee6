namespace Larkfield;

public partial class MobileBloomGlow : Component;
