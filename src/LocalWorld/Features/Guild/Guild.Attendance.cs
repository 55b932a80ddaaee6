namespace Larkfield.LocalWorld;

// The daily check-in of the guild's members. A day begins at 05:00.
public sealed partial class Guild
{
    /// <summary>The day on which the members in `Attended` were present. Days are numbered as in
    /// `Morning.DayOf`.</summary>
    public long AttendanceDay { get; private set; }
    public HashSet<long> Attended { get; private set; } = [];
    public HashSet<long> AttendedBefore { get; private set; } = [];

    /// <summary>The members who have collected the reward for yesterday's attendance.</summary>
    public HashSet<long> Rewarded { get; private set; } = [];

    /// <summary>Returns how many members have attended today, and how many did yesterday.</summary>
    public (int Today, int Yesterday) Attendance()
    {
        BeginDay();
        return (Attended.Count, AttendedBefore.Count);
    }

    /// <summary>Marks a member as present today. Refuses the call if the member has already been marked.</summary>
    public void Attend(long userSeq)
    {
        BeginDay();
        if (!Attended.Add(userSeq))
            throw new CallError(ERR_CODE_GUILD_ALREADY_ATTENDED);
    }

    // Begins the attendance list of a new day, if this hasn't been done yet.
    void BeginDay()
    {
        var today = Morning.DayOf(Tx);
        if (AttendanceDay == today)
            return;
        AttendedBefore = AttendanceDay == today - 1 ? Attended : [];
        (AttendanceDay, Attended, Rewarded) = (today, [], []);
    }
}
