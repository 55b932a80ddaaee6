namespace Larkfield;

/// <summary>The place to translate all texts for the player. So far, it returns them unchanged.</summary>
public static class L
{
    [return: System.Diagnostics.CodeAnalysis.NotNullIfNotNull(nameof(t))]
    public static string? T(string? t) => t;

    /// <summary>The language of the static data that the client requests from the server.</summary>
    public static string L_TYPE() => "ko";
}
