namespace Larkfield;

[UnusedHere]
public enum TOGGLE_TYPE { TYPE, GRADE, NONE }

/// <summary>A toggle in a filter for items. The `ToggleLayerUtil` on the same object shows and hides its check
/// mark.</summary>
public class AutoFunctionToggleSlot : Component
{
    public TOGGLE_TYPE TYPE_KEY = TOGGLE_TYPE.NONE;

    /// <summary>What this toggle selects: an item tab such as "WEAPON", an item grade, or an option of the
    /// filter.</summary>
    public string VALUE_KEY = "";

    ToggleLayerUtil? util => GetComponent<ToggleLayerUtil>();

    public bool activated => util.OrNull()?.targets is [var mark, ..] && mark.Alive() && mark.ActiveSelf;

    public void Set(bool isOn) => setToggleUtil(isOn ? ToggleLayerUtil.Action.Show : ToggleLayerUtil.Action.Hide);

    public void setToggleUtil(ToggleLayerUtil.Action new_action)
    {
        if (util is not { } toggle)
            return;
        var own = toggle.action;
        toggle.action = new_action;
        toggle.Send();
        toggle.action = own;
    }

    public void OnClick()
    {
        if (TYPE_KEY == TOGGLE_TYPE.GRADE)
            SelectItemGrade();
    }

    /// <summary>Switches off the other toggles in this row, because only one item grade can be selected.</summary>
    public void SelectItemGrade()
    {
        foreach (var other in Object.Parent.OrNull()?.GetComponentsBelow<AutoFunctionToggleSlot>() ?? [])
            if (other.VALUE_KEY != VALUE_KEY)
                other.Set(false);
    }

    public void SelectItemType() { }

    public string ChangeToTab(string t) => t switch
    {
        "WEAPON" or "ARMOR" or "ACCESSORY" => "EQUIP",
        "SKIN" or "PET" or "RIDE" => "COLLECTION",
        _ => "",
    };
}
