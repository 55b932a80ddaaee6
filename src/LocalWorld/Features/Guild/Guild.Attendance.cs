namespace Larkfield.LocalWorld;

// The guild's attendance. A day begins at 05:00.
public sealed partial class Guild
{
    /// <summary>The day for which `Attended` lists the members who came.</summary>
    public long AttendanceDay { get; private set; }
    public HashSet<long> Attended { get; private set; } = [];
    public HashSet<long> AttendedBefore { get; private set; } = [];

    /// <summary>The members who have taken the reward for the day before.</summary>
    public HashSet<long> Rewarded { get; private set; } = [];

    /// <summary>Returns how many members have attended today, and how many did yesterday.</summary>
    public (int Today, int Yesterday) Attendance()
    {
        BeginDay();
        return (Attended.Count, AttendedBefore.Count);
    }

    /// <summary>Marks a member as present today, or refuses the call of one who is so already.</summary>
    public void Attend(long userSeq)
    {
        BeginDay();
        if (!Attended.Add(userSeq))
            throw new CallError(ERR_CODE_GUILD_ALREADY_ATTENDED);
    }

    // Starts a new list when a new day has begun since the last call. After more than one day, yesterday's list is
    // empty.
    void BeginDay()
    {
        var today = Morning.DayOf(Tx);
        if (AttendanceDay == today)
            return;
        AttendedBefore = AttendanceDay == today - 1 ? Attended : [];
        (AttendanceDay, Attended, Rewarded) = (today, [], []);
    }
}
