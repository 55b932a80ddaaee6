using vw;

namespace Larkfield;

/// <summary>Manages the items that the party rolls dice for. Each has a slot on the screen until its result
/// arrives.</summary>
public class DiceRewardManager : Component
{
    const string SlotTemplate = "LootPartyRewardSlot", StagePopup = "AncientDungeonDicePopup";

    // In the field, the slots are where the layout puts them: left of the window with the stage's result. On other screens,
    // they are this many UI units further right, beside the tabs.
    const float AsideOnScreens = 200;
    float? leftInField;

    /// <summary>The object of the current `DiceRewardManager`. The slots of the items are below it.</summary>
    public static SceneObject? mineObject;
    static SceneObject? _show_layer;

    static Dictionary<string, SceneObject> dice_dic = [];

    // Results of dice rolls for items that the screen doesn't show yet.
    static readonly Dictionary<string, SessionMessage> decided = [];

    // Items for which the player can roll, offered at the sign-in, before there is a screen to show them, and when that was.
    static readonly List<(SessionMessage Offer, double At)> early = [];

    static event Action? onDiceDone;

    public static SceneObject? ShowLayer
    {
        get
        {
            if (!_show_layer.Alive())
                _show_layer = mineObject.OrNull()?.Find("90_Show");
            return _show_layer;
        }
    }

    /// <summary>Whether there is an item for which the player can still roll the dice.</summary>
    internal static bool HasOffers
        => dice_dic.Values.Any(slot => slot.Alive() && slot.GetComponent<DataMapper>().OrNull()?.getData<rk.DiceRewardToast>()
            is { STATUS: "READY" });

    protected override void OnStarted()
    {
        mineObject = Object;
        ShowLayer.OrNull()?.SetActive(true);
        dice_dic = [];
        var offers = early.ToList();
        early.Clear();
        offers.ForEach(waiting => ShowOffer(waiting.Offer, waiting.At));
    }

    protected override void OnUpdate()
    {
        if (ShowLayer.OrNull()?.GetComponent<Anchor>() is not { left: { } left } anchor)
            return;
        leftInField ??= left;
        var wanted = leftInField + (MainSceneItem.IsHome() ? 0 : AsideOnScreens);
        if (left == wanted)
            return;
        anchor.left = wanted;
        anchor.Update();
    }

    [ResetAt(Moment.Title)]
    static void Forget()
    {
        mineObject = _show_layer = null;
        dice_dic = [];
        decided.Clear();
        early.Clear();
        onDiceDone = null;
    }

    /// <summary>Shows an item for which players can roll dice. Returns null if its winner is already decided, or if it can
    /// only be shown later.</summary>
    public static SceneObject? ShowDiceRewardPopup(SessionMessage m) => ShowOffer(m, Clock.RealTime);

    /// <summary>Does the same for an item that was offered earlier, at the time `offeredAt` of `Clock.RealTime`. Its countdown
    /// has begun then, because the server doesn't wait longer.</summary>
    internal static SceneObject? ShowOffer(SessionMessage m, double offeredAt)
    {
        if (ShownSlot(m.StringValue) is { } shown)
        {
            // The server couldn't save the answer, and lets the player roll again.
            shown.Begin();
            shown.Shorten(Clock.RealTime - offeredAt);
            return shown.Object;
        }
        if (ShowLayer is not { } layer)
        {
            early.Add((m, offeredAt));
            return null;
        }
        if (decided.ContainsKey(m.StringValue ?? "")
            || VLAssetManager.Instantiate(VLAssetManager.POPUP, SlotTemplate, false) is not { } slot)
            return null;
        slot.SetParent(layer);
        slot.TakeLayer(layer.Layer);
        slot.Transform.LocalPosition = default;
        slot.Transform.LocalScale = new(1);
        slot.Bind(new rk.DiceRewardToast
        {
            DICE_KEY = m.StringValue, REWARD_TYPE = m.Msg, REWARD_VALUE = m.IntValue, NO = -1, STATUS = "READY",
        });
        slot.SetActive(true);
        slot.GetComponent<DiceRewardController>().OrNull()?.Shorten(Clock.RealTime - offeredAt);
        addDiceSlot(m.StringValue, slot);
        layer.GetComponent<UIGrid>().OrNull()?.Reposition();
        return slot;
    }

    internal static bool IsOnShow(string? dice_key) => ShownSlot(dice_key) != null;

    static DiceRewardController? ShownSlot(string? dice_key)
        => dice_dic.GetValueOrDefault(dice_key ?? "").OrNull()?.GetComponent<DiceRewardController>();

