using Larkfield;

namespace rk;

public partial class Dialogue
{
    public string? DP_TITLE => TITLE;

    public Dialogue clone() => (Dialogue)MemberwiseClone();

    /// <summary>Returns a copy for the dialogue window, with the placeholders replaced by the names of the player and
    /// the main hero, and by the hero's portrait.</summary>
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
