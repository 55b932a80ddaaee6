namespace Larkfield;

// A stand-in for what the quest list's own file will bring.

public partial class DefaultQuestController : Component
{
    public rk.UserQuest? main_quest;
    public bool IS_FOCUSED() => false;
}
