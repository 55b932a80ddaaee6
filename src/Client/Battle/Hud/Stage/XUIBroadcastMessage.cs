using System.Numerics;
using System.Text.RegularExpressions;

namespace Larkfield;

/// <summary>Shows the server's announcements. A new one appears at the base position and moves the older ones on by one
/// step.</summary>
public class XUIBroadcastMessage : XUIRoot
{
    public XUIBroadMessage? template;

    /// <summary>The maximum number of announcements shown at the same time.</summary>
    public int display = 3;

    // The latest messages, oldest first. A faded message keeps its position until newer ones push it out.
    readonly Queue<XUIBroadMessage> queue = [];

    public void SetMessage(int code, string[]? values)
    {
        if (!template.Alive() || !Object.ActiveInHierarchy)
            return;
        if (queue.Count >= display && queue.TryDequeue(out var oldest))
            oldest.OrNull()?.PlayAni(flush: true);
        foreach (var older in queue)
            older.OrNull()?.Move();
        var message = template.Instantiate(Object);
        message.SetMessage(code, values);
        queue.Enqueue(message);
    }

    // Otherwise, old announcements would appear as new ones when the HUD comes back from a screen.
    protected override void OnDisabled() => Clear();

    public override void Clear()
    {
        while (queue.TryDequeue(out var message))
            message.OrNull()?.Object.Destroy();
    }
}

/// <summary>One announcement. The layout calls `OnMoveEnd` when the position tween ends, and `OnFadeEnd` when the fade
/// ends.</summary>
public partial class XUIBroadMessage : Component
{
    // Matches a colour tag in a message. The text after "[#camp2]" has the colour of the second team in the battle.
    [GeneratedRegex(@"\[#camp(\d{1,5})\]")]
    private static partial Regex CampTag();

    const float FlushDuration = 0.5f;

    // This many empty values are appended to those of a message, because `string.Format` throws if a placeholder has no
    // value. No message has more placeholders.
    const int MostValues = 10;

    // How far the message moves when a newer one appears. Null before its first move.
    Vector3? moveUnit;
    bool scaled;

    /// <summary>Shows the message with this code. Missing values are left empty, and an unknown code shows
    /// nothing.</summary>
    public void SetMessage(int code, string[]? values)
    {
        if (GetComponentBelow<Label>(includeInactive: true) is not { } label
            || !RkMessages.MsgString.TryGetValue(code, out var format))
            return;
        var text = string.Format(format, [.. values ?? [], .. new string[MostValues]]);
        label.text = CampTag().Replace(text, tag => KBattleScript.ColorTagOf(int.Parse(tag.Groups[1].Value)));
        PlayAni(flush: false);
    }

    /// <summary>Starts the animation in which this message appears and fades out. If `flush` is true, it fades out at
    /// once to make room for a new message.</summary>
    public void PlayAni(bool flush)
    {
        foreach (var tween in Object.GetComponents<Tween>())
        {
            if (tween is TweenPosition || tween is TweenScale && scaled)
                continue;
            scaled |= tween is TweenScale;
            if (flush)
                (tween.delay, tween.duration) = (0, FlushDuration);
            tween.ResetToBeginning();
            tween.PlayForward();
        }
    }

    public void Move()
    {
        if (GetComponent<TweenPosition>() is not { } move)
            return;
        if (moveUnit != null && move.Enabled)
            // finish the running slide first, or the messages would overlap
            OnMoveEnd();
        moveUnit ??= move.to;
        move.ResetToBeginning();
        move.PlayForward();
    }

    public void OnMoveEnd()
    {
        if (GetComponent<TweenPosition>() is { } move && moveUnit is { } step)
            (move.from, move.to) = (move.to, move.to + step);
    }

    public void OnFadeEnd() => Object.Destroy();
}
