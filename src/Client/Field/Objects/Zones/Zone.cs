namespace Larkfield;

/// <summary>An area in a level or in an NPC's model that reacts when the player's unit enters it. Its collider defines
/// its shape.</summary>
public abstract class Zone : Component, IContactListener
{
    protected override void OnCreated()
    {
        var body = Object.GetOrAddComponent<Body>();
        body.useGravity = false;
        body.isKinematic = true;
        if (GetComponent<Collider>() is { } shape)
            shape.isTrigger = true;
    }

    public void OnContact(Collider col)
    {
        if (IsOwnUnit(col))
            OnHeroEntered(col);
    }

    public void OnContactEnd(Collider col)
    {
        if (IsOwnUnit(col))
            OnHeroLeft();
    }

    static bool IsOwnUnit(Collider col) => col.GetComponent<ObjectIdController>() is { self: true };

    protected abstract void OnHeroEntered(Collider col);
    protected virtual void OnHeroLeft() { }
}

/// <summary>A zone that requests a move to another level when the hero enters it. In the model of a portal NPC, it uses
/// that NPC's destination.</summary>
public class ZonePortal : Zone
{
    // How close to the portal a click on the map must be to send the hero through it, in metres.
    const float Size = 2.5f;

    static Collider? lastHitCollider;

    // The hero's collider while a walk leads him past the portal, through its edge.
    Collider? passing;

    public string LEVEL_NAME = "", SPOT_NAME = "";

    /// <summary>Triggers the portal again for a hero who is already standing in it. Called when the player selects the
    /// portal, because otherwise only entering it has an effect.</summary>
    public static void RefreshCollider()
    {
        if (!lastHitCollider.Alive())
            return;
        lastHitCollider.Enabled = false;
        lastHitCollider.Enabled = true;
    }

    protected override void OnHeroEntered(Collider col)
    {
        if (!KBattleScript.s_instance.Alive())
            return;
        if (IsLedPast)
        {
            passing = col;
            return;
        }
        if (NpcNaviController.getSelectedNpc() is { } sought
            && GetComponentAbove<ObjectIdController>() is { } owner && owner.npcIdx == sought.NPC_IDX)
            NpcNaviController.StopNpcTracking();
        lastHitCollider = col;
        var (level, spot) = GetComponentAbove<PortalNpcConfig>() is { } npc
            ? (npc.LEVEL_NAME, npc.SPOT_NAME)
            : (LEVEL_NAME, SPOT_NAME);
        MainDataManager.getUserInfoDataManager()?.EnterFieldByMsg(level, spot);
    }

    // Whether a click on the map has sent the hero past the portal.
    bool IsLedPast => KBattleScript.s_instance.OrNull()?.currentTracking is TrackToSpot walk
        && walk.GoalDistance(Transform.Position) > Size;

    // If the walk ends in the portal, because the player takes over, the portal works as if the hero had just entered it.
    protected override void OnUpdate()
    {
        if (passing == null || IsLedPast)
            return;
        var hero = passing;
        passing = null;
        if (hero.Alive())
            OnHeroEntered(hero);
    }

    // The server forgets the request, too, if it couldn't move the hero before.
    protected override void OnHeroLeft()
    {
        passing = null;
        MainDataManager.getUserInfoDataManager()?.clearEnter();
    }
}

/// <summary>An area in an NPC's model. It opens the NPC's popup when the hero enters, except during automatic
/// movement.</summary>
[UnusedHere]
public class ZoneArrive : Zone
{
    public string LEVEL_NAME = "", SPOT_NAME = "";

    protected override void OnHeroEntered(Collider col)
    {
        if (GetComponentAbove<NPCCloser>() is not { } closer
            || KBattleScript.s_instance.OrNull()?.currentTracking != null)
            return;
        LoadingController.AddLoadingDoneEvent(() =>
        {
            if (MainDataProvider.getNpcProvider()?.getInfo(closer.getNPCIdx()) is { NPC_IDX: > 0 } npc)
                PopupManager.showNpcPopup(npc, true, 0);
        });
    }
}

/// <summary>Tells the server when the hero enters or leaves a safe zone, where fighting isn't allowed.</summary>
public class SafeZone : Zone
{
    protected override void OnHeroEntered(Collider col) => SendPeace(true);
    protected override void OnHeroLeft() => SendPeace(false);

    static void SendPeace(bool isPeace)
        => KBattleScript.s_instance.OrNull()?.Send(new vq.CMsgPeace { IsPeace = isPeace });
}

/// <summary>The camp (side in a battle) to which this object's position in the level belongs.</summary>
[UnusedHere]
public class SpotCamp : Component
{
    public int camp;
}
