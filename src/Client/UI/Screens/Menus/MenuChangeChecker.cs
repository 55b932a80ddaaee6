namespace Larkfield;

/// Asks before the player leaves a screen with unsaved changes. A screen registers its question and takes it back itself;
/// every change of screen or tab passes here.
public static class MenuChangeChecker
{
    /// Both answers get what the player wanted to do; without an action they let it go on.
    public record CheckerInfo(string? title, string? message, Action<Action>? ok, Action<Action>? cancel);

    static CheckerInfo? checker;

    public static void AddChecker(string? title, string? message, Action<Action>? ok, Action<Action>? cancel)
        => checker = new(title, message, ok, cancel);

    public static void ClearChecker() => checker = null;

    public static void Check(Action cb)
    {
        if (checker == null)
            cb();
        else
            PopupManager.showConfirmPopup(checker.title, checker.message, () => Answer(checker?.ok, cb),
                () => Answer(checker?.cancel, cb));
    }

    static void Answer(Action<Action>? action, Action cb)
    {
        if (action != null)
            action(cb);
        else
            cb();
    }
}
