namespace Larkfield;

// Displays the selection: the target, the materials, the action button and the matching view of the bag.
public partial class MakeComposeParent
{
    protected static rk.UserItem ItemOn(DataMapper? dm) => dm.OrNull()?.getData<rk.UserItem>() ?? EMPTY;

    /// <summary>Whether the picked items allow the forge action. The price is checked separately.</summary>
    protected virtual bool IsReady => target.IS_AVAIL;

    /// <summary>Whether this screen can forge the item. If not, the item is deselected.</summary>
    protected virtual bool Accepts(rk.UserItem ui) => true;

    /// <summary>Whether a guide may suggest this item, which the player could pick next. It shouldn't lead him to one that he
    /// can't forge for lack of materials, or would rather not.</summary>
    internal virtual bool Suggests(rk.UserItem ui) => true;

    /// <summary>Whether the player may lose items here, or what is good about them. A guide then suggests the plainest.</summary>
    internal virtual bool RisksItems => false;

    /// <summary>Whether another material would improve the chance of success.</summary>
    internal virtual bool GainsByMore => false;

    /// <summary>Returns the item as it will be after forging, or `EMPTY` if that isn't known in advance.</summary>
    protected virtual rk.UserItem Expected() => EMPTY;

    /// <summary>The method of `ItemDataManager` that lists the possible materials for the selected item, and the
    /// method's argument.</summary>
    protected virtual (string Method, string Parameter) MaterialQuery(ListController list) => ("", "");
    protected virtual string MaterialTitle => target.Row.ITEM_TYPE_LT;

    void Refresh()
    {
        if (isRefreshing || !IsCurrent)
            return;
        isRefreshing = true;
        try
        {
            if (target.ITEM_SEQ != 0 && !Accepts(target))
                reset();
            setDataWithSelectedItem();
            forecast.OrNull()?.Show(target, target.IS_AVAIL ? Expected() : EMPTY);
            check();
        }
        finally
        {
            isRefreshing = false;
        }
    }

    protected virtual void setDataWithSelectedItem()
    {
        setData();
        for (var i = 0; i < materialDms?.Length; i++)
        {
            setMaterial(materialDms[i], subMaterials.ElementAtOrDefault(i) ?? EMPTY);
            materialDms[i].OrNull()?.Object.SetActive(i < MAX_MATERIAL_CNT);
        }
        ArrangeMaterials();
        ActiveFocusObj();
    }

    protected virtual void ArrangeMaterials() { }

    protected virtual void setData()
    {
        var shown = ItemOn(originDm);
        if (target.ITEM_SEQ == 0 || (shown.ITEM_SEQ, shown.LAST_AT) != (target.ITEM_SEQ, target.LAST_AT))
        {
            originDm.OrNull()?.setData(target.clone());
            setGridWithMainItem();
        }
        emptyLayerData.OrNull()?.setConditon(target.ITEM_SEQ == 0 ? "EMPTY" : target.IS_AVAIL ? "AVAIL" : "UNAVAIL");
    }

    protected static void setMaterial(DataMapper? dm, rk.UserItem ui) => dm.OrNull()?.setData(ui);

    protected virtual void check() => Button.OrNull()?.setToggleStatus(IsReady);

    public void ActiveFocusObj()
    {
        if (!focusObject.Alive())
            return;
        var next = materialDms?.ElementAtOrDefault(subMaterials.Count).OrNull()?.Object;
        var isShown = next.Alive() && next.ActiveSelf;
        focusObject.SetActive(isShown);
        if (isShown)
            focusObject.Transform.LocalPosition = next!.Transform.LocalPosition;
    }

    // Shows the bag. If an item to be forged is selected, only items that can be its materials are listed.
    void setGridWithMainItem()
    {
        if (!normalInven.Alive() || !sortInven.Alive())
            return;
        var isFiltered = target.IS_AVAIL;
        var isListed = isFiltered && target.ITEM_SEQ == listedTargetSeq;
        listedTargetSeq = isFiltered ? target.ITEM_SEQ : 0;
        if (isFiltered)
        {
            if (sortTab.Alive())
                sortTab.text = MaterialTitle;
            foreach (var list in sortInven.GetComponentsBelow<ListController>(includeInactive: true))
            {
                (list.dataMethod, list.parameter) = MaterialQuery(list);
                if (isListed)
                    list.Refresh();
                else
                    list.doRedraw();
            }
        }
        normalInven.SetActive(!isFiltered);
        sortInven.SetActive(isFiltered);
        if (isFiltered && !isListed)
            OnTargetShown();
    }

    /// <summary>Called after the player has chosen an item to forge. The bag then shows only materials for this
    /// item.</summary>
    protected virtual void OnTargetShown() { }

    protected void ShowCost(string? costType, int cost) => costController.OrNull()?.SetCost(costType ?? "", cost);
}
