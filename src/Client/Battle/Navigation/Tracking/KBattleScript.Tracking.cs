using System.Numerics;
using vq;

namespace Larkfield;

public partial class KBattleData
{
    public List<IOnTrackingChanged>? onTrackingChanged;
}

// Automatic walking: leads the hero to a goal, sends the walk requests to the server, and notifies listeners when it
// starts or stops.
public partial class KBattleScript
{
    // Distance at which the hero stops in front of an NPC or a player, in millimetres.
    const int TalkingDistance = 2000;

    ITrackInstance? _currentTracking;

    // The tracking whose walk the server has just completed. It begins the next walk at the end of the frame.
    ITrackInstance? pausedTracking;
    IXContext? npcGuide;

    /// <summary>What currently moves the hero automatically, or null. Listeners are notified when automatic movement
    /// starts or stops, but not when one tracking replaces another.</summary>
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

    /// <summary>Returns the hero's distance in metres to the goal of his automatic walk, or NaN if he isn't on
    /// one.</summary>
    public float GetTrackingDistance()
        => getCurrentUnitObject() is { } hero ? currentTracking?.GoalDistance(hero.displayPosition) ?? float.NaN : float.NaN;

    void StepTracking(ZUnitObject hero)
    {
        if (currentTracking is { } tracking)
            Replace(tracking, tracking.UpdateTarget2(hero));
    }

    // Tells the hero's automatic walk that he has arrived in another stage.
    void TellTrackingOfNewStage()
    {
        if (currentTracking is { } tracking)
            Replace(tracking, tracking.EnteredNewStage());
        NotifySetTrackingOnoffChanged();
    }

    // Starts the next part of the hero's automatic walk. Does nothing if a callback has already started another walk.
    void Replace(ITrackInstance? old, ITrackInstance? successor)
    {
        if (currentTracking == old)
            currentTracking = successor;
    }

