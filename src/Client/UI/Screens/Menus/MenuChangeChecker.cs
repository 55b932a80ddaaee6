namespace Larkfield;

/// <summary>Asks the player before he leaves a screen with unsaved changes. Screens register a question and remove it
/// again. Every change of screen or tab calls `Check`.</summary>
public static class MenuChangeChecker
{
    /// <summary>A question with the actions of its two buttons. Each action receives the player's intended next step as
    /// a callback, and calls it if he may continue. Without an action, the next step runs at once.</summary>
    public record CheckerInfo(string? title, string? message, Action<Action>? ok, Action<Action>? cancel);

    static CheckerInfo? checker;

    public static void AddChecker(string? title, string? message, Action<Action>? ok, Action<Action>? cancel)
        => checker = new(title, message, ok, cancel);

    public static void ClearChecker() => checker = null;

    // The currently open question, and the player's next step that waits for its answer.
    static SceneObject? question;
    static Action? wanted;

    /// <summary>Calls `cb` when the player may leave the screen. If one click causes several calls, such as closing one
    /// screen and opening another, the question appears only once.</summary>
    public static void Check(Action cb)
    {
        if (checker == null)
        {
            cb();
            return;
        }
        if (question.Alive())
        {
            wanted += cb;
            return;
        }
        wanted = cb;
        question = PopupManager.showConfirmPopup(checker.title, checker.message,
            () => Answer(checker?.ok), () => Answer(checker?.cancel));
    }

    static void Answer(Action<Action>? action)
    {
        var next = wanted ?? (() => { });
        wanted = null;
        question = null;
        if (action != null)
            action(next);
        else
            next();
    }
}
