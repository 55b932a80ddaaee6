namespace Larkfield;

/// <summary>Plays a sound on a UI event of its object.</summary>
public class UIPlayGroupSound : Component
{
    public enum Trigger { OnClick, OnMouseOver, OnMouseOut, OnPress, OnRelease, Custom, WhenEnabled, WhenDisabled }

    public string m_AudioName = "";

    /// <summary>The event that plays the sound. With `Custom`, it only plays when code calls `Play`.</summary>
    public Trigger trigger;
    public float volume = 1, pitch = 1;
    bool mIsOver;

    /// <summary>Whether the sound may play. False on a disabled button.</summary>
    public bool canPlay => Enabled && Object.GetComponent<Button>() is null or { isEnabled: true };

    public void OnHover(bool isOver) => Follow(isOver, Trigger.OnMouseOver, Trigger.OnMouseOut);
    public void OnPress(bool isPressed) => Follow(isPressed, Trigger.OnPress, Trigger.OnRelease);

    // Plays the sound for the start or the end of hovering or pressing.
    void Follow(bool on, Trigger begin, Trigger end)
    {
        if (trigger == begin)
        {
            if (on == mIsOver)
                return;
            mIsOver = on;
        }
        if (canPlay && trigger == (on ? begin : end))
            Play();
    }

    public void OnClick()
    {
        if (canPlay && trigger == Trigger.OnClick)
            Play();
    }

    public void OnSelect(bool isSelected)
    {
        if (canPlay && !isSelected)
            OnHover(false);
    }

    protected override void OnEnabled()
    {
        if (trigger == Trigger.WhenEnabled)
            Play();
    }

    protected override void OnDisabled()
    {
        if (trigger == Trigger.WhenDisabled)
            Play();
    }

    public void Play() => SoundGroups.Play(m_AudioName, volume, pitch);
}
