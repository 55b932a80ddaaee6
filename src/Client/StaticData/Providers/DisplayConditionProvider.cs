namespace Larkfield;

/// <summary>The conditions under which menus, maps and modes are unlocked. Without a condition they are always
/// open.</summary>
public class DisplayConditionProvider : DataProvider<rk.DisplayCondition>
{
    const string Toast = "ToastAlertPopup";

    // The conditions by SYSTEM_TYPE and SYSTEM_KEY, in the table's order. If several have the same type and key,
    // `getInfo` returns the last one, and `getInfoTrue` the last one that is met.
    readonly Dictionary<string, OrderedDictionary<int, List<rk.DisplayCondition>>> dic = [];

    // Features that were locked at startup, by the condition that unlocks them.
    readonly Dictionary<(string? Type, int Value, int Value2, string Status), List<rk.TypeInfo>> dicClosed = [];

    public override string RESOURCE_NAME => "DISPLAY_CONDITION";

    public override void InitSerial()
    {
        foreach (var row in list)
        {
            var keys = dic.TryGetValue(row.SYSTEM_TYPE ?? "", out var known) ? known : dic[row.SYSTEM_TYPE ?? ""] = [];
            if (!keys.TryGetValue(row.SYSTEM_KEY, out var rows))
                keys[row.SYSTEM_KEY] = rows = [];
            rows.Add(row);
            if (!string.IsNullOrEmpty(row.OPEN_TYPE) && !row.IS_OPEN
                && MainDataProvider.getTypeInfoProvider()?.getTypeInfo(row.OPEN_TYPE) is { } content)
                VLUtil.AddDicList(dicClosed,
                    (row.CHECK_TYPE, row.CHECK_VALUE, row.CHECK_VALUE_2, row.CHECK_STATUS ?? ""), content);
        }
    }

    List<rk.DisplayCondition>? Find(string? systemType, int systemKey)
        => dic.TryGetValue(systemType ?? "", out var keys) ? keys.GetValueOrDefault(systemKey) : null;

    public rk.DisplayCondition? getInfo(string? systemType, int systemKey)
        => string.IsNullOrEmpty(systemType) ? null : Find(systemType, systemKey)?[^1];

    /// <summary>Returns the last of a feature's unlock conditions that the player meets, or else the first
    /// one.</summary>
    public rk.DisplayCondition? getInfoTrue(string? systemType, int systemKey)
        => Find(systemType, systemKey) is { } rows ? rows.Skip(1).LastOrDefault(row => row.IS_OPEN, rows[0]) : null;

    public List<rk.DisplayCondition>? getInfoBySystemType(string systemType)
        => dic.TryGetValue(systemType, out var keys) ? [.. keys.Values.Select(rows => rows[^1])] : null;

    /// <summary>Returns the features that a quest unlocks, in the table's order.</summary>
    public List<rk.TypeInfo> GetOpenedBy(int quest_idx)
        => [.. dic.Values.SelectMany(keys => keys.Values).SelectMany(rows => rows)
            .Where(row => row.CHECK_TYPE == "QUEST" && row.CHECK_VALUE == quest_idx && !string.IsNullOrEmpty(row.OPEN_TYPE))
            .Select(row => MainDataProvider.getTypeInfoProvider()?.getTypeInfo(row.OPEN_TYPE)).OfType<rk.TypeInfo>().Distinct()];

    public bool getDisplayConditionResult(string? systemType, int systemKey)
        => _getDisplayConditionResult(getInfo(systemType, systemKey));

    public bool _getDisplayConditionResult(rk.DisplayCondition? dc) => dc?.CHECK_TYPE switch
    {
        "QUEST" => checkQuest(dc),
        "UNITLV" => checkUnitLV(dc),
        "GUILDTREELV" => checkGuildTreeLV(dc),
        _ => dc == null,
    };

    public bool checkUnitLV(rk.DisplayCondition dc) => MainDataManager.getUnitDataManager()?.MAIN_UNIT?.LEVEL >= dc.CHECK_VALUE;
    public bool checkGuildTreeLV(rk.DisplayCondition dc)
        => MainDataManager.getGuildDataManager()?.getGuildTreeInfo()?.TREE_LEVEL >= dc.CHECK_VALUE;

