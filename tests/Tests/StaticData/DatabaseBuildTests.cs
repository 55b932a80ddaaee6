using System.Text;
using Larkfield.ContentBuilder;

namespace Larkfield.Tests.StaticData;

public sealed class DatabaseBuildTests : StaticDataTest
{
    // Returns the game's own tables.
    static SourceFile[] Content()
    {
        var folder = new DirectoryInfo(AppContext.BaseDirectory);
        while (!Directory.Exists(Path.Combine(folder.FullName, "content", DatabaseBuild.Folder)))
            folder = folder.Parent!;
        var content = Path.Combine(folder.FullName, "content");
        return [.. Directory.GetFiles(Path.Combine(content, DatabaseBuild.Folder), "*.csv", SearchOption.AllDirectories).Order()
            .Select(path => new SourceFile(Path.GetRelativePath(content, path), File.ReadAllBytes(path)))];
    }

    [Fact]
    public void The_games_own_tables_are_sound_build_alike_and_load()
    {
        var problems = new List<Problem>();
        var first = DatabaseBuild.Make(Content(), problems.Add);
        Assert.Empty(problems);
        Assert.Equal(first, DatabaseBuild.Make(Content(), problems.Add));

        LoadFile(first);
        Assert.Empty(Errors);
        Assert.Equal(92, DataProvider.QueryScalarInt("SELECT count(*) FROM sqlite_master WHERE type = 'table'"));
        var hero = MainDataProvider.getHeroProvider()!.getInfo(101)!;
        Assert.Equal(101, MainDataProvider.getItemProvider()!.getInfo(hero.DEFAULT_WEAPON_IDX)!.OWN_HERO_IDX);
        Assert.Equal("LOBBY", MainDataProvider.getStageProvider()!.getInfo(1)!.FIELD_TYPE);
        Assert.Equal(32400, SettingProvider.GlobalSetting.SERVER_TIME_ZONE);
    }

    // Otherwise players who are signed in while new content is built see and hear other effects than the world means. If this
    // fails, add the names that were numbered last to the end of B_GOS.csv or B_PVS.csv.
    [Fact]
    public void New_content_leaves_the_numbers_of_assets_and_sounds_as_they_are()
    {
        var (assets, names) = Numbered();
        // The names of bosses' phases and the like are numbered with the sounds, but may change.
        var sounds = names.Where(name => name.All(c => char.IsAsciiLetterOrDigit(c) || c == '_')).ToList();
        var (newAssets, newNames) = Numbered(
            new("tables/A/B_FC.csv", "FIELD_NAME,CAMERA_CONFIG\nNewField,NewCamera"u8.ToArray()),
            new("tables/A/B_SKILL.csv", "SKILL_IDX,SKILL_MSG\n1,NewSound"u8.ToArray()));
        Assert.Equal([.. assets, BattleTables.KeyOf("NewCamera")], newAssets);
        Assert.Equal([.. sounds, "NewSound"], newNames.Take(sounds.Count + 1));

        (string[] Assets, string[] Names) Numbered(params SourceFile[] more)
        {
            LoadFile(DatabaseBuild.Make([.. more, .. Content()], _ => { }));
            return (DataProvider.FastQueryStrings("SELECT * FROM B_GOS")!, DataProvider.FastQueryStrings("SELECT * FROM B_PVS")!)!;
        }
    }

