using Larkfield;

namespace rk;

public partial class Dialogue
{
    public string? DP_TITLE => TITLE;

    public Dialogue clone() => (Dialogue)MemberwiseClone();

    /// <summary>Makes a copy for the window, with the names of the player and of the main hero, and the portrait of
    /// that hero.</summary>
    public Dialogue Told(bool withPortrait)
    {
        var line = clone();
        var hero = MainDataManager.getUnitDataManager()?.getMainUnit()?.HERO;
        if (withPortrait)
            line.FACE_SPRITE = FACE_SPRITE?.Replace("<HERO_IMG_SPRITE>", hero?.HERO_IMG_SPRITE?.Split(',')[0]);
        var player = MainDataManager.getUserInfoDataManager()?.getUserInfo()?.USER_NAME;
        line.DIALOGUE = Fill(DIALOGUE);
        line.TITLE = Fill(TITLE);
        return line;

        string? Fill(string? text) => text?.Replace("<CID>", hero?.HERO_NAME_S).Replace("<PID>", player);
    }
}
