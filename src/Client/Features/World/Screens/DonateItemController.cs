using RC;

namespace Larkfield;

/// <summary>The gift panel: the player picks up to five bag slots, sees the affinity that they would reach, and sends
/// them to the NPC.</summary>
public partial class DonateItemController : Component
{
    const int MostGifts = 5, LastRank = 10;
    const float ToastTime = 3;
    const string NoMoreGifts = "NPC에게 더 이상 선물을 할 수 없습니다.";

    public GridMapper? SelectedGridMapper;

    /// <summary>The objects that show how much the NPC likes the player: now, and after getting the picked
    /// gifts.</summary>
    public SceneObject? UserNpcCommunityLayer, UpdatedNpcCommunityLayer;

    /// <summary>The tabs with their grids. The `VLEventParam` of a grid lists the bag tabs that it shows.</summary>
    public TabGridLinker[] TabGridList = [];

    /// <summary>Shown when the picked gifts are enough for the highest affinity rank.</summary>
    public SceneObject? MaxSlider;
    public UserNpcInfoController? unic;

    // The items that the player can give to the NPC, by tab, and those that he has picked.
    Dictionary<string, List<rk.InvenSlot>> tabInvenListDic = [];
    OrderedDictionary<string, rk.InvenSlot> SelectedDic = [];

    VLSliderAnimation? sliderAnim;
    string now_tab = "";
    bool first, isDoing;

    // How many ranks the selected gifts would add to the affinity: as the bar shows it, and as last calculated.
    int SLIDER_LEVEL, tempSliderLevel;

    static void Toast(string text) => MainDataManager.Toast(L.T(text));

    protected override void OnCreated()
    {
        UpdatedNpcCommunityLayer.OrNull()?.SetActive(false);
        if (!unic.Alive() || !unic.UpdateSlider.Alive())
        {
            Log.Error(unic.Alive() ? "No slider" : "No unic");
            return;
        }
        sliderAnim = unic.UpdateSlider.GetComponent<VLSliderAnimation>();
        sliderAnim.OrNull()?.SetFF(L.T("[{0}단계]"));
        SetSliderDpBase();
    }

    protected override void OnEnabled()
    {
        StackPopup.OrNull()?.SetActive(false);
        if (first)
            BeginSelection();
        else
            drawSelectedGrid(doUpdate: false);
        first = true;
    }

    protected override void OnDisabled() => ShowPreview(false);

    void ShowPreview(bool isShown)
    {
        UserNpcCommunityLayer.OrNull()?.SetActive(!isShown);
        UpdatedNpcCommunityLayer.OrNull()?.SetActive(isShown);
    }

    void BeginSelection()
    {
        SelectedDic = [];
        tabInvenListDic = [];
        drawSelectedGrid(doUpdate: false);
        setTab(now_tab);
    }

    public void SetSliderDpBase()
    {
        if (SelectedNpc.Affinity is { } stored)
            sliderAnim.OrNull()?.SetDpBase(stored.RANK);
    }

    // --- Choosing gifts for the NPC

    public void setTab(string tabName)
    {
        now_tab = tabName;
        if (tabInvenListDic.ContainsKey(tabName)
            || Array.Find(TabGridList, tab => tab.TabName == tabName)?.GridMapper is not { } grid)
            return;
        var tabTypes = grid.GetComponent<VLEventParam>().OrNull()?.StringValue ?? "";
        var candidates = tabInvenListDic[tabName] = MainDataManager.itemMgr?.getPresentInvenSlotListByTabType(
            tabTypes, null) ?? [];
        grid.setData(candidates, false);
    }

    static rk.InvenSlot? SlotOf(SceneObject? go) => go.OrNull()?.Transform.Bound<rk.InvenSlot>();

    /// <summary>Called when the player taps an item that could be a gift for the NPC. Does nothing before the NPC's
    /// affinity is loaded or while gifts are being sent.</summary>
    public void Selected(SceneObject? go)
    {
        if (isDoing || SlotOf(go) is not { } slot || getUpdatedUserNpc() is not { } preview)
            return;
        if (slot.DONATE_SELECTED)
            _Selected(slot);
        else if (SelectedDic.Count >= MostGifts)
            Toast("아이템 선물은 최대 5개까지 가능합니다.");
        else if (string.IsNullOrEmpty(slot.ITEM?.STACK_TYPE) && slot.USER_ITEM is { ATTACHED_CRYSTAL_EXIST: true })
            Toast("크리스탈이 장착된 장비는 선물할 수 없습니다.");
        else if (preview.RANK == LastRank)
            Toast(NoMoreGifts);
        else if (slot.ITEM_CNT >= 2)
            ShowStackCountPopup(slot);
        else
            _Selected(slot);
    }

    /// <summary>Removes a gift from the selection. `go` is its slot in the list of selected gifts.</summary>
    public void Release(SceneObject? go)
    {
        if (isDoing || SlotOf(go) is not { } copy)
            return;
        if (SelectedDic.TryGetValue(copy.INVEN_KEY ?? "", out var slot))
            _Selected(slot);
        else
            drawSelectedGrid(doUpdate: true);
    }

