namespace Larkfield;

// Animations of the models. Hero, pet and mount play one when the player clicks a button; the hero also plays one after
// some time without input.
public partial class StyleShopController
{
    const string Speed = "Vertical";

    public SceneObject?[] HeroEmotionFx = [];
    public SceneObject? PetEmotionFx, RideEmotionFx;

    /// <summary>The id of the animation state that was set last; 0 for none.</summary>
    [State] public uint lastState;
    [State] public double lastUnitActiveTime = double.MaxValue;

    ZManagedUnitGameObject? Hero => HeroManagedUnit.OrNull()?.managedUnitGO;
    ZManagedUnitGameObject? Pet => HeroManagedUnit.OrNull()?.managedPetUnitGO;

    protected override void OnUpdate()
    {
        if (Hero is not { IsRealized: true, animConfig: { } model } hero || hero.IsRiding()
            || Clock.GameTime - lastUnitActiveTime < model.idleTime)
            return;
        lastUnitActiveTime = Clock.GameTime;
        if (hero.GetIdleAnimState(0) == ZManagedGameObjectBase.IdleAnimState.SITTING)
            return;
        setIdleAnimation($"Idle_{Random.Shared.Next(2, 5)}", hero);
        HeroEmotionFx.Show(false);
    }

    // Plays an animation on the model. Calling this again with the same name stops the animation.
    void setIdleAnimation(string name, ZManagedUnitGameObject model)
    {
        if (BattleProvider.Current is not { } battle || !battle.animStatesString.TryGetValue(name, out var id))
            return;
        lastState = id == lastState ? 0 : id;
        model.SetAnimState(lastState == 0 ? 0 : battle.animStates[id]);
    }

    public void emotionClick_hero(string key, SceneObject? fx)
    {
        if (Hero is not { } hero)
            return;
        var isSeated = hero.GetIdleAnimState(0) == ZManagedGameObjectBase.IdleAnimState.SITTING;
        var state = key == "Sit" ? isSeated ? "Sit_End" : "Sit_Start" : "";
        if (int.TryParse(key, out var number))
        {
            if (number < 2)
                return;
            state = $"Emotion_{number}";
        }
        if (hero.IsRiding() && colCtrl.Alive())
        {
            colCtrl.UnRide();
            lastState = 0;
        }
        lastUnitActiveTime = Clock.GameTime;
        setIdleAnimation(state, hero);
        ClearHeroAndRideEmotionFx(fx);
        Switch(fx);
    }

    public void emotionClick_pet()
    {
        if (Pet is not { } pet || HeroManagedUnit!.CurrentPet == null)
        {
            PopupManager.ToastAlert(L.T("펫을 장착하지 않았습니다."), "ToastAlertPopup", 2);
            return;
        }
        lastUnitActiveTime = Clock.GameTime;
        pet.SetBlendAnim(Speed, pet.GetBlendAnim(Speed) > 0 ? 0 : 1);
        Switch(PetEmotionFx);
    }

    public void emotionClick_ride()
    {
        if (hec.OrNull()?.collection_controller is not { } collection || !collection.Alive() || !collection.HasRide())
            return;
        if (Hero?.IsRiding() == true)
            MoveRide();
        else
        {
            collection.Ride();
            if (Hero is { IsRealized: false } hero)
                hero.AddOnRealizedChanged(MoveRide);
            else
                MoveRide();
        }
        HeroEmotionFx.Show(false);
        Switch(RideEmotionFx);
    }

    void MoveRide() => VLUtil.Invoke2(this, () =>
    {
        lastUnitActiveTime = Clock.GameTime;
        var speed = Hero?.GetBlendAnim_Ride(Speed) > 0 ? 0 : 1;
        Hero?.SetBlendAnim(Speed, speed);
        Hero?.SetBlendAnim_Ride(Speed, speed);
    }, 0.1f, "");

    public void ClearHeroAndRideEmotionFx(SceneObject? me)
    {
        foreach (var fx in HeroEmotionFx)
            if (!ReferenceEquals(fx, me))
                fx.OrNull()?.SetActive(false);
        RideEmotionFx.OrNull()?.SetActive(false);
    }

    static void Switch(SceneObject? fx) => fx.OrNull()?.SetActive(!fx!.ActiveSelf);

    void EndEmotions()
    {
        ClearHeroAndRideEmotionFx(null);
        PetEmotionFx.OrNull()?.SetActive(false);
        lastUnitActiveTime = Clock.GameTime;
        Hero?.SetBlendAnim(Speed, 0);
        Hero?.SetBlendAnim_Ride(Speed, 0);
        Pet?.SetBlendAnim(Speed, 0);
    }
}
