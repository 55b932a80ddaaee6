using System.Numerics;
using vq;

namespace Larkfield;

public partial class KBattleData
{
    public List<IOnTrackingChanged>? onTrackingChanged;
}

// Holds the one tracking that leads the hero, its listeners, and the walks that trackings request from the server.
public partial class KBattleScript
{
    // The hero stops so many millimetres before an NPC or a player.
    const int TalkingDistance = 2000;

    ITrackInstance? _currentTracking;
    IXContext? npcGuide;

    /// <summary>The tracking that leads the hero, or null. Listeners are told when it begins and ends, but not when one
    /// replaces another.</summary>
    public ITrackInstance? currentTracking
    {
        get => _currentTracking;
        set
        {
            var wasTracking = IsAutoTracking();
            _currentTracking = value;
            if (wasTracking != IsAutoTracking())
                NotifySetTrackingOnoffChanged();
        }
    }

    public bool IsAutoTracking() => _currentTracking != null;

    /// <summary>Metres to the goal; NaN without one.</summary>
    public float GetTrackingDistance()
        => getCurrentUnitObject() is { } hero ? currentTracking?.GoalDistance(hero.displayPosition) ?? float.NaN : float.NaN;

    void StepTracking(ZUnitObject hero)
    {
        if (currentTracking is { } tracking)
            Replace(tracking, tracking.UpdateTarget2(hero));
    }

    // Called after a change of stage, when the hero has arrived.
    void TellTrackingOfNewStage()
    {
        if (currentTracking is { } tracking)
            Replace(tracking, tracking.EnteredNewStage());
        NotifySetTrackingOnoffChanged();
    }

    // Puts `successor` in place of `old`, unless a callback has begun another tracking meanwhile.
    void Replace(ITrackInstance? old, ITrackInstance? successor)
    {
        if (currentTracking == old)
            currentTracking = successor;
    }

    public static void CancelTrack(bool ignoreOnCancel)
    {
        if (s_instance.OrNull() is not { } scene)
            return;
        if (scene.currentTracking is { } tracking)
        {
            scene.Send(new CMsgStopTrackTo());
            scene.IsStopped = true;
            scene.currentTracking = null;
            if (!ignoreOnCancel)
                tracking.OnCancel();
        }
        scene.SendTargetToServer(null);
    }

    static NewQuestManager? QuestList => MainDataManager.getQuestDataManager()?.GetNewQuestManager();

    /// <summary>Whether the hero is led, by a tracking or by a selected quest between two steps. One who hunts by himself needs no
    /// lead.</summary>
    public bool IsLed => IsAutoTracking() || autoMode == PlayerAutoMode.MANUAL && QuestList.OrNull()?.LeadsNow == true;

    /// <summary>Whether the present lead began by itself when the hero entered the stage.</summary>
    [State] public bool isLedByEntry;

    /// <summary>Gives the hero back to the player, who fights or walks by hand: he isn't led again before the player sends
    /// him off. He keeps a target that is near. Returns whether he was led.</summary>
    public bool TakeOver()
    {
        var wasLed = IsLed;
        if (!wasLed && (autoMode != PlayerAutoMode.MANUAL || QuestList.OrNull()?.LeadsLater != true))
            return false;
        var target = getTarget() is { } foe && IsNear(foe) ? foe : null;
        var wasAsked = !isLedByEntry;
        TraceUtil.StopLeading();
        SendTargetToServer(target);
        if (!wasAsked)
            StopLeadingAtEntries();
        return wasLed;
    }

    // Switches off the option that leads the hero whenever he enters a stage: the player has just ended such a lead, so
    // he doesn't want the next one.
    void StopLeadingAtEntries()
    {
        if (GameOptionController.GetOption(GameOptionController.AUTO_CHASE) != "ON")
            return;
        KeyValueStore.Set(GameOptionController.AUTO_CHASE, "OFF");
        PopupManager.ToastAlert(L.T("이제 입장해도 혼자 나서지 않습니다.\n다시 맡기려면: 설정 > 게임 > 입장하면 자동 추적"), 5f);
    }

    /// <summary>Called when the player presses an attack or a skill, also one that can't be used yet. That takes the hero
    /// over, but not where there is nobody to fight: an extra press after a talk costs nothing. Returns true when he was led
    /// and no foe is near. Then the press only stops him.</summary>
    internal bool TakeOverToFight()
    {
        var foes = FoesInView;
        var isFight = foes.Exists(IsNear);
        if (isFight)
            lastBlow = Clock.GameTime;
        return foes.Count > 0 && TakeOver() && !isFight;
    }

