namespace Larkfield;

/// The currencies.
public partial class UserResourceTypeProvider : DataProvider<rk.UserResourceType>
{
    public override string RESOURCE_NAME => "USER_RESOURCE_TYPE";
}