    // The first text of each case contains table rows. ";" begins another row and "|" another table.
    [Theory]
    [InlineData("ITEM: ITEM_IDX,ITEM_NAM; 1,등불", "tables/ITEM.csv(1): ITEM has no column ITEM_NAM. Did you mean ITEM_NAME?")]
    [InlineData("ITEMS: ITEM_IDX; 1", "tables/ITEMS.csv(1): The game has no table ITEMS. Did you mean ITEM?")]
    [InlineData("ITEM: ITEM_IDX,ITEM_NAME; 1,등불; 2,기름, 한 병", "tables/ITEM.csv(3): This row has 3 cells for 2 columns")]
    [InlineData("ITEM: ITEM_IDX; 1; ; zwei",
        "tables/ITEM.csv(4): ITEM_IDX should be a whole number or a name of GUID, not \"zwei\"")]
    [InlineData("COMMUNITY: NPC_IDX,FAVOR_ITEM_LIST; 0,ITEM:1",
        "tables/COMMUNITY.csv(2): FAVOR_ITEM_LIST should be a list of TYPE:IDX:POINT, not \"ITEM:1\"")]
    [InlineData("HERO_SKILL: SKILL_IDX,HERO_IDX; 0,7", "tables/HERO_SKILL.csv(2): HERO_IDX: there is no HERO with HERO_IDX 7")]
    [InlineData("REWARD: REWARD_TYPE,REWARD_VALUE; GLD,5; ITEM,5",
        "tables/REWARD.csv(3): REWARD_VALUE: there is no ITEM with ITEM_IDX 5")]
    [InlineData("STAGE_MONSTER: RESPAWN_TYPE; TIME; TIMES",
        "tables/STAGE_MONSTER.csv(3): RESPAWN_TYPE should be one of NONE, TIME, FIELDBOSS, not \"TIMES\"")]
    [InlineData("STAGE_MONSTER: SHOW_ALWAYS; N; yes", "tables/STAGE_MONSTER.csv(3): SHOW_ALWAYS should be one of Y, N, not \"yes\"")]
    [InlineData("USER_RESOURCE_TYPE: RESOURCE_TYPE; GLD|REWARD: REWARD_TYPE; ITEM; GLD; GDL", "tables/REWARD.csv(4): REWARD_TYPE should")]
    [InlineData("QUEST_CONDITION: CONDITION_TYPE; SOLD; SELLED", "tables/QUEST_CONDITION.csv(3): CONDITION_TYPE should")]
    [InlineData("SETTING: SETTING_KEY,SETTING_VALUE; CHAT_MAX_LENGTH,viel",
        "tables/SETTING.csv(2): SETTING KEY[CHAT_MAX_LENGTH] can't be \"viel\"")]
    [InlineData("SETTING: SETTING_KEY,SETTING_VALUE; TIERUP_STAT,ori*(TIER",
        "tables/SETTING.csv(2): \"ori*(TIER\" is no formula")]
    [InlineData("SETTING: SETTING_KEY; X", "tables/SETTING.csv(1): The game needs the setting ALCHEMY_COST, a list")]
    [InlineData("STAGE: STAGE_IDX; 0", "tables/STAGE.csv(1): The game needs a row with FIELD_TYPE LOBBY")]
    [InlineData("B_FS: FIELD_NAME,X; ,3.5", "tables/B_FS.csv(2): X should be a whole number that fits 32 bits, not \"3.5\"")]
    [InlineData("B_A: KIND,ID; STAT,1", "tables/B_A.csv(2): KIND should be one of STATE, FLOAT, INT, BOOL, TRIGGER")]
    [InlineData("B_A: KIND,ID; STATE,256", "tables/B_A.csv(2): ID should be a whole number that fits 8 bits")]
    [InlineData("B_A: KIND,ID,NAME; STATE,1,costarring; BOOL,1,liquid",
        "tables/B_A.csv(3): Animators can't tell liquid from costarring")]
    [InlineData("ITEM: ITEM_IDX; 1; 2; 1", "tables/ITEM.csv(4): Line 2 has the same ITEM_IDX")]
    [InlineData("GUID: GUKEY,GUIDX; HP,1|STAT_DEF: STAT_IDX; 2", "tables/STAT_DEF.csv(1): The game needs a row with STAT_IDX HP")]
    [InlineData("SETTING: SETTING_KEY,SETTING_VALUE; ARENA_POINT,(REWARD", "tables/SETTING.csv(2): \"(REWARD\" is no formula")]
    [InlineData("SETTING: SETTING_KEY,SETTING_VALUE; SORT_ORDER_ITEM_BASE,NEW",
        "tables/SETTING.csv(2): The list needs the entry SORT_ORDER_ITEM")]
    [InlineData("QUEST: QUEST_IDX,QUEST_ORDER; 7,3; 7,1", "tables/QUEST.csv(2): The steps of quest 7 should count from 1")]
    [InlineData("QUEST: QUEST_IDX,QUEST_ORDER; 7,1; 8,2|QUEST_CONDITION: QUEST_IDX,QUEST_ORDER; 7,2",
        "tables/QUEST_CONDITION.csv(2): QUEST_ORDER: there is no QUEST with QUEST_IDX, QUEST_ORDER 7, 2")]
    [InlineData(
        "STAGE: STAGE_IDX,FIELD_NAME; 1,Town|B_FS: FIELD_NAME,SPOT_NAME; Field,Gate|STAGE_MONSTER: STAGE_IDX,SPOT_NAME; 1,Gate",
        "tables/STAGE_MONSTER.csv(2): SPOT_NAME: the field Town of this stage has no spot Gate")]
    [InlineData("LEVEL_EXP: LVEXP_KEY,LEVEL; A,1; B,1; A,2", "tables/LEVEL_EXP.csv(4): The rows of A should lie together")]
    [InlineData("DROP_REWARD: DROP_REWARD_IDX,REWARD_VALUE; 1,7|STAGE_MONSTER: DROP_REWARD_IDX,DROP_ITEMS; 1,7; 1,7 8",
        "tables/STAGE_MONSTER.csv(3): DROP_ITEMS: nobody can get the item 8")]
    [InlineData("FIELDBOSS: SPAWN_AT; 2100; 970", "tables/FIELDBOSS.csv(3): SPAWN_AT should be a time of day")]
    [InlineData("DISPLAY_CONDITION: CHECK_TYPE,LOCKED_STRING; UNITLV,{1}레벨",
        "tables/DISPLAY_CONDITION.csv(2): LOCKED_STRING can have {0}")]
    public void A_fault_is_told_with_file_and_line(string tables, string problem)
        => Assert.Contains(Problems(tables.Split('|')), text => text.StartsWith(problem, StringComparison.Ordinal));

