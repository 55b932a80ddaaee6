using System.Collections;
using System.Numerics;

namespace Larkfield;

/// <summary>Shows the items of a summon as cards, which are face down until touched. The close button appears when all
/// cards are open.</summary>
public class SummonResultController : Component
{
    const float CardScale = 0.8f;

    // Seconds between the landing of two cards when the cards of a summon are dealt.
    const float Stagger = 0.08f;

    public SUMMON_TYPE summon_type;

    /// <summary>Card templates: `SlotE` for gear, `SlotC` for skins, pets and mounts, `SlotM` for materials, runes and
    /// crystals.</summary>
    public string SlotE = "", SlotC = "", SlotM = "";

    /// <summary>The parent of the cards, and the parent of the objects that mark the cards' positions.</summary>
    public Transform? Grid, PositionGrid;
    public SceneObject? Summon, OpeningEffect, OpenAllBtn, CloseBtn, InfoBtn;
    public Label? Message;

    /// <summary>Seconds between two cards when the player opens all at once.</summary>
    public float delay = 0.01f;

    public MoviePlayer? mediaPlayer;
    public string defaultSummonEffect = "";
    public SummonEffect[] summonEffectList = [];

    /// <summary>Whether a popup with the details of a summoned item is open.</summary>
    [State] public bool isPopupOn;
    [State] public SceneObject? infoPopup;

    [State] public Tween[]? tweens;
    [State] public UIButtonHandler? cb_hdl, all_hdl;
    [State] public int opened, RwdCnt;

    // Rewards to deal as cards once the opening effect of the summon has ended.
    rk.UserItem[]? toDeal;

    PopupConfirmHandler? Dialog => GetComponentAbove<PopupConfirmHandler>();

    protected override void OnCreated()
    {
        tweens = [.. Object.GetComponentsBelow<Tween>(includeInactive: true)];
        cb_hdl = CloseBtn.OrNull()?.GetOrAddComponent<UIButtonHandler>();
        all_hdl = OpenAllBtn.OrNull()?.GetOrAddComponent<UIButtonHandler>();
    }

    protected override void OnEnabled()
    {
        if (toDeal is { } rewards)
            SetRewards(rewards);
    }

    // Enter turns a single card. Several cards have a button for it.
    protected override void OnUpdate()
    {
        if (summon_type == SUMMON_TYPE.ONE && Input.WentDown(Key.Enter) && FaceDown is [var card, ..]
            && Pointers.IsInReach(card.Object) && Input.Take(Key.Enter))
            Pointers.TapOn(card.Object);
    }

    // The cards that lie face down. Each is turned by a click.
    List<ToggleLayerUtil> FaceDown => Grid.Alive() ? [.. Grid.Object.GetComponentsBelow<ToggleLayerUtil>()] : [];

    static void Show(SceneObject? o, bool isShown)
    {
        if (o.Alive())
            o.SetActive(isShown);
    }

    void Reset()
    {
        VLUtil.DestroyAllChildren(Grid);
        opened = RwdCnt = 0;
        Show(OpeningEffect, false);
        if (Message.Alive())
        {
            Message.text = L.T("카드를 터치하세요.")!;
            Message.Object.SetActive(true);
        }
        if (cb_hdl.Alive())
            cb_hdl.handler = () => PopupManager.close();
        if (all_hdl.Alive())
            all_hdl.handler = OpenAll;
        Show(CloseBtn, false);
        Show(InfoBtn, false);
        Show(OpenAllBtn, false);
        foreach (var tween in tweens ?? [])
        {
            if (!tween.Alive())
                continue;
            tween.Enabled = true;
            tween.ResetToBeginning();
            tween.PlayForward();
        }
    }

    /// <summary>Deals the cards that show the rewards. If this object is hidden, deals them when it appears.</summary>
    public void SetRewards(rk.UserItem[] rewards)
    {
        toDeal = Object.ActiveInHierarchy ? null : rewards;
        if (toDeal != null)
            return;
        Reset();
        if (!Grid.Alive() || SlotE == "" || SlotC == "")
            return;
        ChooseFilm(rewards);
        if (summon_type == SUMMON_TYPE.ONE)
            LayOutOne(rewards.FirstOrDefault());
        else
            LayOutSpread(rewards);
        if (RwdCnt == 0)
            TellAllOpen();   // Without rewards there are no cards to open, so show the close button at once.
        else
            // The back key shows all rewards before it closes the popup.
            Dialog.OrNull()?.onBack = TurnAll;
    }

    void ChooseFilm(rk.UserItem[] rewards)
    {
        if (!mediaPlayer.Alive())
            return;
        var best = rewards.Select(reward => reward.ITEM?.GRADE ?? 0).DefaultIfEmpty().Max();
        var film = summonEffectList.FirstOrDefault(row => row.GRADE <= best)?.EFFECT_NAME ?? defaultSummonEffect;
        if (film != "")
            mediaPlayer.Path = film;
    }

