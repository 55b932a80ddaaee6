using System.Numerics;

namespace Larkfield;

/// <summary>Shows the equipment of the player whose profile is open, using the item data in that player's
/// record.</summary>
public class HeroDetailEquipController : Component
{
    public ShortCutListPreset? shortCut;

    /// <summary>The component that shows the hero's model with its equipment. If null, only the item slots are
    /// shown.</summary>
    public HeroChangeController? model;

    rk.UnitInfo? unitInfo;

    protected override void OnCreated() => shortCut = shortCut.OrNull() ?? GetComponent<ShortCutListPreset>();

    protected override void OnEnabled()
    {
        if (MainDataManager.userInfoMgr?.SELECTED_USER is not { } player)
            return;
        Object.Bind(player);
        unitInfo = player.LEADER_UNIT_INFO;
        setEquipSlots();
    }

    public void setEquipSlots()
    {
        var items = (unitInfo?.ITEM_LIST ?? []).Where(item => item.Row.ITEM_IDX > 0).ToList();
        var held = (unitInfo?.ITEM_OPT_LIST ?? []).ToList();
        foreach (var option in held.Where(option => option.OPT_ITEM_SEQ > 0))
            option.OTHER_OPTION_ITEM = items.Find(item => item.ITEM_SEQ == option.OPT_ITEM_SEQ);
        foreach (var slot in shortCut.OrNull()?.GetItems() ?? [])
        {
            var worn = items.FindLast(item => item.Row.ITEM_TYPE == slot.atName);
            worn?.setOtherInfo(held.FindAll(option => option.ITEM_SEQ == worn.ITEM_SEQ && option.SLOT_IDX >= 0),
                held.FindAll(option => option.ITEM_SEQ == worn.ITEM_SEQ && option is { SLOT_IDX: < 0, OPT_ITEM_SEQ: > 0 }));
            slot.tr.OrNull()?.Object.Bind(worn ?? ItemDataManager.EMPTY);
        }
        if (model.Alive() && unitInfo is { } hero)
            model.SetUnitWithItems(hero, ItemDataManager.WithDefaults(hero.HERO_IDX,
                items.FindAll(item => HeroProvider.getDrawingParts().Contains(item.Row.ITEM_TYPE))), items.FindAll(item => item.IS_SKIN));
    }

    /// <summary>Shows another player's item in the popup that is also used for own items.</summary>
    public void showItemInfo(rk.UserItem? ui)
    {
        if (ui == null)
            Log.Error("NULL !!");
        else if (PopupManager.showInfoPopup(ui.Row.ITEM_CATEGORY2) is { } popup)
        {
            popup.Bind(ui);
            popup.GetComponent<ItemDetailInfoController>().OrNull()?.setData(ui, ui.OTHER_RAND_OPT);
        }
    }

    public void showOtherUserItemInfo(rk.UserItem? ui)
    {
        if (ui == null)
        {
            Log.Error("NULL !!");
            return;
        }
        var name = ui.Row.ITEM_CATEGORY2 switch
        {
            "EQUIP" => "OtherEquipUserItemInfoPopup",
            "COLLECTION" => "OtherCollectionUserItemInfoPopup",
            _ => null,
        };
        if (name == null)
            Log.Error("popup type is not matching");
        else if (PopupManager.showPopup(name, isFirst: true) is { } popup)
        {
            popup.Transform.LocalPosition = new Vector3(0, 0, -300);
            popup.Bind(ui);
        }
    }
}

/// <summary>The 3D models of a popup or page. They are placed in the world, far below the field, and are hidden and
/// destroyed together with the popup.</summary>
public class PopupStand : Component
{
    /// <summary>The parent of the popup's 3D models. It is moved out of the popup, because the popup's scale would make
    /// them tiny.</summary>
    public SceneObject? Stand;
    public Vector3 At = new(80, -400, 0);

    protected override void OnCreated()
    {
        if (!Stand.Alive())
            return;
        Stand.SetParent(null);
        (Stand.Transform.Position, Stand.Transform.LocalScale) = (At, Vector3.One);
    }

    protected override void OnEnabled() => Stand.OrNull()?.SetActive(true);
    protected override void OnDisabled() => Stand.OrNull()?.SetActive(false);

    protected override void OnDestroyed() => Stand.Destroy();
}
