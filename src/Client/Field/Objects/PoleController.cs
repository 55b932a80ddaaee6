using System.Collections;
using System.Numerics;

namespace Larkfield;

/// <summary>Displays the state of a capture pole, over which the teams in a battlefield fight.</summary>
public abstract class PoleController : Component
{
    public abstract void SetValue(byte k, int v);
    public abstract void SetText(byte k, string? v);
}

/// <summary>Marks the position of a capture pole in a template.</summary>
[UnusedHere]
public class PolePointController : Component;

public enum PoleStatus : byte { POLE_CONQUERYING, POLE_CONFLICT, POLE_CONQUERED, POLE_INPEACE, POLE_STATE }

/// <summary>Displays a capture pole. The colour of a sphere above it shows which team holds or captures it, and how far
/// the capture has progressed.</summary>
public class PoleControllerTest : PoleController
{
    // The displayed capture progress changes by this much every 0.1 seconds. 1 is a complete capture.
    const float Step = 0.1f;

    // Tolerance for comparing the capture progress, because ten steps of 0.1 don't add up to exactly 1.
    const float Rounding = Step / 100;

    const float MarkerOffset = 10, MarkerSize = 20;

    static readonly List<PoleControllerTest> all = [];

    public Material? mat;
    public float maxPoint = 10;

    [State] public SceneObject? o;
    [State] public PoleStatus curStatus;

    /// <summary>The camp that owns this capture pole, and the camp that is capturing it; 0 for none.</summary>
    [State] public int ownCamp, conquerCamp;
    [State] public float point;
    Routine? c;

    // The camp in whose colour the pole is shown, and how far it has captured the pole, from 0 to 1. The HUD shows both
    // while no other pole is nearer to the hero.
    int shownCamp;
    float shownRatio;

    protected override void OnEnabled() => all.Add(this);
    protected override void OnDisabled() => all.Remove(this);

    protected override void OnUpdate()
    {
        if (KBattleScript.getSelectedUnitObject() is { } hero && IsNearestTo(hero.displayPosition))
            KBattleScript.s_instance!.updateUiPole(shownCamp, shownRatio);
    }

    bool IsNearestTo(Vector3 hero)
    {
        var own = DistanceTo(hero);
        foreach (var pole in all)
            if (pole.DistanceTo(hero) < own)
                return false;
        return true;
    }

    float DistanceTo(Vector3 hero) => Vector3.DistanceSquared(Transform.Position, hero);

    public override void SetText(byte k, string? v) { }

    public override void SetValue(byte k, int v)
    {
        Log.Info($"Value = {v} k = {k}");
        curStatus = (PoleStatus)k;
        switch (curStatus)
        {
            case PoleStatus.POLE_CONQUERYING:
                ShowMarker();
                c?.Stop();
                c = StartRoutine(Conquer(v));
                break;
            case PoleStatus.POLE_STATE:
                ShowMarker();
                Log.Info($"change pole state {v}");
                break;
            case PoleStatus.POLE_INPEACE:
                break;   // Nothing to do: the running routine `Conquer` returns the pole to its owner's colour.
            case PoleStatus.POLE_CONQUERED:
                c?.Stop();
                ownCamp = v;
                conquerCamp = 0;
                point = 0;
                updateColor(v, maxPoint);
                break;
            default:
                c?.Stop();
                break;
        }
    }

    IEnumerator Conquer(int camp)
    {
        while (true)
        {
            var isEmpty = point < Rounding;
            if (curStatus == PoleStatus.POLE_INPEACE || camp == ownCamp)
            {
                if (isEmpty)
                    break;
                point -= Step;
            }
            else if (conquerCamp == 0 || isEmpty)
            {
                conquerCamp = camp;
                point += 1;
            }
            else
                point += conquerCamp == camp ? Step : -Step;

            updateColor(conquerCamp, point);
            if (point > maxPoint - Rounding)
                yield break;
            yield return new WaitSeconds(Step);
        }
        if (ownCamp >= 1)
            updateColor(ownCamp, maxPoint);
        conquerCamp = 0;
    }

    void ShowMarker()
    {
        if (o.Alive())
        {
            o.SetActive(true);
            return;
        }
        o = Shapes.Create(Shapes.Sphere, Object);
        if (mat.Alive())
            o.GetComponent<ModelRenderer>()!.Materials = [mat];
        o.Transform.LocalPosition = Vector3.UnitZ * MarkerOffset;
        o.Transform.LocalScale = new(MarkerSize);
    }

    // Sets the colour of the marker above the pole. It changes from white to the camp's colour while `p`, the progress
    // of the capture, grows to `maxPoint`.
    void updateColor(int camp, float p)
    {
        if (o.Alive() && o.GetComponent<ModelRenderer>()!.OwnMaterial(0) is { } material)
            material.SetColor(MotiveConst._Color, Vector4.Lerp(Vector4.One, Look.Color(camp == 1 ? "red" : "blue"), p / maxPoint));
        shownCamp = camp;
        shownRatio = p / maxPoint;
    }
}
