using System.Runtime.CompilerServices;
using Larkfield;

namespace rk;

/// <summary>The answers of item properties that are no longer in use, but that old layouts may still name.</summary>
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
