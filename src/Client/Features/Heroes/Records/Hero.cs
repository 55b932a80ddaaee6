using System.Globalization;

namespace rk;

public partial class Hero
{
    // How strong the hero class is in each stat, from 0 to 1. Progress bars show these values.
    public float STAT_PROGRESS_1 => Progress(0);
    public float STAT_PROGRESS_2 => Progress(1);
    public float STAT_PROGRESS_3 => Progress(2);
    public float STAT_PROGRESS_4 => Progress(3);
    public float STAT_PROGRESS_5 => Progress(4);

    float Progress(int which)
    {
        statProgressList ??= (STAT_PROGRESS ?? "").Split(',');
        if (which < statProgressList.Length
            && float.TryParse(statProgressList[which], CultureInfo.InvariantCulture, out var percent))
            return percent / 100;
        Log.Error("Stat Progress Error");
        return 0;
    }
}
