namespace Larkfield;

/// <summary>An older popup that sells or disassembles items by grade. Its buttons have the grades' codes as
/// names.</summary>
[UnusedHere]
public class AutoFunctionPopupController : Component
{
    public SceneObject? EquipLayer, CollectionLayer;

    readonly List<string> selected_item_type_list = [];
    string sel_item_type = "";

    protected override void OnEnabled()
    {
        selected_item_type_list.Clear();
        if (Object.GetComponentsBelow<ToggleLayerUtil>() is [{ action: ToggleLayerUtil.Action.Hide } marks, ..])
            marks.Send();
    }

    public void selected_item_type(SceneObject obj)
    {
        if (!selected_item_type_list.Remove(obj.Name))
            selected_item_type_list.Add(obj.Name);
    }

    public void selectedItemType(string type)
    {
        Log.Warning($"seleceteditemType :{type} ");
        sel_item_type = type;
        var isCollection = type is "SKIN" or "PET" or "RIDE";
        CollectionLayer.OrNull()?.SetActive(isCollection);
        EquipLayer.OrNull()?.SetActive(!isCollection);
    }

    public void sellButton() => Ask("판매", MainDataManager.itemMgr!.AutoSellItem);
    public void disassembleButton() => Ask("분해", MainDataManager.itemMgr!.AutoDisassembleItem);

    void Ask(string deed, Action<List<string>, string> run)
    {
        if (selected_item_type_list.Count == 0)
            ItemDialogs.Alert($"{deed} 아이템 등급 선택", "선택된 아이템 등급이 없습니다");
        else
            PopupManager.showConfirmPopup(L.T($"아이템 일괄 {deed}"), L.T($"정말 {deed}하시겠습니까? {deed} 시, 복구 불가합니다"), () =>
            {
                PopupManager.close(Object);
                run(selected_item_type_list, sel_item_type);
            });
    }
}
