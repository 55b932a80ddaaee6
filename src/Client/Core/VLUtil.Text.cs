namespace Larkfield;

public static partial class VLUtil
{
    /// <summary>Replaces a placeholder. `r` is called only when the template contains it.</summary>
    public static string ConvertKR(string templateName, string varName, Func<string> r)
        => templateName.Contains(varName) ? templateName.Replace(varName, r()) : templateName;
}
