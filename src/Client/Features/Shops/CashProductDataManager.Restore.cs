using HalvernS.IAP;

namespace Larkfield;

// Restores purchases that were paid but not delivered.
public partial class CashProductDataManager
{
    /// <summary>Why purchases are being restored. Determines which messages are shown.</summary>
    public enum GetRemainTransactionCallType : byte { MANUAL, PURCHASE, AUTO }

    public void ExecGetRemainTransactions(GetRemainTransactionCallType callType)
        => BeginBilling(() => getRemainTransactions(callType));

    void getRemainTransactions(GetRemainTransactionCallType callType)
    {
        Log.Info($"[IAP] getRemainTransactions : callType:{callType}");
        if (Billing == null)
        {
            EndBilling(isCovered: false);
            return;
        }
        IAP.getRemainTransactions((result, purchases) =>
        {
            if (IsOver)
                return;
            Log.Info($"[IAP] getRemainTransactions : response:{result.getResponse()}, message:{result.getMessage()} ");
            if (!result.isSuccess() || purchases == null)
            {
                EndBilling(isCovered: false);
                return;
            }
            var remaining = new RemainData(purchases).getRemainData();
            Log.Info($"[IAP] getRemainTransactions : getRemainData Count:{remaining.Count}");
            if (remaining.Count > 0)
                verifyBilling(VerifyType, isPurchase: false, callType != GetRemainTransactionCallType.AUTO, remaining, null);
            else
                EndBilling(isCovered: false, () => TellNothingRemains(callType));
        });
    }

    static void TellNothingRemains(GetRemainTransactionCallType callType)
    {
        if (callType == GetRemainTransactionCallType.MANUAL)
            PopupManager.showAlertPopup2(L.T("구매 복원"), L.T("구매 복원 대상 내역이 존재하지 않습니다."));
        else if (callType == GetRemainTransactionCallType.PURCHASE)
            PopupManager.showAlertPopup2(L.T("결제 오류"), L.T("결제 완료 후 아이템 지급 중 오류가 발생하였습니다."));
    }
}
