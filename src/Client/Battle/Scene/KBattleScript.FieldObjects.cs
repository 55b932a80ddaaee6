using System.Numerics;
using vq;

namespace Larkfield;

// Objects placed in a field: capture poles, gathering points and NPCs.
public partial class KBattleScript
{
    static readonly Vector4 FirstCampColor = new(1, 0, 0, 1), SecondCampColor = new(0, 0, 1, 1);

    public static NPCUnitObject? DeployNpc2(int npcIndex, string spot_name) => Running?.DeployNPC2(npcIndex, spot_name);

    // --- Capture poles

    void CMD_PoleCreated(VMsgPoleCreated x)
    {
        if (GetTemplate(x.Prefab) is not { } template)
            return;
        var visual = new ZManagedGameObject("Pole", RootOf(x.ObjId), new NormalBattlePrefabMgr(template, false), this,
            realized: true, isSimulObject(x.ObjId));
        AddObject(x.ObjId, new ZNormalObject(this, visual, x.Pos, x.Pos.Point.toVector3));
        foreach (var pole in PolesOf(x.ObjId))
        {
            foreach (var (key, value) in x.Numbers ?? [])
                pole.SetValue(key, value);
            foreach (var (key, text) in x.Texts ?? [])
                pole.SetText(key, text);
        }
    }

    void CMD_PoleNumber(VMsgPoleNumber x) => PolesOf(x.ObjId).ForEach(pole => pole.SetValue(x.Key, x.Value));
    void CMD_PoleText(VMsgPoleText x) => PolesOf(x.ObjId).ForEach(pole => pole.SetText(x.Key, x.Value ?? ""));

    List<PoleController> PolesOf(uint objId)
        => data.GetDisplayObject(objId)?.mgo2.gameObject.OrNull()?.GetComponentsBelow<PoleController>(true) ?? [];

    /// <summary>Shows on the HUD how far a team (`camp`) has captured the pole that is nearest to the hero.</summary>
    public void updateUiPole(int camp, float ratio)
    {
        if (GetShortCut("PoleTest").OrNull()?.GetComponent<ProgressBar>() is not { } bar)
            return;
        bar.foreground.OrNull()?.color = camp switch { 1 => FirstCampColor, 2 => SecondCampColor, _ => Vector4.One };
        bar.value = ratio;
    }

    // --- Gathering points

    void CMD_HerbalInfo(VMsgHerbalInfo x)
    {
        if (GetTemplate(x.Prefab) is not { } template)
            return;
        var visual = new ZManagedHerbalObject("Herbal", x.ObjId, x.MOB_IDX, RootOf(x.ObjId),
            new NormalBattlePrefabMgr(template, false), this, realized: false, isSimulObject(x.ObjId));
        visual.SetRotation3(Angles.ToRotation(new(0, x.Pos.DAngle / 10f, 0)));
        visual.AddOnRealizedChanged(() => MakeTappable(visual.gameObject, x.ObjId));
        AddObject(x.ObjId, new ZHerbalObject(this, x.ObjId, x.MOB_IDX, visual, x.Pos, x.Pos.Point.toVector3));
        bookRealize = true;
    }

    static void MakeTappable(SceneObject? herb, uint objId)
    {
        if (herb.OrNull()?.GetComponentBelow<Collider>(includeInactive: true) is not { } collider)
            return;
        var marker = collider.Object.GetOrAddComponent<ObjectIdController>();
        marker.herbal = true;
        marker.id = objId;
    }

    void CMD_HerbalTargeStart(VMsgHerbalStart x) { }
    void CMD_HerbalTargetNull(VMsgHerbalTargetNull x) { }
}
