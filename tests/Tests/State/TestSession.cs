namespace Larkfield.Tests.State;

/// <summary>A simulated server that replies only when the test says so.</summary>
sealed class TestSession : Session
{
    readonly List<(string Method, Action<string, APIError?> Reply)> open = [];

    /// <summary>The method and arguments of each call, such as "user.enter_field 5 0".</summary>
    public List<string> Calls { get; } = [];

    public override void CallAsList<T>(string methodName, PacketType packetType, Action<T, APIError?> onResponse,
        params object?[] args)
    {
        lock (open)
        {
            Calls.Add(string.Join(' ', args.Select(a => a ?? "null").Prepend(methodName)));
            open.Add((methodName, (json, error) => onResponse(VLJson.ToObject<T>(json)!, error)));
        }
    }

    public bool HasOpen(string method)
    {
        lock (open)
            return open.Exists(call => call.Method == method);
    }

    /// <summary>The methods of all calls that haven't been answered yet.</summary>
    public string[] Open
    {
        get
        {
            lock (open)
                return [.. open.Select(call => call.Method)];
        }
    }

    /// <summary>Answers the oldest open call of this method. `values` contains the reply's fields, such as
    /// `"_0":true,"_1":5`.</summary>
    public void Answer(string method, string values = "", int error = 0, string? text = null)
    {
        Action<string, APIError?> reply;
        lock (open)
        {
            var index = open.FindIndex(call => call.Method == method);
            Assert.True(index >= 0, $"{method} wasn't called; there was {string.Join(", ", Calls)}");
            reply = open[index].Reply;
            open.RemoveAt(index);
        }
        reply($"{{{values}}}", error == 0 ? null : new() { ErrorType = 1, ErrorCode = error, ErrorMsg = text });
    }
}
