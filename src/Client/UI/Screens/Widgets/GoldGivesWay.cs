namespace Larkfield;

/// <summary>Makes a golden button blue while something else on the screen is the way on, or while what it opens is
/// closed.</summary>
public class GoldGivesWay : Component
{
    public enum Way { Story, Dice }

    const float LookEvery = 0.25f;

    public Way to;

    /// <summary>The opening hours in the table TIME_CONDITION. Empty if it is always open.</summary>
    public string timeKey = "";
    bool isBlue;

    bool IsOtherWayOpen => to == Way.Story ? StoryGoesOnController.IsStoryElsewhere : DiceRewardManager.HasOffers;

    /// <summary>Whether the button would only refuse now.</summary>
    protected virtual bool IsClosed => timeKey != "" && !TimerUtil.CheckKey(timeKey);

    protected override void OnEnabled()
    {
        ChooseColour();
        CallRepeatedly(nameof(ChooseColour), LookEvery, LookEvery);
    }

    protected override void OnDisabled() => CancelCalls(nameof(ChooseColour));

    public virtual void ChooseColour()
    {
        if (isBlue == (IsOtherWayOpen || IsClosed) || GetComponent<Button>() is not { target: Sprite face } button)
            return;
        isBlue = !isBlue;
        var name = isBlue ? "ButtonBlue" : "ButtonGold";
        (face.spriteName, button.hoverSprite, button.pressedSprite) = (name, name + "Over", name + "Pressed");
        foreach (var label in Object.GetComponentsBelow<Label>(includeInactive: true))
        {
            label.color = Look.Color(isBlue ? "parchment" : "umber");
            label.effectColor = Look.Color(isBlue ? "night/55" : "cream+40/45");
        }
    }
}
