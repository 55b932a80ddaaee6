using System.Net;
using System.Security.Cryptography;
using SQLitePCL;

namespace Larkfield.Tests.StaticData;

/// <summary>Tests loading the static data from beginning to end: the server names the database, and the client
/// downloads it, verifies it and fills its tables.</summary>
public sealed class LoadTests : StaticDataTest
{
    const string FailureText = "리소스를 읽어 오는 중 오류가 발생하여 재시작합니다.";

    readonly TestWorld world = new();
    readonly string savePath = VLAssetBundleManager.AssetBundleSavePath, baseUrl = VLAssetBundleManager.DefaultBaseURL;

    public LoadTests()
    {
        VLAssetBundleManager.AssetBundleSavePath = Path.Combine(Folder, "data");
        VLAssetBundleManager.DefaultBaseURL = world.Server.ContentAddress;
        Cert.connectCert = File.ReadAllBytes(world.Server.CertificateFile);
        var address = IPEndPoint.Parse(world.Server.ProxyAddress);
        bool? connected = null;
        MainDataManager.instance!.Connect(address.Address.ToString(), address.Port, (success, _) => connected = success);
        StepUntil(() => connected != null);
        Assert.True(connected);
    }

    public override void Dispose()
    {
        Session.vsession?.Disconnect();
        Session.vsession = null;
        MainDataManager.socketManager?.Close();
        MainDataManager.socketManager = null;
        (VLAssetBundleManager.AssetBundleSavePath, VLAssetBundleManager.DefaultBaseURL) = (savePath, baseUrl);
        base.Dispose();
        world.Dispose();
    }

    string Publish(byte[] database, byte[]? served = null)
    {
        var hash = Convert.ToHexStringLower(SHA256.HashData(database));
        var folder = Directory.CreateDirectory(Path.Combine(world.Content, "resource"));
        foreach (var old in folder.GetFiles())
            old.Delete();
        File.WriteAllBytes(Path.Combine(folder.FullName, hash), served ?? database);
        return hash;
    }

    // Runs frames until loading has ended. Returns true if the callback ran, false if the failure message appeared.
    bool Run(Action? onDone = null, Action? onFrame = null)
    {
        var done = false;
        MainDataProvider.init(() =>
        {
            onDone?.Invoke();
            done = true;
        }, true);
        StepUntil(() =>
        {
            onFrame?.Invoke();
            return Volatile.Read(ref done) || Logged(FailureText);
        });
        return done;
    }

    bool Logged(string text) => LogLines.Any(l => l.Text == text);

    // Returns the number of downloads since it was last called.
    int Downloads()
    {
        var count = LogLines.Count(l => l.Text.StartsWith("GetURLResourceSQLite", StringComparison.Ordinal));
        LogLines.Clear();
        return count;
    }

    string[] Files() => [.. Directory.GetFiles(VLAssetBundleManager.AssetBundleSavePath).Select(f => Path.GetFileName(f))];

    [Fact]
    public void The_database_comes_once_and_while_frames_go_on()
    {
        var basic = new SceneObject("Basic");
        var hash = Publish(Database("ITEM: ITEM_IDX,ITEM_NAME; 7,등불", "SETTING: SETTING_KEY,SETTING_VALUE; CHAT_MAX_LENGTH,77"));
        var (thread, frames, fiftyFrames) = (0, 0, new TaskCompletionSource());
        world.Server.Switches.Next(new() { Method = $"/content/resource/{hash}", After = fiftyFrames.Task });
        Assert.True(Run(() =>
        {
            // The loading sets this value last, so all other data must already be there.
            Assert.Equal(77, SettingProvider.GlobalSetting.CHAT_MAX_LENGTH);
            thread = Environment.CurrentManagedThreadId;
        }, onFrame: () =>
        {
            if (++frames == 50)
                fiftyFrames.SetResult();
        }));
        Assert.NotEqual(Environment.CurrentManagedThreadId, thread);
        Assert.False(basic.ActiveSelf);
        Assert.Equal("등불", MainDataProvider.getItemProvider()!.getInfo(7)!.ITEM_NAME);
        Assert.Equal([hash + ".db"], Files());
        Assert.Equal(1, Downloads());

        Assert.True(Run());
        Assert.Equal(0, Downloads());
    }

    [Fact]
    public void A_new_database_replaces_the_old_one()
    {
        Publish(Database("SETTING: SETTING_KEY,SETTING_VALUE; CHAT_MAX_LENGTH,50"));
        Assert.True(Run());
        var hash = Publish(Database("SETTING: SETTING_KEY,SETTING_VALUE; CHAT_MAX_LENGTH,60"));
        Assert.True(Run());
        Assert.Equal(60, SettingProvider.GlobalSetting.CHAT_MAX_LENGTH);
        Assert.Equal([hash + ".db"], Files());
    }

    [Fact]
    public void A_damaged_file_costs_one_download()
    {
        var hash = Publish(Database());
        Run();
        Downloads();
        DataProvider.Clear();
        var path = Path.Combine(VLAssetBundleManager.AssetBundleSavePath, hash + ".db");
        var bytes = File.ReadAllBytes(path);
        bytes[^1] ^= 1;
        File.WriteAllBytes(path, bytes);
        Assert.True(Run());
        Assert.Equal(1, Downloads());
        Assert.True(VLAssetBundleManager.CheckFile(path, hash, false));
    }

