using System.Numerics;

namespace Larkfield;

/// <summary>A hero's pet. The server sends only its model; the client makes it follow its owner.</summary>
public class PetObject : ZUnitObject
{
    readonly ZUnitObject parent;
    readonly PetConfig petConfig;

    public bool inWalking { get; private set; }

    PetObject(ZUnitObject parent, PetConfig petConfig, vq.VMsgUnitInfo x, ZManagedUnitGameObject mgo)
        : base(parent.testXB, x, mgo, new(), isNPC: true, isSimulateObject: false)
    {
        this.parent = parent;
        this.petConfig = petConfig;
        moveByServer = false;
    }

    public static PetObject CreatePet(ZUnitObject parent, PetConfig petConfig, int modelIndex, Transform? root)
    {
        if (modelIndex > 0 && IsEquipmentHidden(parent.x))
            modelIndex = ItemProvider.DEFAULT_PET;
        var mgo = ZManagedUnitGameObject.CreateUnitDisplay22(
            false, "pet", modelIndex, [], root, C_TOWN, parent.testXB, new(), true);
        mgo.SetAnimState(MotiveConst.ANIM_STATE_LOCOMOTION);
        var pet = new PetObject(parent, petConfig, new() { Name = "", HERO_IDX = modelIndex }, mgo);
        mgo.SetScale(mgo.rt!.LocalScale * petConfig.SIZE);
        return pet;
    }

    /// <summary>Teleports the pet to a point beside its owner.</summary>
    internal void JoinOwner()
    {
        var left = Vector3.Transform(-Vector3.UnitX, parent.displayRotation);
        SetPosition(new(KBattleScript.StickToGround(parent.displayPosition + left * petConfig.STAY_RADIUS / 2)));
    }

    public override bool UpdateFrame()
    {
        mgoUnit.SetHide(parent.mgoUnit.IsHide);
        UpdatePetPos();
        return base.UpdateFrame();
    }

    // Moves the pet. It stays until the owner is at least `NEAR_RADIUS` away, and then follows until it is within
    // `STAY_RADIUS`.
    void UpdatePetPos()
    {
        var distance = DistanceTo(parent);
        if (parent.F_MOVE_SPEED is not { } ownerSpeed || !inWalking && distance < petConfig.NEAR_RADIUS)
            return;
        if (distance > petConfig.TP_RADIUS)
        {
            JoinOwner();
            return;
        }

        var goal = parent.displayPosition;
        var factor = distance > petConfig.FAR_RADIUS ? petConfig.FAR_SPD
            : distance > petConfig.STAY_RADIUS ? petConfig.NEAR_SPD
            : 0;
        var speed = ownerSpeed.milliValue / 1000f * factor;
        inWalking = speed > 0;
        SetWalkSpeed(inWalking ? (int)(speed * 1000) : 0);
        if (!inWalking)
            return;
        LookAlong(goal - displayPosition);
        SetPosition(new(MoveTowards(displayPosition, goal, speed * Clock.GameDelta)));
    }
}
