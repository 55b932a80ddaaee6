namespace Larkfield.Tests.StaticData;

/// <summary>Tests the static data's database connection and the lookups of small tables.</summary>
public sealed class StoreTests : StaticDataTest
{
    // If the database is damaged, a query must fail instead of returning only some of the rows.
    [Fact]
    public void Damage_found_while_reading_fails_the_query()
    {
        var database = Database(
            "TITLE: TITLE_IDX,TITLE_NAME\n" + string.Join('\n', Enumerable.Range(1, 2000).Select(i => $"{i},이름 {i}")));
        LoadFile(database);
        Assert.Equal(2000, MainDataProvider.getTitleProvider()!.getList().Count);
        var pages = Enumerable.Range(0, database.Length / 4096)
            .Where(i => database.AsSpan(i * 4096, 4096).IndexOf("이름 1500"u8) >= 0);
        database.AsSpan(pages.First() * 4096, 64).Fill(0xFF);
        LoadFile(database);
        Assert.Empty(MainDataProvider.getTitleProvider()!.getList());
        Assert.Throws<SQLiteException>(() => DataProvider.FastQueryOther<rk.Title>("SELECT * FROM TITLE"));
    }

    [Fact]
    public void Queries_bind_in_order_and_answer_what_is_not_there()
    {
        Load("ITEM: ITEM_IDX,ITEM_NAME,GRADE; 1,등불,2; 2,기름,2; 3,심지,5");
        var items = MainDataProvider.getItemProvider()!;
        Assert.Equal(["기름"], items.GetRows("GRADE = ? AND ITEM_NAME = ?", 2L, "기름").Select(i => i.ITEM_NAME));
        Assert.Equal("심지", items.getInfo("3")!.ITEM_NAME);
        Assert.All(new[] { "x3", "3.5", "", "9" }, key => Assert.Null(items.getInfo(key)));
        // Types that can't be bound become NULL, so nothing matches.
        Assert.Empty(items.GetRows("GRADE = ?", TimeSpan.Zero));
        Assert.Equal(3, DataProvider.FastQueryOtherOne<int>("SELECT count(*) FROM ITEM"));
        Assert.Equal(0, DataProvider.FastQueryOtherOne<int>("SELECT ITEM_IDX FROM ITEM WHERE GRADE = 9"));
        Assert.Null(DataProvider.QueryScalarString("SELECT ITEM_NAME FROM ITEM WHERE GRADE = 9"));
        Assert.Equal(101,
            Assert.Throws<SQLiteException>(
                () => DataProvider.QueryScalarInt("SELECT GRADE FROM ITEM WHERE GRADE = 9")).Result);
        Assert.Throws<SQLiteException>(() => DataProvider.FastQueryStrings("SELECT nothing"));
        Assert.Same(ItemProvider.EMPTY, ItemProvider.EMPTY);
    }

    // Queries with the same SQL text share a prepared statement. Nothing of an earlier query may affect a later one.
    [Fact]
    public void A_query_knows_nothing_of_the_one_before()
    {
        const string OfGrade = "SELECT * FROM ITEM WHERE GRADE = ?";
        Load("ITEM: ITEM_IDX,GRADE; 1,2; 2,2; 3,5");
        using var connection = new SQLiteConnection(MainDataProvider.SQLiteDBFullPath);
        // Leaves the second row unread, which must not affect the next query.
        Assert.Equal(1, connection.VLFastQueryOne<rk.Item>(OfGrade, [2])!.ITEM_IDX);
        // Run the same query again, but read numbers instead of records from it.
        Assert.Equal([1, 2], connection.VLFastQueryInts(OfGrade, [2]));
        // No row has a `TimeSpan` as its grade. A result would mean that the query still uses the 2 from the call
        // before.
        Assert.Empty(connection.VLFastQueryInts(OfGrade, [TimeSpan.Zero]));
        Assert.Equal([(1, 3), (2, 3)], connection.VLFastQueryInts(OfGrade, [2])
            .SelectMany(_ => connection.VLFastQueryInts(OfGrade, [5]), (outer, inner) => (outer, inner)));
        // Run more queries than the statement cache can hold.
        Assert.All(Enumerable.Range(0, 600), n => Assert.Equal(n, connection.FastQueryScalarInt($"SELECT {n}", [])));
    }

