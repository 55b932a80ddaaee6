namespace Larkfield;

/// <summary>Finds the class of a data record by the name that layouts and scripts use for it.</summary>
public static class VLReflection
{
    public static Type? getTypeByCName(string cname) => RkTypes.maps.GetValueOrDefault(cname);
    public static bool isVLDataStruct(string cname) => RkTypes.maps.ContainsKey(cname);
    public static List<Type> getAllStructType() => [.. RkTypes.maps.Values];
}
