using RC;

namespace Larkfield;

// Buying one more dungeon entry for today, or the rewards of the entries left unused yesterday.
public partial class TryCountDataManager
{
    /// <summary>Yesterday's unused dungeon entries, whose rewards the player can still buy. Filled by
    /// `GetRetrieveList`, and cleared when counters change.</summary>
    public List<rk.UserTryCnt> retList = [];

    // The main hero for whom `retList` was made. Others may have reached other entries.
    long retUnit;

    bool retrieveDoing, retrieveAllDoing;

    // --- Buying more entries for today

    /// <summary>Buys one more entry to a challenge, dungeon or other mode without asking the player; the server deducts
    /// the price. `mode_idx` is the STAGE_IDX of a challenge. For other modes it is the number of their table row, such
    /// as PVP_IDX. The screen is covered until the counters have changed, because the next entry costs more.</summary>
    public void RefreshTryCount(int charge_try_cnt_idx, int mode_idx, string mode_type)
    {
        var uncover = Cover();
        tryCount.update_mode_try_count_and_pay_resource(Server, mode_idx, mode_type,
            OnReply<tryCount.update_mode_try_count_and_pay_resource_res>(_ =>
            {
                if (CounterOfMode(mode_type, mode_idx) is not { } counter)
                {
                    uncover();
                    Log.Error("no mode Info Error.");
                    return;
                }
                loadTryCounts([charge_try_cnt_idx, counter], false, uncover, uncover);
                MainDataManager.getUserInfoDataManager()?.loadUserResource(null, false, true);
                Toast("입장 횟수가 1회 충전되었습니다.");
            }, uncover));
    }

    static int? CounterOfMode(string type, int idx) => type switch
    {
        "DUNGEON" => MainDataProvider.getDungeonProvider()?.getInfo(idx)?.TRY_CNT_IDX,
        "RAID" => MainDataProvider.getRaidProvider()?.getInfo(idx)?.TRY_CNT_IDX,
        "CHALLENGE" => MainDataProvider.getChallengeProvider()?.getInfoByStageIdx(idx)?.TRY_CNT_IDX,
        _ => MainDataProvider.getPvpProvider()?.getInfo(idx)?.TRY_CNT_IDX,
    };

    static void Toast(string text) => PopupManager.ToastAlert(L.T(text), "ToastAlertPopup", 2);

    // --- Yesterday's unused entries

    /// <summary>Returns yesterday's unused challenge entries, whose rewards the player can buy.</summary>
    public List<rk.UserTryCnt> GetRetrieveList()
    {
        var unit = MainDataManager.unitMgr?.MAIN_UNIT?.UNIT_SEQ ?? 0;
        if (retList is [var first, ..] && first.APPLY_SEQ == getApplySeq(first.TRY_CNT_IDX) && unit == retUnit)
            return retList;
        retList.Clear();
        retUnit = unit;
        if (MainDataProvider.getDisplayConditionProvider()?.getDisplayConditionResult("MAIN_CHALLENGE", 0) != true)
            return retList;
        var byType = new OrderedDictionary<string, rk.Challenge>();
        List<rk.Challenge> special = [];
        foreach (var row in MainDataProvider.getChallengeProvider()?.getList().Where(MayRetrieve) ?? [])
        {
            var type = row.CHALLENGE_TYPE ?? "";
            if (type == "SPECIAL")
            {
                if (!special.Exists(other => other.DP_ORDER == row.DP_ORDER))
                    special.Add(row);
            }
            else if (!byType.TryGetValue(type, out var held)
                || (row.DP_ORDER, row.DIFFICULTY).CompareTo((held.DP_ORDER, held.DIFFICULTY)) > 0)
                byType[type] = row;
        }
        foreach (var row in byType.Values)
        {
            var (counter, name) = (row.TRY_CNT_IDX, row.CHALLENGE_TYPE == "WEEK_DUNGEON" ? row.NAME : row.DP_CHALLENGE_TYPE);
            if (row.CHALLENGE_TYPE == "INFINITE")
            {
                if (MainDataProvider.getTryCountProvider()?.getInfoSweep() is not { } sweep)
                {
                    Log.Error("No Sweep Info");
                    return [];
                }
                (counter, name) = (sweep.TRY_CNT_IDX, L.T("무한의 탑 소탕"));
            }
            Add(row, counter, name);
        }
        foreach (var row in special)
            Add(row, row.TRY_CNT_IDX, row.NAME);
        return retList;

        void Add(rk.Challenge row, int counter, string? name)
        {
            if (getRetriveInfo("CHALLENGE", row.CHALLENGE_TYPE, counter, name, row.CHALLENGE_SEQ) is { } entry)
                retList.Add(entry);
        }
    }

