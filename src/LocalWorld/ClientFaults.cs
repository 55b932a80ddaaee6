namespace Larkfield.LocalWorld;

/// <summary>Logs what clients do wrong. A client could flood the log on purpose, so each line is written at most once a
/// minute, and no more than `MostInMinute` lines in all.</summary>
static class ClientFaults
{
    const int MostInMinute = 100;

    static readonly HashSet<string> logged = [];
    static long minute;

    public static void Log(string line)
    {
        lock (logged)
        {
            if (minute != Environment.TickCount64 / 60_000)
            {
                minute = Environment.TickCount64 / 60_000;
                logged.Clear();
            }
            if (logged.Count >= MostInMinute || !logged.Add(line))
                return;
        }
        Engine.Log.Info(line);
    }
}
