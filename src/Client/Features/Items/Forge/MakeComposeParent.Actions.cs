namespace Larkfield;

// Methods that the forge screens share: checks before a command, and what to do after it.
public partial class MakeComposeParent
{
    protected const string InvalidItem = "사용하려는 아이템이 유효하지 않습니다.",
        WrongState = "사용하려는 아이템의 상태가 올바르지 않습니다.",
        InvalidPicks = "주 혹은 재료 아이템 중 유효하지 않은 아이템이 있습니다.";

    /// <summary>Returns whether the condition holds, and shows an alert if it doesn't.</summary>
    protected static bool Require(bool isSo, string? message, string title = "조건 불충족")
    {
        if (!isSo)
            PopupManager.showAlertPopup(L.T(title), L.T(message));
        return isSo;
    }

    protected static bool RequireTarget() => Require(target.ITEM_SEQ != 0, InvalidItem) && Require(target.IS_AVAIL, WrongState);

    protected static bool RequireKnown(rk.Item? material)
        => Require(!ItemProvider.IsNullOrEmpty(material), "아이템 정보가 없는 재료가 있습니다.", "재료 정보 조회");

    /// <summary>Asks the player for confirmation if the action may fail. At a rate of 100 % or more, calls `start` at
    /// once.</summary>
    protected void AskAboutRisk(float rate, string question, string advice, string okLabel, Action start)
    {
        if (rate >= 100)
        {
            start();
            return;
        }
        PopupManager.showConfirmPopup3(L.T("경고"), question, L.T(advice), okLabel, ok_cb: () =>
        {
            if (this.Alive())
                start();
        }, popupName: "NormalConfirmPopup2");
    }

    /// <summary>Returns a copy of the picked materials for a request, because the player may change the selection
    /// before the request is sent.</summary>
    protected static Dictionary<string, Dictionary<long, int>> PickedCounts()
        => countDic.Where(kind => kind.Value.Count > 0).ToDictionary(kind => kind.Key, kind => kind.Value.ToDictionary());

    /// <summary>Selects the item that a forge command has produced, so that the player can forge it again.</summary>
    protected void ContinueWith(rk.UserItem result)
    {
        if (!this.Alive())
            return;
        ClearPicks();
        setMainTarget(result);
        Reread();
    }

    /// <summary>Clears the selected materials after a command. Also needed after an error, because they may no longer
    /// exist.</summary>
    protected void DropMaterials()
    {
        if (this.Alive())
            removeItems(subMaterials);
    }
}
