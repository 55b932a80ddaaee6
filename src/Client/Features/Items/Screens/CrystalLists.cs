using System.Collections;

namespace Larkfield;

/// <summary>Lists the crystals that fit a socket, or the crystals or runes that can be used up in alchemy.</summary>
public class CrystalListController : Component
{
    public UIGrid? CrystalGrid;
    public string ChildKey = "InvenCrystalSlot";

    rk.UserItemOpt? item_opt;
    List<rk.UserItem> list = [];
    Dictionary<long, bool> except_dic = [];
    string filter_type = "";

    static ItemDataManager Items => MainDataManager.itemMgr!;

    public void Close() => Object.SetActive(false);

    public void setTargetOption(rk.UserItemOpt? socket)
    {
        item_opt = socket ?? item_opt;
        drawCrystalList();
    }

    public void drawCrystalList()
    {
        if (item_opt != null)
            CrystalGrid.OrNull()?.GetComponent<RollingGridMapper>()
                .OrNull()?.setData(Items.getCrystalInvenListByOption(item_opt), false);
    }

    public void drawAllMaterialList(string al_type)
        => draw(al_type == "CRYSTAL" ? Items.getCrystalList() : Items.getRuneList(), []);

    /// <summary>Lists the player's crystals or runes of a grade, from which he selects materials. Leaves out items
    /// whose `ITEM_SEQ` is in `except`.</summary>
    public void drawAllMaterialListByGrade(string al_type, string grade, Dictionary<long, bool> except)
        => draw(al_type == "CRYSTAL" ? Items.getCrystalListByGrade(grade) : Items.getRuneListByGrade(grade), except);

    public void setType(string type)
    {
        filter_type = type;
        draw(list, except_dic);
    }

    void draw(List<rk.UserItem> items, Dictionary<long, bool> except)
    {
        (list, except_dic) = (items, except);
        if (filter_type == "" || !CrystalGrid.Alive())
            return;
        CrystalGrid.Object.DestroyChildren();
        CrystalGrid.AddSlots("CrystalItemAlchemySlot",
            list.Where(ui => ui.Row.ITEM_TYPE == filter_type && !except_dic.ContainsKey(ui.ITEM_SEQ)).Order());
        CrystalGrid.LayOut();
    }
}

/// <summary>Lists the gear with a free socket, so that the player can choose where to insert a crystal.</summary>
public class AvailItemListController : Component
{
    public Label? TabLabel;
    public ListController[] setFilterList = [];

    public void setFilter(string tabName)
    {
        TabLabel.OrNull()?.text = setLTTabName(tabName);
        foreach (var list in setFilterList)
            list.SetFilter(tabName);
    }

    public string setLTTabName(string? tabName) => rk.Texts.Fill(tabName switch
    {
        "WEAPON" => "무기",
        "ARMOR" => "방어구",
        "ACCESSORY" => "악세사리",
        _ => "",
    });
}

/// <summary>Fills a grid with the crystal sockets of an owned item, or with the stats of an item that the player
/// doesn't own, such as a quest reward.</summary>
public class ItemCrystalListController : Component
{
    public UIGrid? CrystalGrid;
    public string ChildKey = "";

    public void drawCrystal()
    {
        if (this.Bound<rk.UserItem>() is { } ui)
            Draw(MainDataManager.itemMgr!.getItemOptionList(ui.ITEM_SEQ));
    }

    public void drawCrystal(List<rk.UserItemOpt>? sockets) => Draw(sockets);
    public void drawCrystal(rk.ItemOption[]? options) => Draw(options);

    void Draw(IEnumerable? records)
    {
        if (!CrystalGrid.Alive())
            return;
        CrystalGrid.Object.DestroyChildren();
        CrystalGrid.AddSlots(ChildKey, records);
        CrystalGrid.LayOut();
    }
}

/// <summary>Deselects all items when this component's object is hidden.</summary>
[UnusedHere]
public class ItemCrystalController : Component
{
    public string CrystalAttachPopup = "";

    protected override void OnDisabled() => MainDataManager.itemMgr?.resetSelectedItemList(true);

    public void attachCrystalToItem() { }
    public void onSelectedItemListUpdate() { }
}