    [Fact]
    public void Tables_of_one_name_are_joined_and_a_key_may_stand_once_in_all_of_them()
    {
        static SourceFile Csv(string path, string text) => new($"tables/{path}.csv", Encoding.UTF8.GetBytes(text));
        SourceFile[] files =
        [
            Csv("World/GUID", "GUIDX,GUKEY\n3,C"), Csv("Items/GUID", "GUKEY,GUIDX\nB,2"), Csv("GUID", "GUKEY,GUIDX\nA,1"),
        ];
        LoadFile(DatabaseBuild.Make(files, _ => { }));
        Assert.Equal(["A1", "B2", "C3"], DataProvider.FastQueryStrings("SELECT GUKEY || GUIDX FROM GUID ORDER BY rowid"));

        var problems = new List<Problem>();
        DatabaseBuild.Make([.. files, Csv("Shops/GUID", "GUKEY,GUIDX,NOTE\nB,4,")], problems.Add);
        var told = problems.Select(problem => problem.ToString()).ToList();
        Assert.Contains("tables/Shops/GUID.csv(2): Line 2 of tables/Items/GUID.csv has the same GUKEY", told);
        Assert.Contains(told, text => text.StartsWith("tables/Shops/GUID.csv(1): GUID has no column NOTE"));
    }

    [Fact]
    public void A_heros_quest_is_given_by_the_hero()
        => Assert.Equal(["tables/QUEST.csv(3): NPC_IDX: there is no NPC with NPC_IDX 101"],
            Problems("HERO: HERO_IDX; 101", "QUEST: QUEST_TYPE,NPC_IDX; HERO,101; SUB,101")
                .Where(text => text.Contains("NPC_IDX")));

