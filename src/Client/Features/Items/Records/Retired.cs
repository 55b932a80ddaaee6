using System.Runtime.CompilerServices;

namespace rk;

/// <summary>Values for item properties that mean nothing, but that layouts can name.</summary>
static class Retired
{
    public static string Text([CallerMemberName] string property = "") => Texts.Fill($"사용하지 않음 : {property}");

    public static int Zero([CallerMemberName] string property = "")
    {
        Log.Error(Text(property));
        return 0;
    }

    public static List<Item> Items([CallerMemberName] string property = "")
    {
        Log.Error($"No Use Property : {property}");
        return [];
    }
}
