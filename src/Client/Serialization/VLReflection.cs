namespace Larkfield;

/// <summary>Finds record types by the class names that layouts and scripts use.</summary>
public static class VLReflection
{
    public static Type? getTypeByCName(string cname) => RkTypes.maps.GetValueOrDefault(cname);
    public static bool isVLDataStruct(string cname) => RkTypes.maps.ContainsKey(cname);
    public static List<Type> getAllStructType() => [.. RkTypes.maps.Values];
}
