namespace Larkfield;

/// <summary>A list whose slots open a second list on a separate page, where the player selects something.</summary>
[UnusedHere]
public class SelectListParentController : ListController
{
    public ShortCutListPreset? shortCutObj;

    /// <summary>The name of the list in `shortCutObj` that opens when the player taps a slot of this list.</summary>
    public string childListShortKey = "";
    readonly Dictionary<string, Transform?> dicShortCut = [];

    protected override void OnEnabled()
    {
        base.OnEnabled();
        initShortCut();
    }

    public void initShortCut()
    {
        dicShortCut.Clear();
        if (!shortCutObj.Alive())
            return;
        foreach (var item in shortCutObj.GetItems())
            dicShortCut[item.atName] = item.tr;
    }

    public override bool listItemClicked(object?[] param)
    {
        showChildList();
        return true;
    }

    public void showChildList()
    {
        if (dicShortCut.GetValueOrDefault(childListShortKey).OrNull()?.GetComponent<SelectListChildController>() is { } child)
        {
            child.onChoosen -= onSelectComplete;   // remove it first, so that the handler is registered only once
            child.onChoosen += onSelectComplete;
        }
        if (Object.GetComponent<SubMenuItem>() is { } menu)
            menu.goNext();
    }

    public void hideChildList()
    {
        if (Object.GetComponent<SubMenuItem>().Alive() && GetComponentAbove<SubMenuController>() is { } menu)
            menu.goBack();
    }

    /// <summary>Called when the player has chosen `o` in the list that opens after a tap on a slot of this one. Returns
    /// whether that list continues to handle the tap.</summary>
    public virtual bool onSelectComplete(object? o)
    {
        hideChildList();
        return false;
    }
}

/// <summary>The list that opens when the player taps a slot of a `SelectListParentController`, to select something.
/// Removes its `onChoosen` listeners when it is hidden.</summary>
[UnusedHere]
public class SelectListChildController : ListController
{
    public delegate bool Handler(object? chosen);

    public event Handler? onChoosen;

    protected override void OnDisabled() => onChoosen = null;

    public override bool listItemClicked(object?[] param)
    {
        if (onChoosen == null || param.Length == 0 || onChoosen(param[0]))
            return true;
        Log.Info("click event ended by parent");
        return false;
    }
}
