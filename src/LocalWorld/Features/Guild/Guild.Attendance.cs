namespace Larkfield.LocalWorld;

// Who has attended. A day begins at 05:00.
public sealed partial class Guild
{
    /// <summary>The day that `Attended` is about.</summary>
    public long AttendanceDay { get; private set; }
    public HashSet<long> Attended { get; private set; } = [];
    public HashSet<long> AttendedBefore { get; private set; } = [];

    /// <summary>Those who have taken the reward for the day before.</summary>
    public HashSet<long> Rewarded { get; private set; } = [];

    /// <summary>How many have attended today, and how many did yesterday.</summary>
    public (int Today, int Yesterday) Attendance()
    {
        BeginDay();
        return (Attended.Count, AttendedBefore.Count);
    }

    /// <summary>Refuses the call of one who has already.</summary>
    public void Attend(long userSeq)
    {
        BeginDay();
        if (!Attended.Add(userSeq))
            throw new CallError(ERR_CODE_GUILD_ALREADY_ATTENDED);
    }

    // After days on which nobody looked, yesterday's list is empty.
    void BeginDay()
    {
        var today = Morning.DayOf(Tx);
        if (AttendanceDay == today)
            return;
        AttendedBefore = AttendanceDay == today - 1 ? Attended : [];
        (AttendanceDay, Attended, Rewarded) = (today, [], []);
    }
}
