using System.Text;

namespace Larkfield.Engine;

/// Named fields for a web server, in the order they were added.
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

    /// "a=1&b=2", as it stands in an address or a request's body.
    public override string ToString() => text.ToString();
}
