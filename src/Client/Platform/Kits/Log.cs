using HalvernS.Internal;

namespace HalvernS;

/// <summary>Writes log lines about the use of the publisher's SDK, and sends the game's logs to the
/// publisher.</summary>
public static class Log
{
    static readonly Kit log = new("Log");

    public static void Debug(object? message)
    {
        if (Configuration.GetUseLog())
            EngineLog.Info($"{message}");
    }

    public static void Warning(object? message)
    {
        if (Configuration.GetUseLog())
            EngineLog.Warning($"{message}");
    }

    public static void Error(object? message) => EngineLog.Error($"{message}");

    public static void SendGameLog(int logId, int detailId, string? pcSeq, Dictionary<string, object?>? logDataDic)
        => log.Debug($"SendGameLog logId:{logId}, detailId:{detailId}, pcSeq:{pcSeq}, logDataDic:{Utils.ToJson(logDataDic)}")
            .Call("sendGameLog", logId, detailId, pcSeq, Utils.ToJson(logDataDic));
}
