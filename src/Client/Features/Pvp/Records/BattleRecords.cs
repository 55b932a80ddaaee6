using Larkfield;

namespace rk;

public partial class PointChangeInfo
{
    public string DP_CHANGE => Change > 0 ? $"+{Change}" : $"{Change}";
    public string COLOR_FOR_CHANGE => Change switch { > 0 => "PLUS", < 0 => "MINUS", _ => "ZERO" };
    public string DP_POINT_TYPE => CostUtil.getCostTypeName(PointType);
}

public partial class PvpUserEquip
{
    // The maximum level of a piece of equipment on the PvP battlefield. The sliders are full at this level.
    const float Highest = 4;

    public float WEAPON_SLIDER_VALUE => WEAPON / Highest;
    public float BODY_SLIDER_VALUE => BODY / Highest;
    public float HAND_SLIDER_VALUE => HAND / Highest;
    public float LEG_SLIDER_VALUE => LEG / Highest;

    /// <summary>Whether the equipment in this slot has reached its maximum level. An upgrade used on it would be
    /// lost.</summary>
    public bool IsFull(string slot)
        => slot switch { "WEAPON" => WEAPON, "BODY" => BODY, "HAND" => HAND, "LEG" => LEG, _ => 0 } >= Highest;
}

/// <summary>The rewards of a PvP mode for a win, draw or defeat.</summary>
public class PvpReward
{
    public string? type;
    public List<Reward> reward_list = [];
}
