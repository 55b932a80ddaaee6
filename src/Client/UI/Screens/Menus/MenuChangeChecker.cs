namespace Larkfield;

/// <summary>Asks the player before he leaves a screen with unsaved changes. Screens register a question and remove it
/// again. Every change of screen or tab calls `Check`.</summary>
public static class MenuChangeChecker
{
    /// <summary>The question whether to save the changes on a screen. The handlers `ok` and `cancel` receive the action
    /// that leaves the screen, and must call it to let the player leave.</summary>
    public record CheckerInfo(string? title, string? message, Action<Action>? ok, Action<Action>? cancel);

    static CheckerInfo? checker;

    public static void AddChecker(string? title, string? message, Action<Action>? ok, Action<Action>? cancel)
        => checker = new(title, message, ok, cancel);

    public static void ClearChecker() => checker = null;

    // The dialog that asks about unsaved changes, and the action that waits for the answer.
    static SceneObject? question;
    static Action? wanted;

    /// <summary>Calls `cb`, which leaves the current screen. If the screen has unsaved changes, asks the player about
    /// them first.</summary>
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
