using RC;

namespace Larkfield;

/// <summary>The player's heroes, kept in sync with the server. One of them, the main hero, is played. Each load
/// replaces the records, so don't keep a reference to the main hero.</summary>
public partial class UnitDataManager : DataManager
{
    // Events that screens may raise by name. All others are raised only by this class.
    static readonly HashSet<string> firedByName =
        ["onUnitUpdate", "onUnitLVUpdate", "onTalentPageChanged", "onUnitEquipSetChanged", "onTalentPointChanged",
            "onItemListReloadData", "onTutorialEnd"];

    public event EventManager.VoidDelegate? onUnitListUpdate, onUnitUpdate, onUnitLVUpdate, onSelectedUnitChanged,
        onLeaderChanged,
        onRebirthDebuffChanged, onUnitTalentUpdate, onUnitEquipSetChanged, onUnitAwStoneUpdate, onItemListReloadData;

    // Raised by name; layouts listen to them.
    public event EventManager.VoidDelegate? onUnitHudUpdate, onSelectedSkillChanged, onUnitDetailView, onSelectTalentChanged,
        onTalentPageChanged, onTalentPointChanged, onSkillLvChanged, onTutorialEnd;

    // The owned heroes in the server's order, followed by an empty record for each hero that the player doesn't own.
    List<rk.UnitInfo>? unitList;

    // The owned heroes by UNIT_SEQ.
    readonly Dictionary<long, rk.UnitInfo> dicUnit = [];

    long mainUnitSeq, ts_last_load;
    bool is_first = true, is_first_user = true;
    rk.UnitInfo? selectedHero;

    public override Type getDataType() => typeof(rk.UnitInfo);
    public override int getDataCount() => unitList?.Count ?? 0;

    public override void Init()
    {
        if (!is_first)
            MainDataManager.AddMainAction(onUnitListUpdate.Raise);
        is_first = false;
        base.Init();
    }

    /// <summary>Loads the player's heroes. They count as loaded once the skill levels have arrived; other data may
    /// arrive later.</summary>
    public override void InitUser()
    {
        if (!is_first_user)
        {
            base.InitUser();
            return;
        }
        is_first_user = false;
        loadUnitList(() => loadUnitEquipSetList(() => loadUnitTalent(() =>
        {
            loadSkillLevel(base.InitUser);
            loadUnitAwStoneStatList(null);
            loadUnitUniqPassive(null);
        })));
    }

    public override void Fire(string? name)
    {
        if (name != null && firedByName.Contains(name))
            base.Fire(name);
    }

    // --- The main hero

    /// <summary>The main hero. Null before the hero list is loaded, and for a new account.</summary>
    public rk.UnitInfo? MAIN_UNIT
    {
        get => dicUnit.GetValueOrDefault(mainUnitSeq);
        set
        {
            if (value == null)
                return;
            dicUnit.TryAdd(value.UNIT_SEQ, value);
            mainUnitSeq = value.UNIT_SEQ;
            mainUnitStat = null;
        }
    }

    /// <summary>Returns the main hero, or an empty record if there is none.</summary>
    public rk.UnitInfo getMainUnit()
    {
        if (MAIN_UNIT is { } main)
            return main;
        Log.Error("MAIN_UNIT is null");
        return new();
    }

    public bool IsMainUnit(rk.UnitInfo? u) => u != null && MAIN_UNIT?.HERO_IDX == u.HERO_IDX;

    // --- Finding heroes, and loading them from the server

    public List<rk.UnitInfo>? getUnitList() => unitList;
    public List<rk.UnitInfo> getRealUnitList() => [.. (unitList ?? []).Where(hero => hero.UNIT_SEQ > 0)];
    public rk.UnitInfo? getHeroByIdx(int idx) => getRealUnitList().OrderBy(hero => hero.HERO_IDX).ElementAtOrDefault(idx);
    public rk.UnitInfo? getUnitInfo(long unit_seq) => dicUnit.GetValueOrDefault(unit_seq);
    public rk.UnitInfo? getUnitInfoByHeroIdx(long hero_idx) => unitList?.Find(hero => hero.HERO_IDX == hero_idx);
    public rk.UnitInfo? getInfoByHero(int heroIdx) => getUnitInfoByHeroIdx(heroIdx);
    public int getUnitMaxLv() => unitList?.Select(hero => hero.LEVEL).DefaultIfEmpty().Max() ?? 0;