    List<ZUnitObject> FoesInView => getCurrentUnitObject() is { } hero && data != null
        ? [.. data.vobjects.Values.OfType<ZUnitObject>().Where(unit => IsEnemy(hero, unit))] : [];

    // Whether a hero who fights by hand would notice the unit.
    bool IsNear(ZUnitObject unit)
        => getCurrentUnitObject() is { } hero && hero.DistanceTo(unit) <= hero.jobConfigSet.DETECT_RADIUS / 1000f;

    // --- Listeners

    /// <summary>Tells the listener the present state at once.</summary>
    public void AddSetTrackingOnOffChanged(IOnTrackingChanged c)
    {
        if (data != null && !(data.onTrackingChanged ??= []).Contains(c))
            data.onTrackingChanged.Add(c);
        c.OnTrackingChanged(IsAutoTracking());
    }

    public void RemoveSetTrackingOnOffChanged(IOnTrackingChanged c) => data?.onTrackingChanged?.Remove(c);

    public void NotifySetTrackingOnoffChanged()
    {
        foreach (var listener in data?.onTrackingChanged?.ToArray() ?? [])   // a copy: a widget may hide and leave
            listener.OnTrackingChanged(IsAutoTracking());
    }

    // --- Walk requests. Each returns the id that the server's "done" will carry; `approach` is in millimetres.

    public byte SendTrackToNPC(int npcIdx, Vector3 to, int approach)
    {
        var message = KBattleNetConnect.s_msgTrackTo;
        (message.X, message.Y, message.Z) = ToMillimetres(to);
        (message.NPC_IDX, message.MIN_DIS) = (npcIdx, approach);
        return SendWalk(message, ref message.WALK_NOTIFY_ID);
    }

    public byte SendTrackToNPCSmooth(int npcIdx, Vector3 to, List<Vector3> ways, int approach)
    {
        var message = KBattleNetConnect.s_msgTrackToSmooth;
        (message.X, message.Y, message.Z) = ToMillimetres(to);
        (message.NPC_IDX, message.MIN_DIS) = (npcIdx, approach);
        message.WAY_POINT = [.. ways.Select(point => new GPoint(point))];
        return SendWalk(message, ref message.WALK_NOTIFY_ID);
    }

    public byte SendTrackToPlayerSmooth(long targetSeq, Vector3 to, List<Vector3> ways, int approach)
    {
        KBattleNetConnect.s_msgTrackToSmooth.TARGET_SEQ = targetSeq;
        var walk = SendTrackToNPCSmooth(0, to, ways, approach);
        KBattleNetConnect.s_msgTrackToSmooth.TARGET_SEQ = 0;   // the next walk may lead to an NPC
        return walk;
    }

    public byte SendTargetToHerbal(ZHerbalObject target) => SendTrackedTargetToServer2(target, []);

    byte SendWalk(IClientMessage message, ref byte walkId)
    {
        camCon?.startCameraParam = null;
        walkId = NextTrackId();
        Send(message);
        return walkId;
    }

    // Cut toward zero, unlike way points, which are rounded down.
    static (int X, int Y, int Z) ToMillimetres(Vector3 v)
        => ((int)(v.X * GPoint.RATIO), (int)(v.Z * GPoint.RATIO), (int)(v.Y * GPoint.RATIO));

    // --- Whom to walk to. `approach` is -1 when the hero can't walk now.

    public NPCUnitObject? getApproachMinDis(int npcIndex, out int approach)
    {
        var npc = NPCFactory.getNpcUnitObject(npcIndex) is { } deployed && CanWalk() ? deployed : null;
        approach = npc != null ? TalkingDistance : -1;
        return npc;
    }

    public ZUnitObject? getApproachMinDis2(long targetSeq, out int approach)
    {
        approach = CanWalk() ? TalkingDistance : -1;
        return approach < 0 ? null : FindUserUnit(targetSeq);
    }

    bool CanWalk()
    {
        if (getCurrentUnitObject() is not { } hero)
            return false;
        if (hero.isFlying)
            Log.Info("IS RIDING");
        return !hero.isFlying;
    }

    public void ClearNPCGUide()
    {
        npcGuide?.setEnd();
        npcGuide = null;
    }

    public void SetNPCGuide(int npcIdx) { }
    public void OnClickUnit2(ZUnitObject z) => SendTargetToServer(z);
    public bool MoveToUser(long user_seq) => false;
}