    /// <summary>Opens the dice popup at the end of a stage for the rewards in `rewardMsg` (JSON). `onDiceDone` is
    /// called when all rolls are decided.</summary>
    public static SceneObject? ShowStageDiceResultPopup(string? rewardMsg, Action onDiceDone)
    {
        var popup = PopupManager.showPopup(StagePopup, false, false);
        if (popup.OrNull()?.GetComponent<DiceResultPopupController>() is { } controller)
        {
            controller.SetOnAllDiceDone(onDiceDone);
            controller.SetDiceRewards(Read(rewardMsg));
        }
        else
            onDiceDone();   // The popup couldn't be opened, so nothing else would call `onDiceDone`.
        return popup;
    }

    // Parses the rewards. Returns an empty list for invalid JSON, so that the player can still leave the stage.
    static List<rk.DiceRewardToast> Read(string? json)
    {
        try
        {
            return string.IsNullOrEmpty(json) ? [] : VLJson.ToObject<List<rk.DiceRewardToast>?>(json) ?? [];
        }
        catch (Exception e)
        {
            Log.Error($"Unreadable dice rewards: {e.Message}");
            return [];
        }
    }

    // --- Showing who has won the dice roll for a reward

    public static void diceResult(SessionMessage m)
    {
        var key = m.StringValue ?? "";
        if (!dice_dic.Remove(key, out var slot) || !slot.Alive())
        {
            decided[key] = m;
            return;
        }
        _ = long.TryParse(m.Msg, out var winner);
        if (slot.GetComponent<DiceRewardController>() is { } controller)
        {
            controller.OnDiceResult(m.IntValue, m.StringValue2, winner, m.LongValue, m.IntValue2 == 1);
            return;
        }
        if (slot.GetComponent<DataMapper>().OrNull()?.getData<rk.DiceRewardToast>() is not { } dice)
            return;
        Apply(dice, m.IntValue, m.StringValue2, winner, m.LongValue, m.IntValue2 == 1);
        slot.Bind(dice);
        if (!MainDataManager.instance.Alive())
            return;
        VLUtil.Invoke2(MainDataManager.instance, () =>
        {
            var won = dice.clone();
            AddOnDiceDone(() => CheckOwnItem(won));
            slot.OrNull()?.Send("OnDiceResult");
        }, 2.5f, "");
    }

    internal static void Apply(rk.DiceRewardToast dice, int maxDice, string? userName, long userSeq, long itemSeq, bool disassembled)
    {
        dice.STATUS = "DONE";
        (dice.MAX_DICE_NO, dice.USER_NAME, dice.USER_SEQ) = (maxDice, userName, userSeq);
        (dice.ITEM_SEQ, dice.DISASSEMBLED) = (itemSeq, disassembled);
    }

    public static void addDiceSlot(string? dice_key, SceneObject slot)
    {
        dice_dic[dice_key ?? ""] = slot;
        if (decided.Remove(dice_key ?? "", out var result))
            diceResult(result);
    }

    public static void AddOnDiceDone(Action act) => onDiceDone += act;

    public static void DiceDone()
    {
        var waiting = onDiceDone;
        onDiceDone = null;
        waiting?.Invoke();
    }

    /// <summary>Does nothing, but layouts can call it.</summary>
    public static void CheckOwnItem(rk.DiceRewardToast drt) { }

    // --- The player's choice

    /// <summary>Rolls the dice. `cb` receives the number rolled. `failed` is called if the server refuses it.</summary>
    public static void doDice(string? dice_key, Action<int> cb, Action? failed = null)
        => RC.user.do_dice(Server, dice_key, MainDataManager.OnReply<RC.user.do_dice_res>(reply =>
        {
            if (reply.ret)
                cb(reply.dice_no);
        }, failed));

    /// <summary>Gives up the roll for an item. Shows errors only if there is a `cb`: without, the time has run out, and the player
    /// hasn't done anything. `failed` is called if the server refuses it.</summary>
    public static void giveUp(string? dice_key, Action? cb, Action? failed = null)
    {
        if (cb == null)
            RC.user.giveup_dice(Server, dice_key, (_, error) =>
            {
                if (error != null)
                    failed?.Invoke();
            });
        else
            RC.user.giveup_dice(Server, dice_key, MainDataManager.OnReply<RC.user.giveup_dice_res>(reply =>
            {
                if (reply.ret)
                    cb();
            }, failed));
    }

    static Session Server => Session.vsession ?? new();
}