    public void loadUnitList(Action? cb, Action? failed = null) => unit.get_unit_list(Server, OnReply<unit.get_unit_list_res>(reply =>
    {
        dicUnit.Clear();
        List<rk.UnitInfo> list = [.. reply.list ?? []];
        foreach (var hero in list)
        {
            dicUnit[hero.UNIT_SEQ] = hero;
            if (hero.LEADER == "Y")
                MAIN_UNIT = hero;
        }
        var owned = list.Select(hero => hero.HERO_IDX).ToHashSet();
        list.AddRange((MainDataProvider.getHeroProvider()?.list ?? []).Where(row => !owned.Contains(row.HERO_IDX))
            .Select(row => new rk.UnitInfo { HERO_IDX = row.HERO_IDX }));
        unitList = list;
        if (MAIN_UNIT != null)
            ts_last_load = reply.now;
        onUnitListUpdate.Raise();
        cb?.Invoke();
    }, failed));

    /// <summary>Loads only the heroes that have changed since the last load.</summary>
    public void updateUnitList(Action? cb) => updateUnitList(cb, null);

    void updateUnitList(Action? cb, Action? failed)
        => unit.get_changed_unit_list(Server, ts_last_load, OnReply<unit.get_changed_unit_list_res>(reply =>
    {
        foreach (var hero in reply.list ?? [])
            if (MainDataProvider.getHeroProvider()?.getInfo(hero.HERO_IDX) != null)
                Take(hero);
        ts_last_load = reply.now;
        onUnitListUpdate.Raise();
        cb?.Invoke();
    }, failed));

    /// <summary>Corrects the game's clock by the server's time after the computer has slept. Retries until the server
    /// replies.</summary>
    public void CatchUpAfterSleep() => updateUnitList(() => TimerUtil.CatchUp(ts_last_load), () =>
    {
        const float Pause = 5;
        if (MainDataManager.instance.OrNull() is { } hub && MainDataManager.unitMgr == this)
            VLUtil.Invoke2(hub, CatchUpAfterSleep, Pause, "");
    });

    void Take(rk.UnitInfo hero)
    {
        unitList ??= [];
        var isGone = hero.DELETED == "Y";
        var at = unitList.FindIndex(u => u.UNIT_SEQ == hero.UNIT_SEQ);
        if (isGone)
        {
            if (at >= 0)
                unitList.RemoveAt(at);
            dicUnit.Remove(hero.UNIT_SEQ);
        }
        else
        {
            if (at >= 0)
                unitList[at] = hero;
            else
            {
                unitList.RemoveAll(u => u.UNIT_SEQ == 0 && u.HERO_IDX == hero.HERO_IDX);
                unitList.Add(hero);
            }
            dicUnit[hero.UNIT_SEQ] = hero;
        }
        if (hero.LEADER == "Y")
            // Don't use the setter of `MAIN_UNIT`: it would add the hero to `dicUnit` again, even a deleted one.
            (mainUnitSeq, mainUnitStat) = (hero.UNIT_SEQ, null);
    }

    public void loadUnitInfo(long unit_seq, Action? cb, Action? failed = null)
    {
        if (unit_seq == 0)
        {
            cb?.Invoke();
            return;
        }
        unit.get_unit_info(Server, unit_seq, OnReply<unit.get_unit_info_res>(reply =>
        {
            var at = unitList?.FindIndex(u => u.UNIT_SEQ == unit_seq) ?? -1;
            if (at < 0)
                Log.Error($"No unit seq {unit_seq}");
            else if (reply.unit_info is { } hero)
                unitList![at] = dicUnit[unit_seq] = hero;
            cb?.Invoke();
            onUnitUpdate.Raise();
        }, failed));
    }

    // --- The hero selected on the screen for changing heroes

    public rk.UnitInfo? SELECTED_HERO
    {
        get => selectedHero;
        set
        {
            Log.Info("어디써 쓰나 SELECTED_HERO");
            selectedHero = value;
            onSelectedUnitChanged.Raise();
        }
    }

    public string SELECTED_TEAM_TYPE { get; set; } = "";

    /// <summary>Updates `SELECTED_HERO` to the latest record of the same hero.</summary>
    public void updateSelectedHero()
    {
        if (selectedHero != null)
            SELECTED_HERO = getInfoByHero(selectedHero.HERO_IDX);
    }

    /// <summary>Buys a hero. When `cb` runs, the new hero, its equipment and its talents are loaded.</summary>
    public void buyHero(int hero_idx, Action? cb = null)
    {
        var uncover = Cover();
        unit.buy_unit(Server, hero_idx, OnReply<unit.buy_unit_res>(reply =>
        {
            if (!reply.result)
            {
                uncover();
                return;
            }
            updateUnitList(() => loadUnitEquipSetList(() => loadUnitTalent(uncover + cb, uncover), failed: uncover), uncover);
            // Load the last stage of each hero again, so that the new hero is included.
            loadAllHeroRecentStagesAndChangeAvailable(null);
        }, uncover));
    }
}
