using RC;

namespace Larkfield;

/// How often the player has entered what can be entered a few times a day.
public partial class TryCountDataManager : DataManager
{
    readonly Dictionary<int, rk.UserTryCnt> Counts = [];

    public event EventManager.VoidDelegate? onTryCountUpdate;

    public override void InitUser() => loadAllTryCount(base.InitUser);

    public void loadAllTryCount(Action? cb)
        => tryCount.load_all_try_count(Server, OnReply<tryCount.load_all_try_count_res>(reply =>
    {
        Counts.Clear();
        foreach (var count in reply.list ?? [])
            Counts[count.TRY_CNT_IDX] = count;
        onTryCountUpdate.Raise();
        cb?.Invoke();
    }));

    public rk.UserTryCnt? GetInfo(int try_cnt_idx) => Counts.GetValueOrDefault(try_cnt_idx);
}
