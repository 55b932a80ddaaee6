namespace Larkfield;

// Stand-ins for what other code already calls. Delete each when the real member arrives.

public partial class XUIHero : Component;

[LayoutData]
public partial class KeyUnitTemplateItem
{
    public string KEY = "";
    public XUIHero? TEMPLATE;
}
