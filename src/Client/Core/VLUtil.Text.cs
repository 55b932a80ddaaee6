namespace Larkfield;

public static partial class VLUtil
{
    /// <summary>Replaces a placeholder in the template. `r` supplies the value and is called only if the placeholder
    /// occurs.</summary>
    public static string ConvertKR(string templateName, string varName, Func<string> r)
        => templateName.Contains(varName) ? templateName.Replace(varName, r()) : templateName;
}
