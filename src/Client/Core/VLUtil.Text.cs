namespace Larkfield;

public static partial class VLUtil
{
    /// <summary>`r` is asked only when the template has the placeholder.</summary>
    public static string ConvertKR(string templateName, string varName, Func<string> r)
        => templateName.Contains(varName) ? templateName.Replace(varName, r()) : templateName;
}
