namespace Larkfield;

public static partial class VLUtil
{
    /// `r` is asked only when the template has the placeholder.
    public static string ConvertKR(string templateName, string varName, Func<string> r)
        => templateName.Contains(varName) ? templateName.Replace(varName, r()) : templateName;
}
