namespace Larkfield;

/// <summary>The one place through which every text for the player passes. The texts in the code are Korean, and so is
/// the game.</summary>
public static class L
{
    [return: System.Diagnostics.CodeAnalysis.NotNullIfNotNull(nameof(t))]
    public static string? T(string? t) => t;

    /// <summary>The language whose static data the server is asked for.</summary>
    public static string L_TYPE() => "ko";
}
