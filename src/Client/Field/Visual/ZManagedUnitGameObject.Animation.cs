namespace Larkfield;

// Walk speed, and the visibility of weapons during certain animations.
public partial class ZManagedUnitGameObject
{
    /// <summary>Adjusts the walk animation to a speed in millimetres per second.</summary>
    public virtual void SetWalkSpeed(int speed)
    {
        walkSpeed = speed;
        var riding = rideObject.Alive() && rideAnimator.Alive();
        var reference = riding ? animRideWalkSpeed : animWalkSpeed;
        var vertical = reference != 0 ? speed / 1000f / reference : 0;
        if (riding)
            rideAnimator!.SetFloat(MotiveConst.ANIM_FLOAT_VERTICAL, vertical);
        SetAnimFloat(MotiveConst.ANIM_FLOAT_VERTICAL, vertical, 0);
        if (!riding && reference != 0 && KBattleScript.isSetIdleAnimation)
            SetAnimLocomotionInstant();
        KBattleScript.isSetIdleAnimation = false;
    }

    public override void SetAnimState(int state)
    {
        base.SetAnimState(state);
        HideWeaponIn(state);
    }

    public override void SetAnimLocomotionInstant()
    {
        base.SetAnimLocomotionInstant();
        HideWeaponIn(MotiveConst.ANIM_STATE_LOCOMOTION);
    }

    void HideWeaponIn(int state)
        => unitMakerInstance.OrNull()?.SetAlwaysHide(LocalSettingScript.hideWeaponStates?.Contains(state) == true);

    public override void SetAnimFloat(int key, float value, float damp, float delay)
    {
        base.SetAnimFloat(key, value, damp, delay);
        if (key == MotiveConst.ANIM_FLOAT_BATTLE_MODE)
            SetAlwaysShow(value > 0);
    }

    public void SetAlwayHideWeapon(bool flag) => unitMakerInstance.OrNull()?.SetRealAlwaysHide(flag);
    public void SetAlwaysShow(bool flag) => unitMakerInstance.OrNull()?.SetAlwaysShow(flag);

    /// <summary>Permanently stops the unit from changing to another animation, even if `flag` is false.</summary>
    public void SetDisableAnimation(bool flag) => disableAnimation = true;

    // Sets a parameter of the animator directly. The value is lost when the model is rebuilt.
    public void SetBlendAnim(string key, float value) => animator.OrNull()?.SetFloat(key, value);
    public void SetBlendAnim_Ride(string key, float value) => rideAnimator.OrNull()?.SetFloat(key, value);
    public float GetBlendAnim(string key) => animator.OrNull()?.GetFloat(key) ?? 0;
    public float GetBlendAnim_Ride(string key) => rideAnimator.OrNull()?.GetFloat(key) ?? 0;

    /// <summary>Plays one of the model's own sounds, such as an NPC's "Greeting".</summary>
    public void Play(string key) => animator.OrNull()?.GetComponent<VLSoundControl>().OrNull()?.Play(key);
}