    // The database file is replaced while a connection is open. That connection reads the old file until it is closed.
    [Fact]
    public void The_eleventh_idle_check_closes_the_connection()
    {
        int Version() => DataProvider.QueryScalarInt("SELECT TITLE_IDX FROM TITLE");
        Load("TITLE: TITLE_IDX; 1");
        Assert.Equal(1, Version());
        File.WriteAllBytes(MainDataProvider.SQLiteDBFullPath + ".new", Database("TITLE: TITLE_IDX; 2"));
        File.Move(MainDataProvider.SQLiteDBFullPath + ".new", MainDataProvider.SQLiteDBFullPath, overwrite: true);
        for (var i = 0; i < 10; i++)
            DataProvider.ReleaseSQLiteConn();
        Assert.Equal(1, Version());
        DataProvider.ReleaseSQLiteConn();
        Assert.Equal(2, Version());
    }

    [Fact]
    public void Settings_are_fields_and_can_be_asked_for_by_name()
    {
        SettingProvider.GlobalSetting.PARTY_MAX_USER = 5;
        Load("""
            SETTING: SETTING_KEY,SETTING_VALUE
            ALCHEMY_COST,"1, 2,3"
            SORT_ORDER_ITEM,"GRADE, POWER"
            FILTER_ITEM_EQUIP_ARMOR,"body, HAND"
            COST_REBIRTH, 12 
            TEAM_TYPE_MAX_UNIT,"PARTY,4; RAID,9"
            LEVELUP_STAT_WEAPON,ori*2
            """);
        var settings = SettingProvider.GlobalSetting;
        Assert.Equal([1, 2, 3], settings.ALCHEMY_COST!);
        Assert.Equal(["GRADE", "POWER"], settings.SORT_ORDER_ITEM!);
        Assert.Equal("body, HAND", settings.FILTER_ITEM_EQUIP_ARMOR);
        // A setting without a row keeps its default value.
        Assert.Equal((12, 5), (settings.COST_REBIRTH, settings.PARTY_MAX_USER));

        var provider = MainDataProvider.getSettingProvider()!;
        Assert.Equal(12, provider.getIntValue("COST_REBIRTH", 1));
        Assert.Equal(1, provider.getIntValue("LEVELUP_STAT_WEAPON", 1));
        Assert.Equal(1, provider.getIntValue("NONE", 1));
        Assert.Contains("SETTING KEY[LEVELUP_STAT_WEAPON] ERROR ", Errors);
        Assert.Equal(["body", " HAND"], provider.getStringListValue("FILTER_ITEM_EQUIP_ARMOR"));
        Assert.Equal(["BODY", "HAND"], provider.getInfoKeyUpperStrings("FILTER_ITEM_EQUIP_ARMOR")!.Order());
        Assert.Null(provider.getInfoKeyUpperStrings("NONE"));
        Assert.Equal((4, 3, 9),
            (provider.getTeamTypeMaxUnit("PARTY"), provider.getTeamTypeMaxUnit("RAID"),
                provider.getTeamTypeMaxUnit(" RAID")));
    }

