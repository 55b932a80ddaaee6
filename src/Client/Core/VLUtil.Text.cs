namespace Larkfield;

public static partial class VLUtil
{
    /// <summary>Replaces `varName` in the text `templateName`. `r` supplies the new value and is only called if
    /// needed.</summary>
    public static string ConvertKR(string templateName, string varName, Func<string> r)
        => templateName.Contains(varName) ? templateName.Replace(varName, r()) : templateName;
}
