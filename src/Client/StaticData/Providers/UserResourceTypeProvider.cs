namespace Larkfield;

/// <summary>Provides the currencies by their codes.</summary>
public class UserResourceTypeProvider : DataProvider<rk.UserResourceType>
{
    Dictionary<string, rk.UserResourceType> dic = [];

    public override string RESOURCE_NAME => "USER_RESOURCE_TYPE";

    public override void ThreadInit()
    {
        base.ThreadInit();
        dic = list.IndexBy(row => row.RESOURCE_TYPE);
    }

    public bool isUserResource(string? type) => getInfo(type) != null;
    public rk.UserResourceType? getInfo(string? key) => dic.GetValueOrDefault(key ?? "");

    /// <summary>Returns the name of a currency, or its code if it is unknown.</summary>
    public string? getResourceTypeName(string? type) => getInfo(type) is { } row ? row.RESOURCE_NAME : type;
}
