namespace Larkfield.LocalWorld;

/// <summary>Logs invalid requests from clients. To prevent a client from flooding the log, writes the same line at most
/// once a minute, and at most `MostInMinute` lines per minute in total.</summary>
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
