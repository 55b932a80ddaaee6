using Larkfield;

namespace rk;

// Display properties of a mail.
public partial class Message : IListedRecord
{
    const int EndlessDays = 366;

    object IListedRecord.ListKey => SEQ;

    Item? item;

    public bool IS_ITEM_TYPE => ATTACH_TYPE == "ITEM";
    public Item ATTACH_ITEM => item ??= MainDataProvider.getItemProvider()?.getInfo(ATTACH_VALUE) ?? ItemProvider.EMPTY;
    public string? ATTACH_TYPE_NAME
        => MainDataProvider.getUserResourceTypeProvider()?.getResourceTypeName(ATTACH_TYPE) ?? ATTACH_TYPE;

    bool IsResource => MainDataProvider.getUserResourceTypeProvider()?.isUserResource(ATTACH_TYPE) == true;

    // The item that is attached to the mail. Null if there is none, or if the item no longer exists in the game.
    Item? KnownItem => IS_ITEM_TYPE && !ItemProvider.IsNullOrEmpty(ATTACH_ITEM) ? ATTACH_ITEM : null;

    public string? ATTACH_TITLE => Describe($"{Texts.Number(ATTACH_VALUE)} {ATTACH_TYPE_NAME}", "{0} x{1:#,0}", ATTACH_TYPE_NAME);
    public string? MESSAGE_RECEIVE_MSG
        => Describe(Texts.Fill("{0} {1:#,0}개", ATTACH_TYPE_NAME, ATTACH_VALUE), "{0} x{1:#,0}개", ATTACH_TYPE_NAME);
    public string? DP_ATTACH_VALUE => Describe(Texts.Fill("{0:#,0}", ATTACH_VALUE), "x{1:#,0}", "");
    public string ATTACH_SPRITE => IsResource ? CostUtil.getCostSprite(ATTACH_TYPE) : KnownItem?.ITEM_SPRITE ?? "";

    string? Describe(string resource, string itemFormat, string? other)
        => IsResource ? resource
            : KnownItem is { } known ? Texts.Fill(itemFormat, known.ITEM_NAME, ATTACH_COUNT)
            : IS_ITEM_TYPE ? "" : other;

    /// <summary>The time until the mail expires, as text.</summary>
    public string? DP_CLOSE_DT_INFO => (CLOSE_AT - TimerUtil.getServerDateTime()) switch
    {
        { Days: >= EndlessDays } => L.T("무제한"),
        { TotalMinutes: < 1 } left => Texts.Fill("{0}초 후 삭제", left.Seconds),
        { Days: >= 1 } left => Texts.Fill("{0}일{1}시간{2}분 후 삭제", left.Days, left.Hours, left.Minutes),
        { TotalHours: >= 1 } left => Texts.Fill("{0}시간{1}분 후 삭제", left.Hours, left.Minutes),
        var left => Texts.Fill("{0}분 후 삭제", left.Minutes),
    };

    /// <summary>The name of the sender, an NPC or a player.</summary>
    public string DP_FROM_USER_SEQ
        => FROM_USER_SEQ <= 0 ? MainDataProvider.getNpcProvider()?.getInfo((int)-FROM_USER_SEQ)?.NPC_NAME ?? ""
            : !string.IsNullOrEmpty(FROM_USER_NAME) ? FROM_USER_NAME
            : FROM_USER_SEQ.ToString(System.Globalization.CultureInfo.InvariantCulture);

    /// <summary>The name of the only hero who may take the attachment.</summary>
    public string DP_BELONG_HERO_NAME
    {
        get
        {
            if (BELONG_HERO_IDX <= 0)
                return "";
            if (MainDataProvider.getHeroProvider()?.getInfo(BELONG_HERO_IDX)?.HERO_NAME_S is { } name)
                return Texts.Fill("[{0}]으로 획득 가능", name);
            Log.Error("hero is null");
            return "";
        }
    }
}
