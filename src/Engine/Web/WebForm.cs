using System.Text;

namespace Larkfield.Engine;

/// <summary>Form fields for a web request, in the order in which they were added.</summary>
public sealed class WebForm
{
    readonly StringBuilder text = new();

    public WebForm Add(string name, string? value)
    {
        if (text.Length > 0)
            text.Append('&');
        text.Append(Uri.EscapeDataString(name)).Append('=').Append(Uri.EscapeDataString(value ?? ""));
        return this;
    }

    /// <summary>Returns the URL-encoded fields, such as "a=1&amp;b=2", for a query string or a request body.</summary>
    public override string ToString() => text.ToString();
}
