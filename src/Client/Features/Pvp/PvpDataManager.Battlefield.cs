using RC;
using static Larkfield.RkErrors;

namespace Larkfield;

// PvP without matchmaking: entry into the guild realm battle, and equipment upgrades on the battlefield.
public partial class PvpDataManager
{
    const string Notice = "알림";
    static readonly string[] slots = ["WEAPON", "BODY", "HAND", "LEG"];

    public event EventManager.VoidDelegate? onPvpEquipUpdated, onGuildRvrEnterPossible;

    /// <summary>The player's equipment upgrades in the current battle; null before the first one.</summary>
    public rk.PvpUserEquip? PVP_USER_EQUIP { get; set; }

    /// <summary>Upgrades a piece of the player's equipment on the battlefield. `type` is the name of its
    /// slot.</summary>
    public void PvpFieldUpgradeEquip(string? type) => pvp.pvp_field_upgrade_equip(Server, Array.IndexOf(slots, type) + 1,
        OnReply<pvp.pvp_field_upgrade_equip_res>(reply =>
    {
        PVP_USER_EQUIP = reply.pvpEquip;
        onPvpEquipUpdated.Raise();
    }));

    /// <summary>Enters the stage of the guild realm battle. Takes the stage from the `rk.Pvp` record that `pvpdm` is
    /// bound to.</summary>
    public void EnterGuildRvr(DataMapper? pvpdm)
    {
        if (!pvpdm.Alive())
            Log.Error("no datamapper");
        else if (pvpdm.getData<rk.Pvp>() is not { } mode)
            Log.Error("no pvp info");
        else if (mode.STAGE is not { } stage)
            Log.Error("no stage info");
        else if (Server.userInfo is not { IN_GUILD: true })
            PopupManager.showAlertPopup2(L.T(Notice), L.T(ErrString[ERR_CODE_GUILD_NOT_IN_GUILD]));
        else if (!TimerUtil.CheckKey("GUILD_RVR_ENTER"))
        {
            TimerUtil.GetPeriodByKey("GUILD_RVR_ENTER", out var start, out var end);
            PopupManager.showAlertPopup2(L.T(Notice), L.T(string.Format(
                "길드 전장 입장 시간이 아닙니다.\n길드 전장 입장시간은 {0:HH:mm} ~ {1:HH:mm} 입니다.", start, end)));
        }
        else if (MainDataManager.guildMgr?.IS_APPLY_GUILD_RVR != true)
            PopupManager.showAlertPopup2(L.T(Notice), L.T(ErrString[ERR_CODE_GUILD_RVR_NOT_APPLY]));
        else if (MainDataManager.areaNpcMgr?.CheckAvailFieldForTeleport() == false)
            return;
        else if (Server.userInfo is { IN_PARTY: true })
            PopupManager.showConfirmPopup(L.T("파티 탈퇴"), L.T("입장 시 파티에서 탈퇴됩니다. 입장하시겠습니까?"),
                () => MainDataManager.getPartyDataManager()?.ResetParty(() => _EnterGuildRvr(stage)), null, "NormalConfirmPopup");
        else
            _EnterGuildRvr(stage);
    }

    public void _EnterGuildRvr(rk.Stage stage)
    {
        MainDataManager.userInfoMgr?.ClearEnterFieldStageIdx();
        MainDataManager.userInfoMgr?.EnterField(stage, null, false, 0);
    }
}
