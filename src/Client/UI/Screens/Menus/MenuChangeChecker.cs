namespace Larkfield;

/// <summary>Asks before the player leaves a screen with unsaved changes. A screen registers its question and takes it
/// back itself; every change of screen or tab passes here.</summary>
public static class MenuChangeChecker
{
    /// <summary>Both answers get what the player wanted to do; without an action they let it go on.</summary>
    public record CheckerInfo(string? title, string? message, Action<Action>? ok, Action<Action>? cancel);

    static CheckerInfo? checker;

    public static void AddChecker(string? title, string? message, Action<Action>? ok, Action<Action>? cancel)
        => checker = new(title, message, ok, cancel);

    public static void ClearChecker() => checker = null;

    // The question on show, and what waits for its answer.
    static SceneObject? question;
    static Action? wanted;

    /// <summary>One click may want several things, such as to close a screen and open another: the player is asked
    /// once.</summary>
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
