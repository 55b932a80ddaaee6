using System.Numerics;

namespace Larkfield;

// Makes see-through who stands between the camera and the fighting hero. Otherwise, the backs of companions and monsters would hide
// the fight. The hero's target keeps his outline (`TargetRing`), so the player still sees whom he fights.
public partial class KBattleScript
{
    void FadeWhoHidesTheFight()
    {
        if (camCon?.currentUnit is not ZUnitObject { isBattleMode: true } hero || !mainCamera.Alive())
            return;
        var eye = mainCamera.Transform.Position;
        foreach (var o in data.vobjects.Values)
            if (o is ZUnitObject { isRealized: true, isDead: false } unit && unit != hero
                && (hero == data.selectedUnitObject || unit != hero.target)   // The target of a watched companion has no outline.
                && unit.mgoUnit.animConfig?.hideConfig == null   // Giants fade in their own way (`CameraControl`).
                && Hides(unit, eye, hero.displayPosition))
                unit.mgoUnit.gameObject!.GetOrAddComponent<SeeThroughFigure>().Fade();
    }

    // Whether the figure hides the hero's body from the eye.
    static bool Hides(ZUnitObject figure, Vector3 eye, Vector3 hero)
    {
        const float halfWidth = 0.6f, waist = 0.5f, leastGap = 0.3f;
        var feet = figure.displayPosition;
        Vector2 toHero = new(hero.X - eye.X, hero.Z - eye.Z), toFigure = new(feet.X - eye.X, feet.Z - eye.Z);
        var distance = toHero.Length();
        var way = toHero / distance;
        var ahead = Vector2.Dot(toFigure, way);
        return ahead > 0 && ahead < distance - leastGap && Vector2.Distance(toFigure, way * ahead) < halfWidth
            && float.Lerp(eye.Y, hero.Y + waist, ahead / distance) < figure.mgoUnit.FindPivot("Pivot_Top")!.Position.Y;
    }
}
