namespace Larkfield;

/// <summary>All texts for the player pass through this class, so that they could be translated. The texts in the code
/// and the game itself are Korean.</summary>
public static class L
{
    [return: System.Diagnostics.CodeAnalysis.NotNullIfNotNull(nameof(t))]
    public static string? T(string? t) => t;

    /// <summary>The language of the static data that the client requests from the server.</summary>
    public static string L_TYPE() => "ko";
}