    // Returns the template of a reward's card. For an item without a template, logs an error and returns null.
    string? TemplateOf(rk.UserItem reward)
    {
        var category = reward.ITEM?.ITEM_CATEGORY2;
        var template = category switch
        {
            "EQUIP" => SlotE,
            "COLLECTION" => SlotC,
            "RUNE" or "CRYSTAL" or "MATERIAL" => SlotM,
            _ => "",
        };
        if (template != "")
            return template;
        Log.Error("slot not matching" + category);
        return null;
    }

    void LayOutOne(rk.UserItem? reward)
    {
        if (reward is null or { ITEM_IDX: 0 } || TemplateOf(reward) is not { } template)
            return;
        AddCard(template, reward, Vector3.Zero);
        Show(OpeningEffect, true);
    }

    void LayOutSpread(rk.UserItem[] rewards)
    {
        foreach (var (i, reward) in rewards.Index())
        {
            if (reward is null or { ITEM_IDX: 0 } || TemplateOf(reward) is not { } template)
                continue;
            var place = PositionGrid.OrNull()?.Object.Children.ElementAtOrDefault(i).OrNull()?.Transform.LocalPosition ?? Vector3.Zero;
            if (AddCard(template, reward, place with { Z = 1 }) is { } card)
                card.Transform.LocalScale = new(CardScale);
        }
        Show(OpenAllBtn, RwdCnt > 0);
        Show(OpeningEffect, true);
    }

    SceneObject? AddCard(string template, rk.UserItem reward, Vector3 place)
    {
        if (PopupManager.getSlotWithParentLocalPos(template, Grid!, place) is not { } card)
            return null;
        foreach (var tween in card.GetComponentsBelow<Tween>())
            tween.delay += RwdCnt * Stagger;
        RwdCnt++;
        card.SetActive(true);
        card.GetComponent<DataMapper>().OrNull()?.setData(reward);
        return card;
    }

    /// <summary>Called once by each card when it is opened.</summary>
    public void OnRewardOpen()
    {
        if (++opened == RwdCnt)
            TellAllOpen();
    }

    void TellAllOpen()
    {
        Dialog.OrNull()?.onBack = null;
        Show(OpenAllBtn, false);
        if (Message.Alive())
            Message.Object.SetActive(false);
        Show(CloseBtn, true);
        Show(InfoBtn, true);
    }

    /// <summary>Opens all cards one after the other. If an item's details are open, only closes those.</summary>
    public void OpenAll()
    {
        if (summon_type == SUMMON_TYPE.ONE)
            return;
        if (isPopupOn)
            CloseInfo();
        else
            TurnAll();
    }

    void TurnAll()
    {
        Dialog.OrNull()?.onBack = () => { };   // The cards are already being turned.
        StartRoutine(TurnInOrder(FaceDown));
    }

    IEnumerator TurnInOrder(List<ToggleLayerUtil> cards)
    {
        yield return null;
        Show(OpenAllBtn, false);
        foreach (var card in cards)
        {
            if (!card.Alive())
                continue;
            card.Object.Send("OnClick");
            yield return new WaitSeconds(delay);
        }
    }

    void CloseInfo()
    {
        if (infoPopup is { ActiveSelf: true } && infoPopup.Alive())
            PopupManager.close(infoPopup);
    }

    public void ClosePopup()
    {
        if (isPopupOn)
            CloseInfo();
        else
            PopupManager.close();
    }
}

/// <summary>A card, face down at first. Once open, it shows its item, and a touch shows the item's details.</summary>
public class SummonRewardController : Component
{
    public SceneObject? Tween, Back;
    [State] public SummonResultController? resultCtrl, parent;
    [State] public long uiSeq;
    [State] public rk.UserItem? ui;

    protected override void OnCreated() => parent = GetComponentAbove<SummonResultController>();

    protected override void OnEnabled()
    {
        if (Back.Alive())
            Back.SetActive(true);
        if (Tween.Alive())
            Tween.SetActive(false);
    }

    public void OnRewardOpen()
    {
        if (!resultCtrl.Alive())
            resultCtrl = GetComponentAbove<SummonResultController>();
        resultCtrl.OrNull()?.OnRewardOpen();
    }

    public void OpenItemPopup()
    {
        if (parent is not { } spread || !spread.Alive())
            return;
        ui = this.Bound<rk.UserItem>();
        var popup = ui == null ? null : PopupManager.showInfoPopupOnLoadingPanel(ui.ITEM?.ITEM_CATEGORY2);
        (spread.isPopupOn, spread.infoPopup) = (popup.Alive(), popup);
        if (!popup.Alive())
            return;
        popup.Transform.LocalPosition = new(0, 0, -300);
        popup.GetComponent<DataMapper>().OrNull()?.setData(ui);
        if (popup.GetComponent<PopupConfig>() is { } config)
            config.onClose = () => (spread.isPopupOn, spread.infoPopup) = (false, null);
    }
}
