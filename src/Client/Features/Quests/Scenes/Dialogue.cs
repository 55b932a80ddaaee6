using Larkfield;

namespace rk;

public partial class Dialogue
{
    public string? DP_TITLE => TITLE;

    public Dialogue clone() => (Dialogue)MemberwiseClone();

    // The name of the captain for whom the hero fights in the current stage.
    static string Captain => MainDataProvider.getNpcProvider()?.getListByStage(KBattleScript.CurrentStageIdx)
        .Find(npc => npc.CAMP_ID > 0 && npc.CAMP_ID == KBattleScript.campId())?.NPC_NAME ?? L.T("우리 편 대장")!;

    /// <summary>Returns a copy for the dialogue window, with the placeholders replaced by the names of the player, the
    /// main hero and the captain of his side, and by the hero's portrait.</summary>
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

        string? Fill(string? text)
            => text?.Replace("<CID>", hero?.HERO_NAME_S).Replace("<PID>", player).Replace("<CAPTAIN>", Captain);
    }
}
