namespace Larkfield;

// Updates the main hero's level and battle power after fights and changes of items.
public partial class UnitDataManager
{
    // Seconds for which a new level is announced.
    const int TS_DESTROY = 3;

    // Delay in seconds between the server's message and the announcement of the new level.
    const float LevelIsToldAfter = 0.5f;

    /// <summary>Handles the server's message about gained experience. Ignores other heroes, whose values arrive with
    /// the next hero list.</summary>
    public void updateUnitExp(rk.ExpInfo expInfo)
    {
        var m = getMainUnit();
        if (expInfo.HERO_IDX != m.HERO_IDX)
            return;
        var isLevelUp = TakeExp(m, expInfo);
        var isStoneUp = Grow(ref m.STONE_LV, ref m.STONE_EXP, expInfo.STONE_LV, expInfo.STONE_EXP);
        if (isStoneUp && GuideSlot.IsOpen("AW_STONE"))   // Until then, the player doesn't know what the stone is.
            TellStoneLevel(m);
        if (Grow(ref m.PVP_LV, ref m.PVP_EXP, expInfo.PVP_LV, expInfo.PVP_EXP))
        {
            dicEquipSetStat.Clear();
            Tell("PvpLevelupPopup", m);
        }
        MAIN_UNIT = m;
        if (isLevelUp)
            ReloadGrown(m);
        else if (isStoneUp)
            loadUnitAwStoneStatList(null);
        else
            onUnitUpdate.Raise();
    }

    // Updates one of the hero's levels and its experience, but never lowers them. Returns true if the level has risen.
    static bool Grow(ref int level, ref int exp, int newLevel, int newExp)
    {
        var isUp = newLevel > level;
        if (isUp || newLevel == level && newExp > exp)
            (level, exp) = (newLevel, newExp);
        return isUp;
    }

    static bool TakeExp(rk.UnitInfo m, rk.ExpInfo gain)
    {
        var before = m.EXP;
        if (!Grow(ref m.LEVEL, ref m.EXP, gain.LEVEL, gain.EXP))
        {
            if (m.EXP != before)
                m.LEVEL_INCREMENT = 0;
            return false;
        }
        (m.LEVEL_INCREMENT, m.UNIT_MAX_EXP) = (gain.LEVEL_INCREMENT, gain.MAX_EXP);
        NPCFactory.UpdateNpc();
        if (MainDataManager.instance.Alive())
        {
            AnnouncementTurn.ExpectUrgentNews(LevelIsToldAfter);
            VLUtil.Invoke2(MainDataManager.instance, () => TellLevel(m), LevelIsToldAfter, "");
        }
        return true;
    }

    // Announces a new level. If the hero has gained several while the message waited, only the last one is shown.
    static void TellLevel(rk.UnitInfo hero)
    {
        var level = hero.LEVEL;
        AnnouncementTurn.DropUnless(Tell("LevelUpPopup", hero),
            () => MainDataManager.unitMgr?.MAIN_UNIT is { } now && (now.HERO_IDX, now.LEVEL) == (hero.HERO_IDX, level));
    }

    // Announces the stone's new level, unless the next dungeon or match has already begun, because the announcement would
    // cover its introduction.
    static void TellStoneLevel(rk.UnitInfo hero)
    {
        var field = KBattleScript.s_instance.OrNull()?.data;
        AnnouncementTurn.DropUnless(Tell("AwStoneLevelupPopup", hero), () => KBattleScript.s_instance.OrNull()?.data is not { } now
            || now == field || MainDataManager.areaNpcMgr?.IsFightStage() != true);
    }

    static SceneObject? Tell(string popup, rk.UnitInfo hero)
    {
        var toast = PopupManager.ToastPopup(popup, TS_DESTROY);
        toast.OrNull()?.GetComponent<DataMapper>().OrNull()?.setData(hero);
        return toast;
    }

    void ReloadGrown(rk.UnitInfo m)
    {
        dicEquipSetStat.Clear();
        loadUnitInfo(m.UNIT_SEQ, () =>
        {
            if (MAIN_UNIT is not { } grown)
                return;
            grown.LEVEL_INCREMENT = m.LEVEL_INCREMENT;
            onUnitLVUpdate.Raise();
            MainDataProvider.getDisplayConditionProvider()?.CheckNewContents("UNITLV", grown.LEVEL, 0);
            if (grown.LEVEL % 10 == 0)
                VLLogUtil.SendLevelupLog(grown.LEVEL, grown.HERO_IDX);
            MainDataManager.questMgr?.UserAchiveRewardListReset();
        });
    }

    // --- Battle power from server replies

    public void SetBattlePower(int newBattlePower, int pureScore, bool updateStat, float delay)
    {
        if (newBattlePower == 0 || MAIN_UNIT is not { } m)
            return;
        var diff = newBattlePower - m.BATTLE_POWER;
        Log.Info($"{newBattlePower} {diff} {pureScore}");
        if (delay > 0 && MainDataManager.instance.Alive())
            VLUtil.Invoke2(MainDataManager.instance, () => PopupManager.ToastEquipAlert(diff, pureScore), delay, "");
        else
            PopupManager.ToastEquipAlert(diff, pureScore);
        Keep(m, newBattlePower);
        if (updateStat)
            UpdateEquipSetStat(newBattlePower);
    }

    public void SetBattlePower2(int newBattlePower)
    {
        if (newBattlePower == 0 || MAIN_UNIT is not { } m)
            return;
        PopupManager.ToastEquipAlert(newBattlePower - m.BATTLE_POWER);
        Keep(m, newBattlePower);
        dicEquipSetStat.Clear();
        UpdateEquipSetStat(newBattlePower);
    }

    void Keep(rk.UnitInfo m, int newBattlePower)
    {
        var isNew = m.BATTLE_POWER != newBattlePower;
        m.BATTLE_POWER = newBattlePower;
        if (isNew)
            onUnitUpdate.Raise();
    }

    public void checkBattleScore(int before_score) => PopupManager.ToastEquipAlert(getMainUnit().BATTLE_POWER - before_score);
}