    public static void CancelTrack(bool ignoreOnCancel)
    {
        if (s_instance.OrNull() is not { } scene)
            return;
        scene.pausedTracking = null;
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

    /// <summary>Whether the hero is being moved automatically, or fights on alone although the player hasn't chosen an
    /// automatic mode.</summary>
    public bool IsLed => IsAutoTracking() || nextMode != null
        || autoMode == PlayerAutoMode.MANUAL && QuestList.OrNull()?.LeadsNow == true;

    /// <summary>Whether the hero goes on by himself. Also true while he stands until the player has read the news, left a screen or
    /// taken the story's reward.</summary>
    internal bool GoesOn => IsAutoTracking() || nextMode != null
        || autoMode == PlayerAutoMode.MANUAL && QuestList.OrNull()?.GoesOn == true;

    /// <summary>Ends automatic movement because the player fights or walks by hand. It resumes only when the player
    /// starts it again. The hero keeps a nearby target, or `foe`, whom the player attacks. Returns whether he was being
    /// moved automatically.</summary>
    public bool TakeOver(ZUnitObject? foe = null)
    {
        NextLead.Forget();   // also if no quest is selected, as after a lost dungeon
        var (wasByEntry, wasByReward) = (Lead.By == Wish.Entry, Lead.By == Wish.Reward);
        Lead.By = Wish.Player;
        var wasLed = IsLed;
        if (!wasLed && (autoMode != PlayerAutoMode.MANUAL || QuestList.OrNull()?.LeadsLater != true))
            return false;
        var target = foe ?? (getTarget() is { } present && IsNear(present) ? present : null);
        if (wasByReward)
            QuestList.OrNull()?.OfferSelected();   // A single step may have ended the lead.
        TraceUtil.StopLeading();
        SendTargetToServer(target);
        if (wasByEntry)
            StopLeadingAtEntries();
        return wasLed;
    }

    // Changes the game option so that the hero no longer walks off by himself when he enters a stage.
    void StopLeadingAtEntries()
    {
        if (GameOptionController.GetOption(GameOptionController.AUTO_CHASE) != "ON")
            return;
        KeyValueStore.Set(GameOptionController.AUTO_CHASE, "OFF");
        PopupManager.ToastAlert(L.T("이제 입장해도 혼자 나서지 않습니다.\n다시 맡기려면: 설정 > 게임 > 입장하면 자동 진행"), 5f);
    }

    /// <summary>Stops the hero's automatic movement when the player presses a skill button with an enemy in view.
    /// Returns true if the skill must not be used as well, because the hero has no target and no enemy is close enough,
    /// because a tutorial has just appeared, or because the hero is led on.</summary>
    internal bool TakeOverToFight(ZSkillInfo pressed)
    {
        lastPress = Clock.GameTime;
        var foes = EnemiesInView;
        var target = getTarget() is { } present && foes.Contains(present) ? present : null;
        var isNear = foes.Exists(IsNear);

        // Strokes that go on without a pause aren't meant to end a lead that the player has asked for since they began, or
        // any lead if nobody attacks the hero.
        var strikesFor = IsLed && pressed.sk.SkillIdx == BasicAttack ? Input.SecondsOfPressing(Key.Space) : 0;
        var staysLed = Lead.WasAskedWithin(strikesFor);
        if (strikesFor > 0 && !Attackers.Any() && (staysLed || target == null && !(isNear && Lead.By == Wish.Reward)))
        {
            // While he stands and waits for the next step, he may strike the air.
            var isFree = !IsAutoTracking() && foes.Count == 0 && QuestList is { IsAboutToLead: true };
            if (!isFree)
                return true;
            return FieldCover.RemindOfTutorial();
        }

        var isFight = target != null || isNear;
        var isTaught = isFight ? !FieldCover.GiveWayToFight() : FieldCover.RemindOfTutorial();
        if (isTaught)
            return true;
        if (isFight)
        {
            lastBlow = Clock.GameTime;
            TellCover();   // at once, because the server ignores attacks during a tutorial
        }
        // Who stands and strikes the air, though he sees monsters, takes over nothing.
        if (staysLed || pressed.IsUsedByHandOnly || foes.Count == 0 || !isFight && !IsLed)
            return false;
        var wasLed = TakeOver(target);
        return wasLed && !isFight;
    }

    List<ZUnitObject> EnemiesInView => getCurrentUnitObject() is { } hero && data != null
        ? [.. data.vobjects.Values.OfType<ZUnitObject>().Where(unit => IsEnemy(hero, unit))] : [];

    // Whether the unit is within the hero's detection radius.
    bool IsNear(ZUnitObject unit)
        => getCurrentUnitObject() is { } hero && hero.DistanceTo(unit) <= hero.jobConfigSet.DETECT_RADIUS / 1000f;

    // --- Listeners

    /// <summary>Adds the listener, and immediately tells it whether the hero is moving automatically.</summary>
    public void AddSetTrackingOnOffChanged(IOnTrackingChanged c)
    {
        if (data != null && !(data.onTrackingChanged ??= []).Contains(c))
            data.onTrackingChanged.Add(c);
        c.OnTrackingChanged(IsAutoTracking());
    }

    public void RemoveSetTrackingOnOffChanged(IOnTrackingChanged c) => data?.onTrackingChanged?.Remove(c);

    public void NotifySetTrackingOnoffChanged()
    {
        // iterate over a copy: a listener may remove itself
        foreach (var listener in data?.onTrackingChanged?.ToArray() ?? [])
            listener.OnTrackingChanged(IsAutoTracking());
    }

    // --- Walk requests. Each returns the id that the server sends back in `VMsgDoneMoveTo`. `approach` is the stopping
    // distance in millimetres.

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
        // Clear the target, because the message object is reused for later walks, which may have no player as target.
        KBattleNetConnect.s_msgTrackToSmooth.TARGET_SEQ = 0;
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

    // Converts a position in metres with Y upwards to the protocol's form: millimetres with Z upwards.
    static (int X, int Y, int Z) ToMillimetres(Vector3 v)
        => ((int)(v.X * GPoint.RATIO), (int)(v.Z * GPoint.RATIO), (int)(v.Y * GPoint.RATIO));

    // --- Finding the unit to walk to. `approach` is the stopping distance, or -1 if the hero can't walk now.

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
