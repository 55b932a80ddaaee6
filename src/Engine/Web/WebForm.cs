using System.Text;

namespace Larkfield.Engine;

/// <summary>Named fields for a web server, in the order they were added.</summary>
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

    /// <summary>"a=1&amp;b=2", as it stands in an address or a request's body.</summary>
    public override string ToString() => text.ToString();
}
