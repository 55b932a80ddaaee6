using RC;

namespace Larkfield;

// Unique passives, called seals. Each belongs to a hero class, and a hero wears one at a time.
public partial class UnitDataManager
{
    // The seals of all heroes: as a list, by hero, and by hero and seal.
    List<rk.UnitUniqPassive> unit_uniq_list = [];
    Dictionary<int, List<rk.UnitUniqPassive>> hero_uniq_passive_list_dic = [];
    Dictionary<int, Dictionary<int, rk.UnitUniqPassive>> hero_uniq_passive_dic = [];

    int MainHeroIdx => getMainUnit().HERO_IDX;

    public void loadUnitUniqPassive(Action? cb)
    {
        (hero_uniq_passive_list_dic, hero_uniq_passive_dic) = ([], []);
        unit.get_all_uniq_passive(Server, OnReply<unit.get_all_uniq_passive_res>(reply =>
        {
            unit_uniq_list = [.. reply.list ?? []];
            IndexSeals();
            cb?.Invoke();
        }));
    }

    void IndexSeals()
    {
        (hero_uniq_passive_list_dic, hero_uniq_passive_dic) = ([], []);
        foreach (var seal in unit_uniq_list)
        {
            VLUtil.AddDicList(hero_uniq_passive_list_dic, seal.HERO_IDX, seal);
            VLUtil.AddDicDic(hero_uniq_passive_dic, seal.HERO_IDX, seal.UNIQ_PASSIVE_IDX, seal);
        }
    }

    // Stores a seal from the server, replacing the hero's earlier record of it.
    void TakeSeal(rk.UnitUniqPassive seal)
    {
        var at = unit_uniq_list.FindIndex(s => s.HERO_IDX == seal.HERO_IDX && s.UNIQ_PASSIVE_IDX == seal.UNIQ_PASSIVE_IDX);
        if (at >= 0)
            unit_uniq_list[at] = seal;
        else
            unit_uniq_list.Add(seal);
        IndexSeals();
    }

    // --- The seals of the main hero, who wears one of them at a time

    public List<rk.UnitUniqPassive>? getUnitUniqPassiveList() => hero_uniq_passive_list_dic.GetValueOrDefault(MainHeroIdx);
    public rk.UnitUniqPassive? getEquippedUniqPassive() => getUnitUniqPassiveList()?.Find(seal => seal.EQUIPED == "Y");
    public rk.UnitUniqPassive? getUnitUniqPassive(int uniq_psv_idx)
        => hero_uniq_passive_dic.GetValueOrDefault(MainHeroIdx)?.GetValueOrDefault(uniq_psv_idx);

    /// <summary>Crafts a seal or raises its level. `cb` receives whether it succeeded, after the inventory has been
    /// updated.</summary>
    public void makeUniqPassive(int uniq_psv_idx, Action<bool>? cb)
    {
        MainDataManager.StartLoading(true, false);
        unit.make_uniq_passive(Server, uniq_psv_idx, (reply, error) =>
        {
            MainDataManager.StartLoading(false, false);
            if (MainDataManager.instance.OrNull()?.IsError(error) != false || !reply.result || reply.unit_uniq_passive is not { } seal)
            {
                cb?.Invoke(false);
                return;
            }
            TakeSeal(seal);
            MainDataManager.itemMgr?.updateItemList(() => cb?.Invoke(true), true, true);
        });
    }

    /// <summary>Equips a seal in place of the current one. `cb` receives whether it succeeded.</summary>
    public void setUniqPassive(int uniq_psv_idx, Action<bool>? cb)
        => unit.set_unit_uniq_passive(Server, uniq_psv_idx, (reply, error) =>
        {
            var isDone = MainDataManager.instance.OrNull()?.IsError(error) == false
                && reply is { result: true, unit_uniq_passive: not null };
            if (isDone)
            {
                var worn = reply.unit_uniq_passive!;
                TakeSeal(worn);
                foreach (var seal in hero_uniq_passive_list_dic[worn.HERO_IDX])
                    seal.EQUIPED = seal.UNIQ_PASSIVE_IDX == worn.UNIQ_PASSIVE_IDX ? "Y" : "N";
            }
            cb?.Invoke(isDone);
        });
}
