namespace Larkfield;

/// <summary>Asks before the player leaves a screen with unsaved changes. Screens register and remove their question;
/// every change of screen or tab calls `Check`.</summary>
public static class MenuChangeChecker
{
    /// <summary>A question, and what its two buttons call. Both actions receive what the player wanted to do next, and
    /// call it when that may go on; a missing action calls it at once.</summary>
    public record CheckerInfo(string? title, string? message, Action<Action>? ok, Action<Action>? cancel);

    static CheckerInfo? checker;

    public static void AddChecker(string? title, string? message, Action<Action>? ok, Action<Action>? cancel)
        => checker = new(title, message, ok, cancel);

    public static void ClearChecker() => checker = null;

    // The question on show, and what waits for its answer.
    static SceneObject? question;
    static Action? wanted;

    /// <summary>Calls `cb` when the player may leave. A click that leads to several calls, such as closing and opening
    /// a screen, asks only once.</summary>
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
