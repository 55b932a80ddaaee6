namespace Larkfield;

/// <summary>Raises a mythic item's fusion level. Uses up ancient and sealed items of its type, as many of each as the
/// recipe requires.</summary>
public class ItemFusionController : MakeComposeParent
{
    /// <summary>The slots for ancient items, for sealed items, and for materials from the bag, in this order.</summary>
    public DataMapper?[]? materialDms2, materialDms3, materialDms4;
    public UIGrid? materialGrid, materialGrid2;

    /// <summary>Does nothing; kept for layouts.</summary>
    public UIGrid? materialGrid3;

    /// <summary>The action button's text in its enabled and its disabled state.</summary>
    public Label? EnableText, DisableText;

    /// <summary>The numbers of ancient and of sealed items that the recipe requires.</summary>
    [State] public int MAX_MATERIAL_CNT2, MAX_MATERIAL_CNT3;

    protected override string Mode => "FUSION";
    protected override int MaterialPlaces => 1;
    protected override bool IsReady => target.IS_AVAIL && subMaterials.Count == MAX_MATERIAL_CNT;

    protected override (string, string) MaterialQuery(ListController list)
        => ("getFusionAvailInvenSlotByTabType", target.TAB_TYPE);

    protected override rk.UserItem Expected()
    {
        var result = target.clone();
        result.FUSION_LV++;
        return result;
    }

    List<rk.UserItem> Picked(string kind) => subMaterials.FindAll(material => material.Row.FusionKind == kind);

    protected override void setData()
    {
        base.setData();
        var materials = target.FUSION_RECIPE?.MATERIAL_LIST ?? [];
        MAX_MATERIAL_CNT2 = materials.Count(material => material.FusionKind == "ANCIENT");
        MAX_MATERIAL_CNT3 = materials.Count(material => material.FusionKind == "SEAL");
        MAX_MATERIAL_CNT = target.IS_AVAIL ? MAX_MATERIAL_CNT2 + MAX_MATERIAL_CNT3 : MaterialPlaces;
        var fromBag = materials.Find(material => material.TAB_TYPE == "MATERIAL");
        foreach (var dm in materialDms4 ?? [])
        {
            dm.OrNull()?.setData(fromBag ?? ItemProvider.EMPTY);
            dm.OrNull()?.Object.SetActive(fromBag != null);
        }
        if (target.FUSION_RECIPE is { } recipe)
            ShowCost(recipe.COST_TYPE, recipe.COST_VALUE);
    }

    protected override rk.Item? WantedIn(DataMapper slot)
    {
        var kind = Array.IndexOf(materialDms3 ?? [], slot) >= 0 ? "SEAL" : "ANCIENT";
        return target.FUSION_RECIPE?.MATERIAL_LIST.Find(material => material.FusionKind == kind);
    }

    protected override void ArrangeMaterials()
    {
        ShowRow(materialDms2, Picked("ANCIENT"), MAX_MATERIAL_CNT2, materialGrid);
        ShowRow(materialDms3, Picked("SEAL"), MAX_MATERIAL_CNT3, materialGrid2);
    }

    static void ShowRow(DataMapper?[]? slots, List<rk.UserItem> pieces, int places, UIGrid? grid)
    {
        for (var i = 0; i < slots?.Length; i++)
        {
            setMaterial(slots[i], pieces.ElementAtOrDefault(i) ?? EMPTY);
            slots[i].OrNull()?.Object.SetActive(i < places);
        }
        grid.OrNull()?.Reposition();
    }

    protected override void check()
    {
        base.check();
        var text = target.IS_AVAIL_FUSION
            ? rk.Texts.Fill("융합 {0} 단계", ItemProvider.GetRomanNumber(target.FUSION_LV + 1)) : L.T("융합")!;
        foreach (var label in (Label?[])[EnableText, DisableText])
            if (label.Alive())
                label.text = text;
    }

    /// <summary>Whether the player can add another material of this type to the fusion.</summary>
    public bool MaxCountCheck(string? itemType) => !target.IS_AVAIL
        || itemType?.Contains("ANCIENT", StringComparison.Ordinal) == true && Picked("ANCIENT").Count < MAX_MATERIAL_CNT2
        || itemType?.Contains("SEAL", StringComparison.Ordinal) == true && Picked("SEAL").Count < MAX_MATERIAL_CNT3;

    internal override bool Suggests(rk.UserItem ui) => target.IS_AVAIL ? MaxCountCheck(ui.Row.ITEM_SUB_TYPE) : ui.IS_AVAIL_FUSION;

    public void ItemFusion()
    {
        if (Require(IsReady, InvalidPicks) && target.FUSION_RECIPE is { } recipe
            && CostUtil.checkCostAndGo(recipe.COST_TYPE, recipe.COST_VALUE))
            Items?.ItemFusion(target.ITEM_SEQ, [.. rk.Item.FusionKinds.SelectMany(Picked).Select(piece => piece.ITEM_SEQ)],
                ContinueWith, DropMaterials);
    }
}