    [Fact]
    public void Small_tables_are_found_by_code_number_and_name()
    {
        Load("GUID: GUKEY,GUIDX; HP,1; PLAYER,90; P_ATT,3",
            "STAT_DEF: STAT_IDX,DP_NAME,STAT_LEVEL; 3,공격력,020; 1,생명력,010",
            "TYPE_INFO: TYPE,NAME; BOX,상자; Oki_1,안녕",
            "LOADING_TIP: TIP_IDX,DESC; 2,등불은 사람을 좋아합니다");
        var types = MainDataProvider.getTypeInfoProvider()!;
        Assert.Equal("상자", types.getTypeInfoName("box"));
        Assert.Null(types.getInfo("box"));
        Assert.Equal("안녕", types.getInfo("Oki_1")!.NAME);
        var tips = MainDataProvider.getLoadingTipProvider()!;
        Assert.Equal([2, 0, 2], tips.getList(["2", "x", "7", "2"]).Select(t => t.TIP_IDX));
        Assert.Null(tips.getInfo("7"));
        Assert.Equal([1, 3], MainDataProvider.getStatDefProvider()!.getList().Select(s => s.STAT_IDX));

        var guids = MainDataProvider.getGuidProvider()!;
        DataProvider.Clear();
        // The names of the stats must be cached, so that they are found without a database.
        MainDataProvider.SQLiteDBFullPath = "";
        Assert.Equal(("HP", 3), (guids.getInfo(1), guids.getInfoByKey2("p_att")));
        Assert.Throws<ArgumentException>(() => guids.getInfoByKey2("PLAYER"));
    }

    [Fact]
    public void An_opening_window_is_announced_with_its_hours()
    {
        var rows = TimerUtil.TimeConditionRow;
        var told = 0;
        MainDataManager.pvpMgr = new();
        MainDataManager.pvpMgr.onGuildRvrEnterPossible += () => told++;
        try
        {
            var now = TimerUtil.getServerZoneTime();
            Load($"TIME_CONDITION: TIME_KEY,TIME_CONDITION,NOTICE_PREFAB; GUILD_RVR_ENTER,DAILY_{now.AddHours(1):HH},RvrNotice; QUIET,DAILY_20,");
            Step();
            TimerUtil.GetPeriodByKey("GUILD_RVR_ENTER", out var start, out _);
            Assert.Equal(["GUILD_RVR_ENTER"], MainDataManager.instance!.TimedKeys);
            for (var minute = 0; minute < 61 && told == 0; minute++)
                Step(1, 60);
            Assert.Equal($"{start:HH:mm} ~ {start.AddHours(1):HH:mm}", Assert.Single(PopupManager.contentsList).Value.MESSAGE);
            Assert.Equal(1, told);
            Assert.Equal(start, MainDataProvider.getTimeConditionProvider()!.getInfo("GUILD_RVR_ENTER")!.TIME);
        }
        finally
        {
            TimerUtil.TimeConditionRow = rows;
            MainDataManager.pvpMgr = null;
            PopupManager.Clear();
        }
    }

    [Fact]
    public void The_pool_takes_all_jobs_and_ends()
    {
        var threads = new HashSet<Thread>();
        var done = 0;
        var pool = new LoadThreadPool(0);
        using var both = new Barrier(2);
        for (var i = 0; i < 64; i++)
        {
            var isFirst = i < 2;
            pool.AddJob(() =>
            {
                if (isFirst)
                    // The first two jobs wait for each other, so that both threads take part.
                    both.SignalAndWait(Patience.Limit);
                // A foreground thread would keep the process running after the window is closed.
                Assert.True(Thread.CurrentThread.IsBackground);
                lock (threads)
                    threads.Add(Thread.CurrentThread);
                Thread.Sleep(1);
                Interlocked.Increment(ref done);
            });
        }
        pool.Done();
        Patience.Until(() => done == 64 && threads.All(t => !t.IsAlive));
        Assert.Equal(2, threads.Count);
    }

    [Fact]
    public void Recent_objects_are_held_and_texts_shared()
    {
        var cache = new ObjectCacheHolder();
        var objects = Enumerable.Range(0, 21).Select(_ => new object()).ToArray();
        foreach (var o in objects)
            cache.AddCache(o);
        Assert.Equal(objects[1..], cache.cachesYoung);
        Assert.Empty(cache.cachesOld);
        cache.AddCache(objects[5]);
        cache.AddCache(objects[5]);
        Assert.Equal([objects[5]], cache.cachesOld);
        var texts = new Compactor();
        Assert.Same(texts.Intern(string.Concat("등", "불")), texts.Intern(new string("등불")));
    }
}
