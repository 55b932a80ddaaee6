using System.Reflection;

namespace Larkfield;

/// <summary>Messages about events that the server announces to all players. The values in the push message fill the
/// placeholders in order.</summary>
public static class RkMessages
{
    [Says("[#camp{0}]{1}[-]{2} [#camp{3}]{4}[-]{5} 처치했습니다.")] public const int MSG_CODE_GUILD_SIEGE_KILL_USER = 2001;
    [Says("{0}{1} 공격받고 있습니다.")] public const int MSG_CODE_GUILD_SIEGE_UNDER_ATTACK = 2002;
    [Says("{0}{1} 파괴되었습니다.")] public const int MSG_CODE_GUILD_SIEGE_DESTROYED = 2003;
    [Says("왕의 던전 퇴장 {0}시간 전입니다.")] public const int MSG_CODE_GUILD_CLASH_ROYAL_REMAIN_TIME = 2004;
    [Says("[C1F605FF]<{0}>[-]님께서 상점에서 [FF2B00FF][{1}][-]{2} 획득하였습니다.")]
    public const int MSG_CODE_ITEM_SUMMON_GET_LEGENDARY = 3001;
    [Says("[C1F605FF]<{0}>[-]님께서 상점에서 [F67F06FF][{1}][-]{2} 획득하였습니다.")] public const int MSG_CODE_ITEM_SUMMON_GET_MYTHIC = 3002;
    [Says("[C1F605FF]<{0}>[-]님께서 승급으로 [FF2B00FF][{1}][-]{2} 획득하였습니다.")]
    public const int MSG_CODE_ITEM_UPGRADE_GRADE_LEGENDARY = 3003;
    [Says("[C1F605FF]<{0}>[-]님께서 승급으로 [F67F06FF][{1}][-]{2} 획득하였습니다.")]
    public const int MSG_CODE_ITEM_UPGRADE_GRADE_MYTHIC = 3004;
    [Says("[C1F605FF]<{0}>[-]님께서 [FF2B00FF][{1}][-] [6ABD00FF][{2} 강화][-]를 성공하였습니다.")]
    public const int MSG_CODE_ITEM_UPGRADE_TIER_LEGENDARY = 3005;
    [Says("[C1F605FF]<{0}>[-]님께서 [F67F06FF][{1}][-] [6ABD00FF][{2} 강화][-]를 성공하였습니다.")]
    public const int MSG_CODE_ITEM_UPGRADE_TIER_MYTHIC = 3006;
    [Says("[C1F605FF]<{0}>[-]님께서 명품화로 [F67F06FF][{1}][-]{2} 획득하였습니다.")] public const int MSG_CODE_ITEM_MASTERPIECE = 3007;
    [Says("[39A171FF]<{0} / {1}>[-]  파티 구합니다.[DAE70EFF][{2}][-]")] public const int MSG_CODE_PARTY_ADS_INDIVIDUAL = 4001;
    [Says("[39A171FF]<{0}>[-]참여하실 파티원을 모집합니다.[DAE70EFF][{1}][-]")] public const int MSG_CODE_PARTY_ADS_PARTY = 4002;

    public static readonly Dictionary<int, string> MsgString = SaysAttribute.Table(typeof(RkMessages));
}

/// <summary>Assigns a Korean text to a message code.</summary>
[AttributeUsage(AttributeTargets.Field)]
sealed class SaysAttribute(string text) : Attribute
{
    string Text { get; } = text;

    public static Dictionary<int, string> Table(Type codes) => codes.GetFields()
        .Where(field => field.IsLiteral)
        .ToDictionary(field => (int)field.GetRawConstantValue()!, field => field.GetCustomAttribute<SaysAttribute>()!.Text);
}
