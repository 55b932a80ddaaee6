using System.Numerics;

namespace Larkfield;

// Makes see-through who stands between the camera and the fighting hero or his target. Otherwise, the backs of companions and
// monsters would hide the fight. A target who hides the hero keeps his outline (`TargetRing`), so the player still sees him.
// In peace, only who stands right before the camera fades, for he would fill the picture.
public partial class KBattleScript
{
    void FadeWhoHidesTheHero()
    {
        const float knee = 0.25f, rightBefore = 2;
        if (camCon?.currentUnit is not ZUnitObject hero || !mainCamera.Alive())
            return;
        var eye = mainCamera.Transform.Position;
        var heroBody = hero.displayPosition + new Vector3(0, knee, 0);
        var target = hero.isBattleMode ? hero.target : null;
        var targetBody = target is { isRealized: true } ? target.mgoUnit.FindPivot("Pivot_Center")!.Position : heroBody;
        foreach (var o in data.vobjects.Values)
            if (o is ZUnitObject { isRealized: true, isDead: false } unit && unit != hero
                && (hero == data.selectedUnitObject || unit != target)   // The target of a watched companion has no outline.
                && (hero.isBattleMode || Vector3.Distance(unit.displayPosition with { Y = eye.Y }, eye) < rightBefore)
                && unit.mgoUnit.animConfig?.hideConfig == null   // Giants fade in their own way (`CameraControl`).
                && (Hides(unit, eye, heroBody) || unit != target && Hides(unit, eye, targetBody)))
                unit.mgoUnit.gameObject!.GetOrAddComponent<SeeThroughFigure>().Fade();
    }

    // Whether the figure hides this point of another one's body from the eye.
    static bool Hides(ZUnitObject figure, Vector3 eye, Vector3 body)
    {
        const float halfWidth = 0.6f, leastGap = 0.3f;
        var feet = figure.displayPosition;
        Vector2 toBody = new(body.X - eye.X, body.Z - eye.Z), toFigure = new(feet.X - eye.X, feet.Z - eye.Z);
        var distance = toBody.Length();
        var way = toBody / distance;
        var ahead = Vector2.Dot(toFigure, way);
        return ahead > 0 && ahead < distance - leastGap && Vector2.Distance(toFigure, way * ahead) < halfWidth
            && float.Lerp(eye.Y, body.Y, ahead / distance) < figure.mgoUnit.FindPivot("Pivot_Top")!.Position.Y;
    }
}
