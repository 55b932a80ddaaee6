using System.Text.Json;

namespace Larkfield.LocalWorld;

/// <summary>Handles calls from the client's scripts, which send and receive JSON. Unknown calls return an empty
/// object.</summary>
static class ScriptCalls
{
    // The maximum length of a script's arguments, in characters. They arrive as a single text, so it may be longer than
    // other texts.
    const int LongestScriptText = 64_000;

    static readonly (string Title, string Text, int MinutesAgo)[] News =
    [
        ("다리가 다시 열렸습니다", "방앗간 옆 다리를 목수들이 밤새 고쳤습니다. 이제 수레도 [E2B04A]종달벌[-]까지 갈 수 있습니다.", 3),
        ("등불 기름이 모자랍니다", "광장 등불에 넣을 기름을 모으고 있습니다. 기름을 선물하면 [E2B04A]옥이 할머니[-]가 무척 반깁니다.", 95),
        ("옹이뿔이 종달벌에서 보였습니다", "매시 15분이면 옛 돌 사이에 나타납니다. 혼자 가지 말고, 바닥이 붉어지면 [D9614C]비켜서세요[-].", 60 * 26),
    ];

    [Handler]
    static RC.lua.call_server_res Answer(Call call, [Longest(LongestScriptText)] rk.LuaCall request)
        => new() { _0 = new() { CallUrl = request.CallUrl, Data = "{}" } };

    // Returns the news item after the one that the player saw last. After the last item, starts again with the first.
    [Handler(Script = "news.next__lua__")]
    static string TellNews(Call call, int seen)
    {
        var number = seen % News.Length;
        var (title, text, minutesAgo) = News[number];
        return JsonSerializer.Serialize(new { number = number + 1, title, text, age = minutesAgo * 60 }, Json.Wire);
    }
}
