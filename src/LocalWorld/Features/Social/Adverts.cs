using RC;

namespace Larkfield.LocalWorld;

/// <summary>Advertisements in the chat: parties look for members, and players look for a party. A click on one asks to
/// join the party or invites the player.</summary>
static class Adverts
{
    /// <summary>The kinds of advertisements, sent in the push message's StringValue2: a player looks for a party, or a
    /// party looks for members.</summary>
    public const string Person = "IV", Party = "PT";

    [Handler]
    static user.send_advertisement_res Advertise(Call call, int stageIdx, string type)
    {
        var player = call.Player;
        if (call.World.Places.Find(stageIdx) == null || player.MainHero is not { } hero)
            throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);
        player.Get<AdvertPause>().Begin(type);
        var name = player.Name;
        var push = type switch
        {
            "INDIVIDUAL" => new Push("ADS")
            {
                IntValue = RkMessages.MSG_CODE_PARTY_ADS_INDIVIDUAL, StringValue2 = Person,
                StringValue = $"[url={player.UserSeq}_INVITE]{name}[/url]:{name}:Lv.{hero.Level}:STAGE_TYPE_NAME",
            },
            "PARTY" when player.Party() is not { } own => throw new CallError(ERR_CODE_PARTY_NO_PARTY),
            "PARTY" when player.Party()!.Leader != player.UserSeq => throw new CallError(ERR_CODE_PARTY_NO_MANAGER),
            "PARTY" => new("ADS")
            {
                IntValue = RkMessages.MSG_CODE_PARTY_ADS_PARTY, StringValue2 = Party,
                StringValue = $"[url={player.Party()!.Id}_{stageIdx}]{name}[/url]:{name}:STAGE_TYPE_NAME",
            },
            _ => throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS),
        };
        if (type == "PARTY")
            player.Party()!.AdvertisedAt = call.Now;
        player.Tx.PushToAll(push with { IntValue2 = stageIdx });
        return new() { _0 = true };
    }
}

/// <summary>Remembers when a player last advertised in the chat, in Unix seconds. Stores one time for seeking a party,
/// and one for seeking members.</summary>
[Saved("advert_pauses", UntilRestart = true)]
sealed class AdvertPause : PlayerState
{
    public Dictionary<string, long> LastAt { get; } = [];

    /// <summary>Called when the player advertises in the chat. Rejects the call if his last advertisement of this type
    /// was too recent.</summary>
    public void Begin(string type)
    {
        var pause = Tx.Tables.Number(type == "PARTY" ? "CHAT_PERMISSION_DENIED_ADS_PT_SEC" : "CHAT_PERMISSION_DENIED_ADS_IV_SEC");
        if (LastAt.TryGetValue(type, out var last) && last + pause - 1 > Tx.Now)
            throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS, "조금 전에 채팅에 올렸습니다. 잠시 뒤에 다시 올려 주세요.");
        LastAt[type] = Tx.Now;
    }
}
