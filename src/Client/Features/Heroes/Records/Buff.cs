namespace rk;

public partial class Buff
{
    public string BUFF_DESCRIPTION => Talent.Fill(INFO, [$"{STAT_VALUE}", $"{DURATION}"]);
}
