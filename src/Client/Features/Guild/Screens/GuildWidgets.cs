using System.Globalization;

namespace Larkfield;

/// <summary>Lists the emblems that the guild can use, and highlights and previews the selected one.</summary>
public class GuildEmblemPopupController : Component
{
    /// <summary>Shows the preview of the selected emblem, a row of the table EMBLEM.</summary>
    public DataMapper? targetDm;

    /// <summary>The selected slot in the list of emblems, and the emblem that it holds.</summary>
    [State] public DataMapper? info_dm;
    [State] public rk.GuildEmblem? em;

    static GuildDataManager? Guilds => MainDataManager.getGuildDataManager();

    /// <summary>Reloads the emblems each time the popup opens. The list is short.</summary>
    protected override void OnEnabled() => Guilds?.loadEmblemList(null);

    public void setEmblem(DataMapper dm)
    {
        if (!targetDm.Alive() || !dm.Alive())
            return;
        Mark(false);
        (info_dm, em) = (dm, dm.getData<rk.GuildEmblem>());
        Mark(true);
        if (em?.EMBLEM is { } row)
            targetDm.setData(row);
    }

    void Mark(bool isSelected)
    {
        if (em == null)
            return;
        em.IS_SELECTED = isSelected;
        info_dm.OrNull()?.reloadData();
    }

    public void EditEmblem()
    {
        if (!targetDm.Alive())
            return;
        if (Guilds?.getUserGuildMember().IS_GUILD_MASTER != true)
            Tell("권한 오류", RkErrors.ErrString[RkErrors.ERR_CODE_GUILD_NOT_STAFF]);
        else if (targetDm.getData<rk.Emblem>() is not { } chosen)
            Tell("문장 오류", RkErrors.ErrString[RkErrors.ERR_CODE_GUILD_INVALID_EMBLEM]);
        else if (chosen.EMBLEM_IDX == Guilds.getUserGuild().EMBLEM_IDX)
            Tell("문장 오류", RkErrors.ErrString[RkErrors.ERR_CODE_GUILD_EMBLEM_ALREADY_EXIST]);
        else
        {
            var tell = PopupManager.AlertInPlace();
            Guilds.editEmblem(chosen.EMBLEM_IDX, () => tell(L.T("문장 변경 완료"), L.T("길드 문장이 성공적으로 변경되었습니다.")));
        }
    }

    static void Tell(string title, string text) => PopupManager.showAlertPopup(L.T(title), L.T(text), isForce: true);
}

public class GuildEmblemSlotController : Component
{
    [State] public DataMapper? dm;
    [State] public GuildEmblemPopupController? ctrl;
    [State] public rk.GuildEmblem? em;

    /// <summary>Selects this slot if it holds the guild's current emblem.</summary>
    protected override void OnStarted()
    {
        (dm, ctrl) = (Object.GetComponent<DataMapper>(), GetComponentAbove<GuildEmblemPopupController>());
        em = dm.OrNull()?.getData<rk.GuildEmblem>();
        if (em != null && em.EMBLEM_IDX == MainDataManager.getGuildDataManager()?.getUserGuild().EMBLEM_IDX)
            clicked();
    }

    public void clicked()
    {
        if (dm.Alive() && ctrl.Alive())
            ctrl.setEmblem(dm);
    }
}

/// <summary>One part of the guild's donation form, selected by `donate`: the input field for gold or for gems, or the
/// label with the combined value of both.</summary>
[UnusedHere]
public class GuildDonationController : Component
{
    public enum DONATIONTYPE { NONE, GOLD, GEM, TOTAL }

    public DONATIONTYPE donate;
    [State] public InputField? ui;
    [State] public Label? ul;

    static GuildDataManager? Guilds => MainDataManager.getGuildDataManager();

    protected override void OnEnabled()
    {
        (ui, ul) = (Object.GetComponent<InputField>(), Object.GetComponent<Label>());
        if (ui.Alive())
        {
            ui.value = "";
            if (Guilds is { } guilds)
                (guilds.GOLD_DONATION, guilds.GEM_DONATION) = (0, 0);
        }
        else if (ul.Alive())
            ul.text = "0개";
    }

    public void OnValueChanged()
    {
        if (Guilds is not { } guilds)
            return;
        switch (donate)
        {
            case DONATIONTYPE.GOLD when Amount() is { } gold: guilds.GOLD_DONATION = gold; break;
            case DONATIONTYPE.GEM when Amount() is { } gems: guilds.GEM_DONATION = gems; break;
            case DONATIONTYPE.TOTAL when ul.Alive() && ul.text != "":
                ul.text = $"{rk.Texts.Number(guilds.GOLD_DONATION / 1000 + guilds.GEM_DONATION / 10)}개";
                break;
        }
    }

    // Returns the entered amount: null if it isn't a number, `int.MaxValue` if it is too large.
    int? Amount() => ui.Alive() && System.Numerics.BigInteger.TryParse(ui.value, NumberStyles.Integer, CultureInfo.InvariantCulture,
        out var typed) ? int.CreateSaturating(typed) : null;
}

/// <summary>The button that leads to the guild's town.</summary>
public class GuildHouseController : Component
{
    public void EnterGuildHouse()
    {
        if (MainDataManager.userInfoMgr?.getUserInfo()?.CURRENT_STAGE?.STAGE_TYPE == "GUILD_TOWN")
            PopupManager.ToastAlert(L.T("현재 길드 마을에 있습니다."), "ToastAlertPopup", 2);
        else
            MainDataManager.userInfoMgr?.EnterGuild(true, null);
    }
}

/// <summary>Shows one object while a guild reward is outstanding, and another once it has been received.</summary>
[UnusedHere]
public class GuildRewardStatusController : Component
{
    public SceneObject? done_obj, ing_obj;

    protected override void OnEnabled() => UpdateStatus(false);

    public void UpdateStatus(bool IsDone)
    {
        done_obj.OrNull()?.SetActive(IsDone);
        ing_obj.OrNull()?.SetActive(!IsDone);
    }
}
