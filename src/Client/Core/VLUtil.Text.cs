namespace Larkfield;

public static partial class VLUtil
{
    /// <summary>Replaces each `varName` in the text `templateName` by the result of `r`. Calls `r` only if the text
    /// contains `varName`.</summary>
    public static string ConvertKR(string templateName, string varName, Func<string> r)
        => templateName.Contains(varName) ? templateName.Replace(varName, r()) : templateName;
}
