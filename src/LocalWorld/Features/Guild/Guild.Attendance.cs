namespace Larkfield.LocalWorld;

// Who has attended. A day begins at 05:00.
public sealed partial class Guild
{
    /// The day that `Attended` is about.
    public long AttendanceDay { get; private set; }
    public HashSet<long> Attended { get; private set; } = [];
    public HashSet<long> AttendedBefore { get; private set; } = [];

    /// Those who have taken the reward for the day before.
    public HashSet<long> Rewarded { get; private set; } = [];

    /// How many have attended today, and how many did yesterday.
    public (int Today, int Yesterday) Attendance()
    {
        BeginDay();
        return (Attended.Count, AttendedBefore.Count);
    }

    /// Refuses the call of one who has already.
    public void Attend(long userSeq)
    {
        BeginDay();
        if (!Attended.Add(userSeq))
            throw new CallError(ERR_CODE_GUILD_ALREADY_ATTENDED);
    }

    /// After days on which nobody looked, yesterday's list is empty.
    void BeginDay()
    {
        var today = Morning.DayOf(Tx);
        if (AttendanceDay == today)
            return;
        AttendedBefore = AttendanceDay == today - 1 ? Attended : [];
        (AttendanceDay, Attended, Rewarded) = (today, [], []);
    }
}
