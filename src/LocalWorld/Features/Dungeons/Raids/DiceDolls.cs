using System.Text.Json;
using RC;

namespace Larkfield.LocalWorld;

/// <summary>Dolls roll the dice for loot two times out of three, and pass otherwise.</summary>
[DollRules]
static class DiceDolls
{
    static readonly DollRule[] Rules =
    [
        DollRule.On("DICE_REWARD", seconds: 4, (doll, push) => Answer(doll, push.StringValue)),
        DollRule.On("STAGE_DICE_RESULT", seconds: 5, (doll, push) =>
        {
            foreach (var dice in JsonSerializer.Deserialize<rk.DiceRewardToast[]>(push.StringValue2 ?? "[]", Json.Wire) ?? [])
                Answer(doll, dice.DICE_KEY);
        }),
    ];

    static void Answer(DollHand doll, string? key)
    {
        if (doll.Chance.Next(3) == 0)
            doll.Call<user.giveup_dice_res>(key);
        else
            doll.Call<user.do_dice_res>(key);
    }
}