    // Compares the records with hand-written bytes in the format that the game reads.
    [Fact]
    public void Battle_records_are_bytes_with_numbers_for_names()
    {
        LoadFile(Database(
            "B_PVS: NAME; Pivot_Top",
            "B_FS: FIELD_NAME,SPOT_NAME,X,Y,Z,DAngle; F,Gate,1000,-2,3,-900",
            "B_FC: FIELD_NAME,MainSceneName,CAMERA_CONFIG,NPC_CAMERA,QMark; F,Yard,Cam,3:500:Cam:Cam:Big:Big,open:Mark",
            "B_SKILL: SKILL_IDX,SKILL_MSG; 5,Pivot_Head",
            "B_A: KIND,ID,NAME,TIME; BOOL,7,Loop,; STATE,1,Sit,0.5",
            "B_E: EFFECT_LIST_IDX,ASSETS; 2,Big Cam",
            "STAT_DEF: STAT_IDX; 12; 3"));
        byte[] I(int n) => BitConverter.GetBytes(n);
        byte[] S(string text) => [(byte)text.Length, .. Encoding.UTF8.GetBytes(text)];

        Assert.Equal([.. I(1000), .. I(-2), .. I(3), 0x7C, 0xFC], Blob("SELECT V FROM B_FS WHERE K = 'F' AND S = 'Gate'"));
        Assert.Equal([1, 1, .. S("Sit"), 0, 0, 0, 0x3F, 0, 0, 1, 7, .. S("Loop"), 0], Blob("SELECT V FROM B_A"));
        Assert.Equal([.. S("Yard"), 0, 1, 0, 1, 1, .. I(3), .. I(500), 1, 0, 1, 0, 2, 0, 2, 0, .. new byte[11], 1,
            .. S("open"), 3, 0],
            Blob("SELECT V FROM B_FC WHERE K = 'F'"));
        Assert.Equal([.. I(2), .. I(1)], Blob("SELECT V FROM B_E WHERE K = 2"));
        Assert.Equal([2, 0], Blob("SELECT V FROM B_SKILL WHERE K = 5")[15..17]);
        Assert.Equal(["Pivot_Top", "Pivot_Head"], DataProvider.FastQueryStrings("SELECT * FROM B_PVS"));
        Assert.All(DataProvider.FastQueryStrings("SELECT * FROM B_GOS"), key => Assert.Matches("^[0-9a-f]{32}$", key));
        Assert.Equal([12, 3], new GuidProvider().FastQueryInts("SELECT * FROM B_ST"));
    }

    [Fact]
    public void Portals_lead_to_spots_and_know_the_next_portals()
    {
        LoadFile(Database(
            "STAGE: STAGE_IDX,FIELD_NAME; 1,Town; 2,Field",
            "B_FS: FIELD_NAME,SPOT_NAME,X,Y; Town,Gate,0,9000; Town,Back,0,5000; Field,Way,0,-7000; Field,Start,3000,-3000",
            "NPC: NPC_IDX,STAGE_IDX,SPOT_NAME; 31,2,Start; 32,1,Back",
            "NPC_CONDITION: SEQ,NPC_IDX,STAGE_IDX,SPOT_NAME; 1,31,1,Gate; 2,32,2,Way",
            "B_MP: NPC_IDX; 31; 32"));
        var paths = System.Text.Json.JsonDocument.Parse(DataProvider.QueryScalarString("SELECT K FROM B_MP")!).RootElement;
        var portal = paths.GetProperty("Portals")[0];
        Assert.Equal((1, 31, 9000, 0), (portal.GetProperty("StageIndex").GetInt32(), portal.GetProperty("NPCIndex").GetInt32(),
            portal.GetProperty("Pos").GetProperty("Y").GetInt32(), portal.GetProperty("DropIndex").GetInt32()));
        var next = Assert.Single(paths.GetProperty("Drops")[0].GetProperty("Neighbor").EnumerateArray());
        Assert.Equal((1, 5000), (next.GetProperty("PortalIndex").GetInt32(), next.GetProperty("Distance").GetInt32()));
    }

    static byte[] Blob(string query) => DataProvider.QueryBlob(query)!;
}