    public bool checkQuest(rk.DisplayCondition dc)
    {
        if (MainDataManager.getQuestDataManager()?.getUserQuestInfo(dc.CHECK_VALUE) is not { } progress)
            return false;
        var reached = progress.QUEST_ORDER >= dc.CHECK_VALUE_2;
        return (dc.CHECK_STATUS, progress.QUEST_STATUS) switch
        {
            ("ALL", _) => true,
            ("REWARD_DONE", "REWARD_DONE") when reached => true,
            ("REWARD_DONE", not "REWARD_DONE") when progress.QUEST_ORDER > dc.CHECK_VALUE_2 => true,
            ("DONE", "DONE" or "REWARD_DONE") when reached => true,
            var (wanted, status) => wanted == status && (dc.CHECK_VALUE_2 == 0 || dc.CHECK_VALUE_2 == progress.QUEST_ORDER),
        };
    }

    /// <summary>Returns the message for a locked feature, or "" if it has none.</summary>
    public string GetLockedString(rk.DisplayCondition dc)
    {
        var text = dc.LOCKED_STRING ?? "";
        switch (dc.CHECK_TYPE)
        {
            case "UNITLV" or "GUILDTREELV":
                return rk.Texts.Fill(text, dc.CHECK_VALUE);
            case not "QUEST":
                return L.T(text)!;
        }
        if (dc.QUEST is not { } quest)
            return "";
        var title = quest.DISPLAY_CONDITION_DP_QUEST_TITLE;
        if (dc.SYSTEM_TYPE != "MAP")
            return rk.Texts.Fill(text, title);
        return MainDataProvider.getStageProvider()?.getInfo(dc.SYSTEM_KEY) is { } stage
            ? rk.Texts.Fill(text, title, stage.STAGE_NAME, LangUtil.Get_ro(stage.STAGE_NAME)) : "";
    }

    /// <summary>Whether the hero can ride in the current tutorial stage.</summary>
    public bool RideTutorial() => MainDataManager.getAreaNpcDataManager()?.CURRENT_STAGE?.STAGE_TYPE is "TUTO" or "TUTO_BOSS"
        && getInfo("TUTO_RIDE", 0) is { IS_OPEN: true };

    /// <summary>Whether the player may enter the stage. If not, shows the reason, unless `noToast` is set.</summary>
    public bool CheckStage(int stage_idx, bool noToast) => !TellIfLocked(getInfo("MAP", stage_idx), noToast);

    /// <summary>Shows why a feature is locked. Returns false if it is open, or if there is no text to show.</summary>
    internal static bool TellIfLocked(rk.DisplayCondition? dc, bool noToast = false)
    {
        if (dc is not { IS_OPEN: false } || dc.LOCKED_STRING_DP is not { Length: > 0 } text)
            return false;
        if (!noToast)
            PopupManager.ToastAlert(text, Toast, 2, false, false);
        return true;
    }

    public bool CheckChallenge(string challenge_type) => challenge_type switch
    {
        "WEEK_DUNGEON" => getDisplayConditionResult("DAILY_DUNGEON", 0),
        "EXPDUNGEON" => getDisplayConditionResult("EXP_DUNGEON", 0),
        "GOLDDUNGEON" => getDisplayConditionResult("GOLD_DUNGEON", 0),
        "ITEMDUNGEON" => getDisplayConditionResult("EQUIPMENTS_DUNGEON", 0),
        _ => true,
    };

    /// <summary>Announces the features unlocked by a finished quest step ("QUEST", quest, step) or by a new level of
    /// the main hero ("UNITLV", level, 0).</summary>
    public void CheckNewContents(string checkType, int checkVal, int checkVal2)
    {
        var status = checkType == "QUEST"
            ? MainDataManager.getQuestDataManager()?.getUserQuestInfoByCondition(checkVal,
                checkVal2)?.CHECK_QUEST_STATUS ?? "" : "";
        if (!dicClosed.TryGetValue((checkType, checkVal, checkVal2, status), out var opened))
            return;
        var popup = PopupManager.ToastPopup("ContentsOpenPopup", 3, () =>
        {
            if (opened.Any(content => content.TYPE is "ACHIEVEMENT" or "MAIN_COLLECT" or "COLLECT2"))
                MainDataManager.getQuestDataManager()?.Fire("onAchievementDone");
        });
        if (!popup.Alive())
            return;
        var hero = MainDataManager.unitMgr?.MAIN_UNIT?.HERO_IDX;
        if (checkType == "UNITLV")   // What one hero's level has opened is no news for another.
            AnnouncementTurn.DropUnless(popup, () => MainDataManager.unitMgr?.MAIN_UNIT?.HERO_IDX == hero);
        if (popup.GetComponent<PopupGridMapperDelegate>() is { } shown && shown.gridMapper.Alive())
            shown.gridMapper.setData(opened, false);
        if (popup.GetComponent<OpenTutorialController>() is { } tutorial)
            tutorial.setTypeInfo(opened);
    }
}
