namespace rk;

public partial class Monster
{
    public bool IS_BOSS => MOB_TYPE is "BOSS" or "FIELDBOSS";
}