    // Picks the slot, or unpicks it if it was picked.
    void _Selected(rk.InvenSlot slot)
    {
        slot.DONATE_SELECTED = !slot.DONATE_SELECTED;
        slot.DONATE_CNT = slot.DONATE_SELECTED ? Math.Max(1, slot.DONATE_CNT) : 0;
        if (slot.DONATE_SELECTED)
            SelectedDic[slot.INVEN_KEY ?? ""] = slot;
        else
            SelectedDic.Remove(slot.INVEN_KEY ?? "");
        slot.DoMapperUpdate();
        drawSelectedGrid(doUpdate: true);
    }

    // --- The preview of the NPC's affinity after the selected gifts

    // Returns the affinity after giving the picked gifts, or null while the affinity isn't loaded.
    rk.UserNpc? getUpdatedUserNpc()
    {
        var preview = SelectedNpc.Affinity?.copyUserNpc();
        preview?.AddExp(SelectedDic.Values.Sum(slot => slot.DONATE_VALUE), out tempSliderLevel);
        return preview;
    }

    void drawSelectedGrid(bool doUpdate)
    {
        SelectedGridMapper.OrNull()?.setData(SelectedDic.Values.Select(slot => slot.copyInvenSlot()), false);
        MaxSlider.OrNull()?.SetActive(false);
        var preview = doUpdate ? getUpdatedUserNpc() : null;
        if (preview == null)
        {
            resetSlider();
            return;
        }
        preview.SLIDER_LEVEL = tempSliderLevel - SLIDER_LEVEL;
        // Start the label at the rank of the previous preview. The animation then counts from there to the new rank.
        sliderAnim.OrNull()?.SetDpBase(preview.RANK - preview.SLIDER_LEVEL);
        SLIDER_LEVEL = tempSliderLevel;
        UpdatedNpcCommunityLayer.Bind(preview);
        if (SelectedDic.Count == 0)
        {
            AfterAnimation(resetSlider);
            return;
        }
        ShowPreview(true);
        AfterAnimation(() => MaxSlider.OrNull()?.SetActive(preview.IS_MAX_NPC));

        void AfterAnimation(Action then)
        {
            if (!sliderAnim.Alive())
            {
                then();
                return;
            }
            sliderAnim.Set(unic!.UpdateSlider!.value, preview.SLIDER_EXP);
            sliderAnim.onEndOfAnimation(then);
        }
    }

    void resetSlider()
    {
        ShowPreview(false);
        sliderAnim.OrNull()?.Enabled = false;
        SLIDER_LEVEL = 0;
        unic.OrNull()?.setUserNpc();
    }

    // --- Giving the selected items to the NPC

    public void Donate()
    {
        if (isDoing || SelectedNpc.Affinity is not { } stored || Session.vsession is not { } session)
            return;
        if (stored.RANK == LastRank || SelectedDic.Count == 0)
        {
            Toast(stored.RANK == LastRank ? NoMoreGifts : "선택된 아이템이 없습니다.");
            return;
        }
        isDoing = true;
        var rankBefore = stored.RANK;
        MainDataManager.StartLoading(true, false);
        npc.donate_item(session, stored.NPC_IDX, [.. SelectedDic.Values], (reply, error) =>
        {
            MainDataManager.StartLoading(false, false);
            if (MainDataManager.instance.OrNull()?.IsError(error) != false)
            {
                isDoing = false;
            }
            else if (reply is { ret: true, user_npc: { } affinity })
            {
                if (!Guard.Run(() => TakeReply(reply, affinity, rankBefore)))
                    isDoing = false;
            }
            else
            {
                Toast("NPC에게 선물하는 도중 오류가 발생했습니다.");
                isDoing = false;
            }
        });
    }

    // Handles the reply. Updates the player's data even if the screen has been closed.
    void TakeReply(npc.donate_item_res reply, rk.UserNpc affinity, int rankBefore)
    {
        MainDataManager.userInfoMgr?.updateUserNpc(affinity.NPC_IDX, affinity.EXP, affinity.RANK, null);
        SetSliderDpBase();
        MainDataManager.itemMgr?.loadItemListWithOpt(() =>
        {
            isDoing = false;
            if (this.Alive())
                BeginSelection();
        }, hero_changed: false, showLoading: true, failed: () => isDoing = false);
        Thank(affinity.NPC, reply, hasRisen: affinity.RANK > rankBefore);
        MainDataManager.unitMgr?.SetBattlePower2(reply.newBattlePower);
    }

    static void Thank(rk.Npc? receiver, npc.donate_item_res reply, bool hasRisen)
    {
        var presents = from present in reply.reward_map ?? []
                       let item = MainDataProvider.getItemProvider()?.getInfo(present.Key)
                       where item != null
                       select rk.Texts.Fill(", {0} {1}개", item.ITEM_NAME, present.Value);
        var text = rk.Texts.Fill("친밀도(+{0}){1}", reply.npc_pt, string.Concat(presents));
        var toast = PopupManager.ToastAlert(text, hasRisen ? "NPCLevelUpAlertToast" : "NPCExpUpAlertToast", ToastTime);
        if (receiver == null)
            return;
        receiver.SetComment(isRewardComment: reply.reward_map is { Count: > 0 });
        toast.Bind(receiver);
    }
}
