using RC;

namespace Larkfield;

// The friendship between NPCs and each of the player's heroes.
public partial class UserInfoDataManager
{
    // The friendships by hero, then by NPC. Those of other heroes are kept, because the player may switch back.
    readonly Dictionary<int, OrderedDictionary<int, rk.UserNpc>> user_npc_dic = [];

    OrderedDictionary<int, rk.UserNpc>? OfMainHero
        => user_npc_dic.GetValueOrDefault(MainDataManager.unitMgr!.getMainUnit().HERO_IDX);

    public void LoadAllUserNpc(Action? cb) => npc.get_user_npc_list(Server, OnReply<npc.get_user_npc_list_res>(reply =>
    {
        if (reply.list == null)
            return;
        foreach (var known in reply.list)
            Keep(known);
        cb?.Invoke();
        onUserNpcUpdate.Raise();
    }));

    void Keep(rk.UserNpc known)
    {
        if (!user_npc_dic.TryGetValue(known.HERO_IDX, out var people))
            user_npc_dic[known.HERO_IDX] = people = [];
        people[known.NPC_IDX] = known;
    }

    /// <summary>Loads the friendship with an NPC. If it is already loaded, `cb` runs at once.</summary>
    public void LoadUserNPC(int npc_idx, Action? cb)
    {
        if (getUserNPC(npc_idx) != null)
        {
            cb?.Invoke();
            return;
        }
        npc.get_user_npc(Server, npc_idx, (reply, error) =>
        {
            if (error != null)
            {
                Log.Error($"{error.ErrorCode} {error.ErrorMsg}");
                return;
            }
            if (reply.user_npc is { } known)
                Keep(known);
            cb?.Invoke();
        });
    }

    /// <summary>Stores the hero's new affinity with an NPC in the client's record after a gift.</summary>
    public void updateUserNpc(int npc_idx, int exp, int rank, Action? cb)
    {
        if (getUserNPC(npc_idx) is not { } known)
        {
            LoadUserNPC(npc_idx, cb);
            return;
        }
        known.EXP = exp;
        known.RANK = rank;
        onUserNpcUpdate.Raise();
        cb?.Invoke();
    }

    public rk.UserNpc? getUserNPC(int npc_idx) => OfMainHero?.GetValueOrDefault(npc_idx);

    public rk.UserNpc? GetSelectedUserNpc()
    {
        if (MainDataProvider.getNpcProvider()?.SELECTED_NPC is { } selected)
            return getUserNPC(selected.NPC_IDX);
        Log.Error("No Selected NPC");
        return null;
    }

    /// <summary>The NPCs that the main hero knows; null if none have been loaded.</summary>
    public List<rk.UserNpc>? getUserNpcList() => OfMainHero is { } people ? [.. people.Values] : null;

    /// <summary>Returns all NPCs whose affinity the player can raise with gifts.</summary>
    public List<rk.Npc> getAllCommunityNpcList()
        => MainDataProvider.getNpcProvider()?.getNpcListByIdx((MainDataProvider.getCommunityProvider()?.list ?? [])
            .Select(row => row.NPC_IDX).Distinct()) ?? [];
}
