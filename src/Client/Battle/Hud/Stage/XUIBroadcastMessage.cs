using System.Numerics;
using System.Text.RegularExpressions;

namespace Larkfield;

/// <summary>The server's announcements. A new one takes the base position, and the older ones slide one step
/// on.</summary>
public class XUIBroadcastMessage : XUIRoot
{
    public XUIBroadMessage? template;

    /// <summary>The number of messages in the stack.</summary>
    public int display = 3;

    // Oldest first. A faded message keeps its position until it is pushed out.
    readonly Queue<XUIBroadMessage> queue = [];

    public void SetMessage(int code, string[]? values)
    {
        if (!template.Alive())
            return;
        if (queue.Count >= display && queue.TryDequeue(out var oldest))
            oldest.OrNull()?.PlayAni(flush: true);
        foreach (var older in queue)
            older.OrNull()?.Move();
        var message = template.Instantiate(Object);
        message.SetMessage(code, values);
        queue.Enqueue(message);
    }

    public override void Clear()
    {
        while (queue.TryDequeue(out var message))
            message.OrNull()?.Object.Destroy();
    }
}

/// <summary>One announcement. Its layout binds the end of its position tween to `OnMoveEnd`, and of its fade to
/// `OnFadeEnd`.</summary>
public partial class XUIBroadMessage : Component
{
    // The texts write "[#camp2]" for the colour of a camp.
    [GeneratedRegex(@"\[#camp(\d{1,5})\]")]
    private static partial Regex CampTag();

    const float FlushDuration = 0.5f;

    // More than any text of the message table has placeholders.
    const int MostValues = 10;

    // The distance of one slide: the target of the position tween at the start.
    Vector3? moveUnit;
    bool scaled;

    /// <summary>Missing values are left empty. An unknown code shows nothing.</summary>
    public void SetMessage(int code, string[]? values)
    {
        if (GetComponentBelow<Label>(includeInactive: true) is not { } label
            || !RkMessages.MsgString.TryGetValue(code, out var format))
            return;
        var text = string.Format(format, [.. values ?? [], .. new string[MostValues]]);
        label.text = CampTag().Replace(text, tag => KBattleScript.ColorTagOf(int.Parse(tag.Groups[1].Value)));
        PlayAni(flush: false);
    }

    /// <summary>Plays the announcement; with `flush` it fades out quickly.</summary>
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
            OnMoveEnd();   // still sliding: it would lose a step and lie on the next message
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
