using System.Text;
using vq;

namespace Larkfield;

// Idle animations in towns, sitting and emotions. The client only requests them; the server plays them for all players.
public partial class KBattleScript
{
    // Emotion animations are named "Emotion_2", "Emotion_3" and so on, and idle animations "Idle_2" to "Idle_4".
    const int FirstEmotion = 2, LastIdle = 4;

    /// <summary>Game time of the hero's last activity. The time until an idle animation counts from here.</summary>
    public double lastUnitActiveTime = double.MaxValue;

    /// <summary>Whether an idle animation was requested. The hero's next step then interrupts it.</summary>
    public static bool isSetIdleAnimation;

    // Whether the hero was last told to sit down, not to stand up.
    bool idleSitting;

    public void ResetIdle(float lockTime) => lastUnitActiveTime = Clock.GameTime + lockTime;

    static ZManagedGameObjectBase.IdleAnimState IdleStateOf(ZUnitObject unit) => unit.mgoUnit.GetIdleAnimState(0);
    static bool IsSeated(ZUnitObject unit) => IdleStateOf(unit) == ZManagedGameObjectBase.IdleAnimState.SITTING;

    public void CheckUnitIdle(ZUnitObject? u)
    {
        if (getUnitAnimType != "town" || u == null || u.mgoUnit.IsRiding() || !u.mgoUnit.IsRealized)
            return;
        if (u.mgoUnit.animConfig is not { } model || Clock.GameTime - lastUnitActiveTime < model.idleTime)
            return;
        lastUnitActiveTime = Clock.GameTime;
        if (IsSeated(u))
        {
            Log.Info("SITTING");
            return;
        }
        Log.Info("IDLE " + EmotionCount(u));
        var state = $"Idle_{Random.Shared.Next(FirstEmotion, LastIdle + 1)}";
        Log.Info(state);
        setIdleAnimation(state, 0);
    }

    static int EmotionCount(ZUnitObject unit) => unit.mgoUnit.animConfig?.emotionDurations.Length ?? 0;

    /// <summary>Plays the emotion with the number `key`. The first one has the number 2. If `key` is "Sit", the hero
    /// sits down or stands up instead.</summary>
    public void SetIdleEmotion(string key)
    {
        if (getCurrentUnitObject() is not { } hero)
            return;
        if (key == "Sit")
        {
            lastUnitActiveTime = Clock.GameTime;
            idleSitting = !IsSeated(hero);
            setIdleAnimation(idleSitting ? "Sit_Start" : "Sit_End", 0);
        }
        else if (int.TryParse(key, out var number))
        {
            lastUnitActiveTime = Clock.GameTime;
            if (number < FirstEmotion || number - FirstEmotion >= EmotionCount(hero))
                return;
            hero.mgoUnit.SetRideAsync(0, null);
            setIdleAnimation($"Emotion_{number}", 0);
        }
        Send(new CMsgStop());
    }

    /// <summary>Asks the server to play an animation state on the hero. The animation plays at its own length; `dur` is
    /// ignored.</summary>
    public void setIdleAnimation(string stateName, float dur)
    {
        if (Tables == null || !Tables.animStatesString.TryGetValue(stateName, out var stateId))
            return;
        Log.Info(stateName + " send");
        SendIdleAnimation(stateId, 0);
    }

    public void SendIdleAnimation(uint stateId, float dur)
    {
        if (getCurrentUnitObject() is not { } hero)
            return;
        isSetIdleAnimation = true;
        Send(new CMsgAnimState { ObjId = hero.x.ObjId, State = (byte)stateId, Duration = (uint)(dur * 1000) });
    }

    /// <summary>Returns one text for each object, for debugging. If `unit` isn't empty, only for units whose name
    /// contains one of the strings in `unit`. All texts are empty, because `ZObject.Dump` writes nothing.</summary>
    public IEnumerable<string> DumpString(HashSet<string> unit, HashSet<string> filter)
    {
        foreach (var o in data.vobjects.Values)
        {
            if (unit.Count > 0 && !(o is ZUnitObject { x.Name: { } name } && unit.Any(name.Contains)))
                continue;
            var text = new StringBuilder();
            o.Dump(text, filter);
            yield return text.ToString();
        }
    }
}
