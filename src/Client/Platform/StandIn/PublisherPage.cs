using HalvernS;

namespace Larkfield;

/// <summary>A page of the publisher's SDK, such as its news or the customer support. It covers everything and stays
/// open through scene changes. Buttons in its layout call its methods, which close the page and send the result to the
/// game.</summary>
[UpdatesFirst]
public class PublisherPage : Component
{
    static readonly List<PublisherPage> open = [];

    internal static bool IsAnyOpen => open.Count > 0;

    /// <summary>The topmost page, or null if none is open. Pages lie over all popups.</summary>
    internal static SceneObject? Front => open is [.., var top] ? top.Object : null;

    /// <summary>Shows what the page is about, such as the name of a guide page or a web address.</summary>
    public Label? subject;
    public InputField? code;
    public Label? refusal;

    /// <summary>The checkboxes "Don't show this page again today" and "Allow notifications at night".</summary>
    public Toggle? hideToday, nightNotice;

    /// <summary>Whether the back key refuses the consent for which this page asks. Otherwise, it only closes the
    /// page.</summary>
    public bool backDeclines;

    Action<UIViewState>? tell;
    int location;

    /// <summary>Opens a page of the publisher's SDK, such as its news. Returns null if the page's layout doesn't
    /// exist.</summary>
    internal static PublisherPage? Open(string layout, string? subject, Action<UIViewState> tell, int location)
    {
        if (Bundles.BuiltIn is not { } content || content.Load<SceneObject>(layout).OrNull() is not { } template)
        {
            EngineLog.Warning($"There is no page {layout}: it counts as closed");
            return null;
        }
        var root = World.Find("PublisherPages").OrNull();
        if (root == null)
            World.Keep(root = content.Load<SceneObject>("PublisherPages")!.Instantiate());
        var page = template.Instantiate(root).GetComponent<PublisherPage>()!;
        (page.tell, page.location) = (tell, location);
        if (page.subject.Alive())
            page.subject.text = subject ?? "";
        page.AskForCode();
        return page;
    }

    protected override void OnEnabled() => open.Add(this);
    protected override void OnDisabled() => open.Remove(this);

    protected override void OnUpdate()
    {
        if (open[^1] == this && Input.Take(Key.Escape))
            End(backDeclines ? UIViewState.FAILED : UIViewState.CLOSED);
    }

    void End(UIViewState state)
    {
        if (hideToday.Alive() && hideToday.value)
            PublisherPages.HideToday(location);
        var root = Object.Parent;
        Object.Destroy();
        if (open.Count == 0)
            root.Destroy();
        tell?.Invoke(state);
    }

    // --- Actions of the page's buttons

    public void Close() => End(UIViewState.CLOSED);

    /// <summary>Closes the page because the player doesn't accept the publisher's terms.</summary>
    public void Decline() => End(UIViewState.FAILED);
    public void Reward() => End(UIViewState.REWARDED);

    public void AcceptTerms()
    {
        PublisherPages.AcceptTerms(nightNotice.Alive() && nightNotice.value);
        Close();
    }

    /// <summary>Quits the program after the current frame.</summary>
    public void Quit()
    {
        Close();
        GameLoop.End();
    }

    public void OpenInBrowser()
    {
        if (subject.Alive() && Platform.OpenURL(subject.text))
            Close();
    }

    /// <summary>Redeems the coupon code that the player has typed. There is no coupon server, so only the built-in code
    /// "LANTERN" is valid.</summary>
    public void Redeem()
    {
        if (string.Equals(code.OrNull()?.value.Trim(), "LANTERN", StringComparison.OrdinalIgnoreCase))
            Reward();
        else if (refusal.Alive())
        {
            refusal.Object.SetActive(true);
            AskForCode();
        }
    }

    void AskForCode()
    {
        if (code.Alive())
            code.isSelected = true;
    }
}
