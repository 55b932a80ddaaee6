using Larkfield.LocalWorld;
using Larkfield.Tests.Social;
using RC;

namespace Larkfield.Tests.Guilds;

/// The guild's screens by clicks, with another player who acts by calls. Pictures go to build/pictures.
public sealed class GuildPlayTests : CompanyPlayTest
{
    const string Root = "UI Root (Guild)/", Home = Root + "Own/Home/", Finder = Root + "None/Finder/";

    static GuildDataManager Guilds => MainDataManager.getGuildDataManager()!;

    void Tap(string path)
    {
        PlayUntil(() => Shown(path) != null, path);
        Play(0.3);
        Click(path);
        Play(0.5);
    }

    void Open(string path)
    {
        PopupManager.showPopup("GameMenu");
        Tap("GameMenu/Window/Folk/Entries/Guild");
        PlayUntil(() => Shown(path) != null, path);
        Play(0.5);
    }

    [Fact]
    public void A_member_attends_donates_and_visits_the_town()
    {
        Enter("member");
        Open(Home + "Info");
        Picture("guild-info");
        Tap(Home + "Info/Right/Attendance/Own/Open/Attend");
        Tap("NormalAlertPopup/Body/Window/Ok");
        PlayUntil(() => !Guilds.isAttendancable(), "attendance");
        Tap(Home + "Info/Left/Donate");
        Picture("guild-donation");
        Tap("GuildDonationPopup/Window/Close");
        Tap(Home + "MembersTab");
        Picture("guild-members");
        Tap(Home + "Members/List/View/Grid/GuildMemberSlot");
        Picture("guild-member");
        Tap("GuildMemberInfoPopup/Window/Close");
        Tap(Home + "InfoTab");
        Tap(Home + "Info/Town");
        PlayUntil(() => MainDataManager.areaNpcMgr!.CURRENT_STAGE?.STAGE_TYPE == "GUILD_TOWN" && IsInField, "town");
        Play(2);
        Picture("guild-town");
    }
}