    /// <summary>The categories by which the player can filter the missed dungeon entries that he can buy
    /// back.</summary>
    public List<rk.Category> getRetrieveCategoryList()
        => MainDataProvider.getCategoryProvider()?.getCategoryIdxDicByType("RETRIEVE")?.GetValueOrDefault(0) ?? [];

    static bool MayRetrieve(rk.Challenge row)
    {
        var dungeons = MainDataManager.getDungeonDataManager();
        return (row.RETRIEVE_CASH_IDX > 0 || row.RETRIEVE_GOLD_IDX > 0)
            && MainDataProvider.getDisplayConditionProvider()?.CheckChallenge(row.CHALLENGE_TYPE ?? "") == true
            && row.CHALLENGE_TYPE switch
            {
                "WEEK_DUNGEON" => dungeons?.getYesterDayChallengeInfo(row.CHALLENGE_SEQ)?.IS_YESTERDAY_OPEN == true,
                "INFINITE" => dungeons?.GetInfiniteTower() is { } tower && row.DP_ORDER < tower.FLOOR,
                _ => row.ADMISSION,
            };
    }

    // The id of the counter's owner: the player or the main hero, depending on the counter.
    static long getApplySeq(int try_cnt_idx)
    {
        if (MainDataProvider.getTryCountProvider()?.getInfo(try_cnt_idx) is not { } row)
        {
            Log.Error("No Try Count Info");
            return 0;
        }
        var hero = MainDataManager.getUnitDataManager()?.MAIN_UNIT;
        return row.APPLY_TYPE switch { "USER" => hero?.USER_SEQ, "UNIT" => hero?.UNIT_SEQ, _ => 0 } ?? 0;
    }

    // Returns the counter of the dungeon entries that the player didn't use yesterday, or null if he used all of them.
    rk.UserTryCnt? getRetriveInfo(string targetType, string? targetKey, int try_cnt_idx, string? retrieveName, int retrieveIdx)
    {
        var owner = getApplySeq(try_cnt_idx);
        var counter = list.Find(count => count.TRY_CNT_IDX == try_cnt_idx && count.APPLY_SEQ == owner);
        if (counter is { DP_YESTERDAY_CNT: < 1 })
            return null;
        counter ??= new() { TRY_CNT_IDX = try_cnt_idx };
        (counter.DP_RETRIEVE_NAME, counter.RETRIEVE_IDX, counter.RETRIEVE_KEY, counter.RETRIEVE_TYPE)
            = (retrieveName, retrieveIdx, targetKey, targetType);
        return counter;
    }

    // --- Buying the rewards of yesterday's unused entries. `retrieveNum` is 1 to pay with gems, or 2 to pay with gold.

    public void Retrieve(string? retrieveType, int retrieveNum, int retrieveIdx, string? retrieveKey)
    {
        if (retrieveDoing)
            return;
        retrieveDoing = true;
        MainDataManager.StartLoading(true, false);
        tryCount.retrieve(Server, retrieveType, retrieveNum, retrieveIdx, (reply, error) =>
        {
            MainDataManager.StartLoading(false, false);
            retrieveDoing = false;
            if (MainDataManager.instance.OrNull()?.IsError(error) != false)
                return;
            retList.Clear();
            if (reply.userTryCnt is { } counter)
            {
                if (reply.newTryCount)
                    list.Add(counter);
                setResetListDic(counter, isSetList: !reply.newTryCount);
            }
            Toast("회수 보상이 지급되었습니다.");
            onTryCountUpdate.Raise();
        });
    }

    public void RetrieveAll(int retrieveNum)
    {
        if (retrieveAllDoing)
            return;
        retrieveAllDoing = true;
        MainDataManager.StartLoading(true, false);
        tryCount.retrieve_all(Server, retrieveNum, (_, error) =>
        {
            MainDataManager.StartLoading(false, false);
            retrieveAllDoing = false;
            if (MainDataManager.instance.OrNull()?.IsError(error) != false)
                return;
            retList.Clear();
            loadAllTryCount(null);
            Toast("회수 보상이 지급되었습니다.");
        });
    }
}
