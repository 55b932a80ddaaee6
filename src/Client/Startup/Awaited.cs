namespace Larkfield;

// The scene that signs the player in, as the hub sees it. It is being built elsewhere.

public partial class ServerScript : Component
{
    internal static readonly List<string> Said = [];

    public void ReadyDone() => Said.Add("ready");
    public void ShowPopup(string? title, string? text, Action? action) => Said.Add(text ?? "");

    public SceneObject? ShowConfirmPopup(string? title, string? text, string? sub_msg, string? ok_btn_label, string? cancel_btn_label, Action? ok_cb, Action? cancel_cb)
    {
        Said.Add(text ?? "");
        return null;
    }
}