    [Fact]
    public void Wrong_content_from_the_server_ends_in_the_popup_and_leaves_no_file()
    {
        Publish(Database(), served: [1, 2, 3]);
        Assert.False(Run());
        Assert.Equal(3, Downloads());
        Assert.Empty(Files());
    }

    // The table GUID has no rows, so the battle tables can't be loaded. This must not stop the other tables from
    // loading.
    [Fact]
    public void A_broken_table_and_a_bad_setting_cost_only_themselves()
    {
        var path = Path.Combine(Folder, "broken.db");
        File.WriteAllBytes(path,
            Database("HERO: HERO_IDX; 101", "TITLE: TITLE_IDX,TITLE_NAME; 4,새벽지기", "BUFF: BUFF_IDX,STAT_IDX; 1,33",
            "SETTING: SETTING_KEY,SETTING_VALUE; CHAT_MAX_LENGTH,lang; GUILD_MAX_MEMBER,33",
            "STAGE: STAGE_IDX,FIELD_TYPE; 3,LOBBY",
            "COMMUNITY: NPC_IDX,COMMUNITY_KEY; 5,SMITH", "GUILD_SKILL: SKILL_IDX; 1", "DISPLAY_CONDITION: SYSTEM_TYPE; RUNE",
            "TIME_CONDITION: TIME_KEY,NOTICE_PREFAB; MARKET,Notice"));
        raw.sqlite3_open(path, out var db);
        raw.sqlite3_exec(db, "DROP TABLE HERO");
        db.Dispose();
        Publish(File.ReadAllBytes(path));

        Assert.True(Run());
        Assert.All(["no such table: HERO", "F_MOVE_SPEED", "SETTING KEY[CHAT_MAX_LENGTH] can't be \"lang\""],
            fault => Assert.Contains(Errors, text => text.Contains(fault)));
        Assert.Null(MainDataProvider.getHeroProvider()!.getInfo(101));
        Assert.Equal("새벽지기", MainDataProvider.getTitleProvider()!.getInfo("4")!.TITLE_NAME);
        // The load calculates these values last, so they show that it has continued after the errors above.
        Assert.Equal(33, SettingProvider.GlobalSetting.GUILD_MAX_MEMBER);
        Assert.NotNull(MainDataProvider.getStageProvider()!.getLobby());
        Assert.NotNull(MainDataProvider.getCommunityProvider()!.getInfoByKey("SMITH"));
        Assert.Single(MainDataProvider.getGuildSkillProvider()!.getGroupListByIdx(33));
        Assert.NotNull(MainDataProvider.getDisplayConditionProvider()!.getInfo("RUNE", 0));
        Step();
        Assert.Equal("MARKET", Assert.Single(MainDataManager.instance!.TimedKeys));
    }

    // The client uses the name in a file path and a URL, so it must reject anything that isn't a valid hash.
    [Theory]
    [InlineData("../../../../etc/passwd")]
    [InlineData("")]
    [InlineData("ABCDEF0123456789ABCDEF0123456789ABCDEF0123456789ABCDEF0123456789")]
    public void A_name_that_is_no_digest_is_refused(string name)
    {
        world.Server.Switches.Next(new()
        {
            Method = "resource.get_resource_info2", Body = $$$"""{"Err":null,"Value":{"_0":"{{{name}}}"}}"""
        });
        Assert.False(Run());
        Assert.Equal(0, Downloads());
    }

    [Fact]
    public void An_error_reply_hides_the_indicator_and_ends_the_load()
    {
        var indicator = new SceneObject("Indicator").AddComponent<LoadingIndicatorController>();
        LoadingIndicatorController.s_instance = indicator;
        world.Server.Switches.Next(new() { Method = "resource.get_resource_info2", ErrorCode = 5 });
        MainDataProvider.init(() => Assert.Fail("must not go on"), true);
        StepUntil(() => !indicator.Object.ActiveSelf);
        Assert.Equal(0, Downloads());
        LoadingIndicatorController.s_instance = null;
    }

    [Fact]
    public void A_return_to_the_title_during_the_load_ends_it()
    {
        var hash = Publish(Database());
        var returned = new TaskCompletionSource();
        world.Server.Switches.Next(new() { Method = $"/content/resource/{hash}", After = returned.Task });
        var calls = 0;
        MainDataProvider.init(() => calls += 100, true);
        StepUntil(() => Logged("======> " + hash));
        MainDataProvider.Clear();
        returned.SetResult();
        Assert.Null(MainDataProvider.getItemProvider());
        Root.Destroy();
        new SceneObject("Next").AddComponent<MainDataProvider>();
        Assert.True(Run(() => calls++));
        Assert.Equal(1, calls);
    }

    [Fact]
    public void Script_types_are_registered_again_after_a_return_to_the_title_only()
    {
        Publish(Database());
        Run();
        Assert.All(RkTypes.maps.Values, type => Assert.NotNull(Seen(type)));
        Assert.NotNull(Seen(typeof(ItemProvider)));
        var first = Seen(typeof(rk.Item));
        Run();
        Assert.Same(first, Seen(typeof(rk.Item)));
        MainDataProvider.Clear();
        Root.Destroy();
        new SceneObject("Next").AddComponent<MainDataProvider>();
        Run();
        Assert.NotSame(first, Seen(typeof(rk.Item)));

        static object? Seen(Type type) => MainDataManager.SimpleLUADes.Find(type);
    }
}
