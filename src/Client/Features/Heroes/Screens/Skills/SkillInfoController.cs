using System.Collections;

namespace Larkfield;

/// <summary>Makes the hero model on a screen perform the displayed skill, and moves the screen's camera to the skill's
/// viewpoint.</summary>
public class SkillInfoController : Component
{
    public HeroEquipController? HeroSkillGo, HeroSkillGo2;
    public HeroChangeController? HeroChangeGo;
    public InitHeroController? HeroInitGo;
    public HeroSelectController? hsc;

    [State] public Transform? heroUnitRoot;
    [State] public SwipeRotateController? swrc;

    // The routine that resets the camera when the shown skill has ended.
    Routine? co;

    protected override void OnDisabled()
    {
        co?.Stop();
        co = null;
        hsc.OrNull()?.RecoveryUnitCamera();
        HeroChangeGo.OrNull()?.RecoveryUnitCamera();
        swrc.OrNull()?.EnableSwipe();
    }

    public void setSkillInfo() => Log.Info("setSkillInfo");

    public void actionSkill()
    {
        if (this.Bound<rk.HeroSkill>() is not { } skill || FindModel() is not { } model || !heroUnitRoot.Alive())
            return;
        var isFirstChoice = HeroInitGo.Alive();
        if (!isFirstChoice && !KBattleScript.s_instance.Alive())
        {
            Log.Error("No Battle Instance");
            return;
        }
        swrc = heroUnitRoot.Object.GetComponent<SwipeRotateController>();
        swrc.OrNull()?.RecoverySwipe();
        var view = isFirstChoice ? KBattleScript.SetSimulObject2(heroUnitRoot, model, skill.HERO_IDX, skill.SKILL_IDX)
            : KBattleScript.s_instance!.SetSimulObject(heroUnitRoot, model, skill.HERO_IDX, skill.SKILL_IDX);
        HeroCameraScreen? screen = isFirstChoice ? hsc : HeroChangeGo;
        if (!screen.Alive())
            return;
        if (view.Position != default)   // If no position is defined, the camera stays where it is.
            screen.DoSkillUnitCamera(view.Position, view.Rotation);
        if (co is not { IsRunning: true })
            co = StartRoutine(AwaitEnd(screen));
    }

    ZManagedUnitGameObject? FindModel()
    {
        ZManagedUnitGameObject? model = null;
        if (HeroSkillGo.Alive() && HeroSkillGo2.Alive())
        {
            Take(HeroSkillGo.GetZManagedUnitGameObject(), HeroSkillGo.heroUnitRoot);
            Take(HeroSkillGo2.GetZManagedUnitGameObject(), HeroSkillGo2.heroUnitRoot);
        }
        if (HeroChangeGo.Alive())
            (model, heroUnitRoot) = (HeroChangeGo.GetZManagedUnitGameObject(), HeroChangeGo.heroUnitRoot.OrNull()?.Transform);
        if (HeroInitGo.Alive())
            (model, heroUnitRoot) = (HeroInitGo.GetZManagedUnitGameObject(), HeroInitGo.heroUnitRoot.OrNull()?.Transform);
        return model;

        void Take(ZManagedUnitGameObject? found, SceneObject? root)
        {
            if (found != null)
                (model, heroUnitRoot) = (found, root.OrNull()?.Transform);
        }
    }

    IEnumerator AwaitEnd(HeroCameraScreen screen)
    {
        while (!KBattleScript.IsSimulateEnd())
            yield return null;
        screen.OrNull()?.RecoveryUnitCamera();
        swrc.OrNull()?.EnableSwipe();
    }
}
