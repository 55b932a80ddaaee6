using System.Numerics;
using Larkfield.LocalWorld;
using Larkfield.Tests.Battle;

namespace Larkfield.Tests.Places;

/// <summary>Tests the maps, channels and NPC screens by simulated clicks and with the real server.</summary>
public sealed class TravelTests : PlayTest
{
    const int Lobby = 1, Town = 1001, Meadow = 1002, OldWood = 1003, Ferry = 1004, Cellar = 1101;
    const int Oki = 3001, LampOil = 10102, Barkbeast = 2002;
    const string Info = "WorldMapInfo2/Body/Info", Gifts = "UI Root (Npc)/Gifts", Count = Gifts + "/Count/Window";

    static int StageIdx => MainDataManager.areaNpcMgr!.CURRENT_STAGE!.STAGE_IDX;
    static string LastToast => PopupManager.listToast.Select(toast => toast.GetComponent<ToastAlertMsg>().OrNull()?.MsgLabel)
        .OfType<Label>().Last().text;

    // Finds the slot in a grid that shows the matching record, and clicks it or a part of it.
    static void ClickSlot<T>(string grid, Func<T, bool> isMeant, string part = "") where T : class
    {
        UntilShown(grid);
        var slot = Shown(grid)!.Children.Single(child => child.Transform.Bound<T>() is { } record && isMeant(record));
        slot.Name = $"Meant{Clock.Frame}";
        Click($"{grid}/{slot.Name}{part}");
    }

    static void OpenMapOf(int stageIdx)
    {
        Click("MiniMap/Picture");
        Click("WorldMap/Screen/Stage/Back");
        Click($"WorldMap/Screen/Area/Places/{stageIdx}");
    }

    static void Submit(string field, string text)
    {
        var input = Shown(field)!.GetComponent<InputField>()!;
        input.value = text;
        input.Submit();
    }

    void MoveTo(int stageIdx)
    {
        Server.Store.Use(tx => tx.GetPlayer(UserSeq).PushZone(tx.GetPlayer(UserSeq).Admit(stageIdx)));
        PlayUntil(() => IsInField && StageIdx == stageIdx, $"stage {stageIdx}");
    }

    [Fact]
    public void An_NPC_on_the_map_of_another_stage_is_walked_to_through_two_portals()
    {
        Enter("meadow:101:30");
        MoveTo(OldWood);
        var (wood, ground) = (MainDataManager.areaNpcMgr!.CURRENT_STAGE!, Shown("MapCameras/Ground")!
            .GetComponent<FlatPicture>()!);
        Assert.Equal("Map_OldWood_Picture", ground.texture!.Name);
        Assert.True(Vector3.Distance(new(wood.POS_X2, 0, wood.POS_Y2), ground.WorldBounds.Max) < 0.01f);

        OpenMapOf(Town);
        var icon = Shown("Plane/Picture")!.Children.Single(child => child.Transform.Bound<rk.Npc>()?.NPC_IDX == Oki);
        var place = Arena.Built.Stages[Town].SpotOf("Oki").Position;
        var town = WorldmapStageController.GetStage()!;
        // The centre of the town's map is the world's origin, so positions only need to be scaled.
        var expected = new Vector3(place.X, place.Z, 0) * town.MAP_WIDTH / (town.POS_X2 - town.POS_X1);
        Assert.True(Vector3.Distance(expected, icon.Transform.LocalPosition) < 0.5f);
        ClickSlot<rk.Npc>(Info + "/People/View/Grid", npc => npc.NPC_IDX == Oki, "/Name");
        Assert.True(Vector3.Distance(icon.Transform.Position, Shown("Plane/Focus")!.Children[0].Transform.Position) < 0.001f);

        ClickSlot<rk.Npc>(Info + "/People/View/Grid", npc => npc.NPC_IDX == Oki, "/Go");
        Assert.Null(WorldmapStageController.GetStage());
        Assert.False(PopupManager.isPopupOn());
        PlayUntil(() => Shown(Gifts) != null, "NPC screen", seconds: 180);
        Assert.Equal((Town, "[등불지기] 옥이 할머니"), (StageIdx, Read("UI Root (Npc)/Name")));
        Assert.Null(NpcNaviController.getSelectedNpc());

        // When a walk to an NPC is stopped, no NPC may remain selected.
        PressBack();
        Click("MiniMap/People");
        ClickSlot<rk.Npc>("NpcList/Here/View/Grid", npc => npc.NPC_IDX == 3003, "/Go");
        Play(0.5);
        Assert.NotNull(NpcNaviController.getSelectedNpc());
        TraceUtil.StopTrace(true, false);
        Assert.Null(NpcNaviController.getSelectedNpc());

        // The list closes when the hero sets off, and again when he arrives, for it would cover him and the talk.
        Assert.Null(Shown("MiniMap/NpcList"));
        Click("MiniMap/People");
        ClickSlot<rk.Npc>("NpcList/Here/View/Grid", npc => npc.NPC_IDX == 3003, "/Go");
        Click("MiniMap/People");
        PlayUntil(() => Shown("PeddlerPopup") != null, "talk", 60);
        Assert.Null(Shown("MiniMap/NpcList"));
        PopupManager.close(isAll: true);
        Click("MiniMap/People");
        Click("NpcList/FriendsTab");
        ClickSlot<rk.Npc>("NpcList/Friends/View/Grid", npc => npc.NPC_IDX == Oki, "/Go");
        Assert.True(TraceUtil.IsUnderWay);
        Assert.Null(Shown("MiniMap/NpcList"));
        TraceUtil.StopLeading();

        // The ferry's stage can't be reached on foot, so the walk must be refused.
        var heard = new List<bool>();
        Assert.False(TraceUtil.BeginTraceNpc(Ferry, 3009, true, false, false, heard.Add));
        Assert.Equal([false], heard);
        Assert.Equal("현재 지역에서는 이용할 수 없습니다.", LastToast);

        // Only the great lark (NPC 3008) can take the hero to the ferry.
        new SceneObject("Finder").AddComponent<VLNpcFinder>().StartTraceByIdx(3008, Town);
        PlayUntil(() => IsInField && StageIdx == Ferry, "landing");
    }

    // No portals lead away from the ferry.
    [Fact]
    public void The_hero_also_leaves_the_ferry_for_whatever_a_button_offers_to_lead_him_to()
    {
        const int Crow = 2006, Capling = 2001, Board = 3006;
        Enter("boss:101:20:1004");
        Server.Battles.KeepsTimetable = true;
        PlayUntil(() => MainDataManager.areaNpcMgr!.CheckFieldBoss(checkDead: true), "field boss");
        var monsters = MainDataProvider.getStageMonsterProvider()!;
        foreach (var (goal, send) in new (int, Action)[]
        {
            (Ferry, () => monsters.MobTraceHelper(monsters.getMobByMobIdx(Crow))),
            (Meadow, () => monsters.MobTraceHelper(monsters.getMobByMobIdx(Capling))),
            (Meadow, () => Shown("05_02_FIELD_BOSS")!.GetComponent<FieldBossController>()!.GoHunt()),
            (Town, () => NpcVisit.BeginAtNearestPlace(MainDataProvider.getNpcProvider()!.getInfo(Oki)!)),
            (Town, () => MainDataManager.questMgr!.DoRepeatQuest()),
        })
        {
            TraceUtil.StopLeading();
            if (StageIdx != Ferry)
                MoveTo(Ferry);
            send();
            PopupManager.LastPopup().OrNull()?.GetComponent<PopupConfirmHandler>()!.doOk();
            PlayUntil(() => IsInField && StageIdx == goal && TraceUtil.IsUnderWay, $"walk in {goal}", 10);
        }
        PlayUntil(() => SelectedNpc.Row?.NPC_IDX == Board && Shown("UI_NPC2") != null, "board");
    }

    [Fact]
    public void A_click_on_the_map_sends_the_hero_there()
    {
        Enter("meadow");
        Click("MiniMap/Picture");
        Play(0.5);
        var (map, stage) = (Shown("Stage/Plane/Touch")!, MainDataManager.areaNpcMgr!.CURRENT_STAGE!);
        var goal = ServerHero.Position + new Vector3(-6, 0, 9);
        Vector3 OnMap(Vector3 place) => new(
            ((place.X - stage.POS_X1) / (stage.POS_X2 - stage.POS_X1) - 0.5f) * stage.MAP_WIDTH,
            ((place.Z - stage.POS_Y1) / (stage.POS_Y2 - stage.POS_Y1) - 0.5f) * stage.MAP_HEIGHT, 0);
        Pointers.Tap(EventCamera.ToPixels(map.Transform.ToWorld(OnMap(goal)), map.Layer));
        Assert.Null(WorldmapStageController.GetStage());
        PlayUntil(() => !KBattleScript.s_instance!.IsLed, "arrival", 30);
        Assert.True(Vector3.Distance(ServerHero.Position with { Y = 0 }, goal with { Y = 0 }) < 1.5f);
    }

    [Fact]
    public void Channels_are_changed_unless_they_are_full()
    {
        const string Window = "ChannelPopup/Window", List = Window + "/List/View/Table/Recommended";
        Enter("crowded");
        var server = MainDataManager.BattleServerId;
        static bool Sees(long userSeq) => KBattleScript.s_instance!.FindUserUnit(userSeq) != null;
        long AddCompany(long userSeq)
        {
            ServerHero.Field.Enter(ServerHero.Sheet with { UserSeq = userSeq }, new(ServerHero.Field.Stage.SpotOf("Bori")), null);
            PlayUntil(() => Sees(userSeq), "company");
            return userSeq;
        }
        var neighbour = AddCompany(UserSeq + 1000);
        Click("MiniMap/Place/HasChannels/Channel");
        PlayUntil(() => Shown(List).OrNull()?.Children.Count == 3, "channels");
        ClickSlot<rk.ChannelInfo>(List, channel => channel.CHANNEL_NUM == 2);
        Assert.Equal("채널이 가득찼습니다.", LastToast);
        Assert.Equal(RkErrors.ERR_CODE_CHANNEL_FULL,
            Assert.Throws<CallError>(() => Server.Call<RC.user.change_channel_res>(UserSeq, Town, 2)).Code);

        const string OfParty = Window + "/List/View/Table/Party/Grid";
        Server.Store.Use(tx => Parties.Join(Parties.Open(tx.GetPlayer(UserSeq)),
            tx.All<Player>().Where(other => other.IsOnline && other.Stage == Town && other.Channel == 2).ToList()[0]));
        PlayUntil(() => Session.vsession!.userInfo!.IN_PARTY, "party");
        MainDataManager.userInfoMgr!.GetStageChannelList(MainDataManager.areaNpcMgr!.CURRENT_STAGE);
        PlayUntil(() => Shown(OfParty).OrNull()?.Children.Count == 1, "companion's channel");
        var full = Shown(OfParty)!.Children[0].Transform.Bound<rk.ChannelInfo>()!;
        Assert.Equal(2, full.CHANNEL_NUM);

        Submit(Window + "/Number", "셋");
        Play(0.2);
        Assert.Single(PopupManager.list);
        Submit(Window + "/Number", " 3");
        Click("NormalConfirmPopup/Body/Window/Ok");
        PlayUntil(() => MainDataManager.BattleServerId != server && IsInField, "other channel");
        Assert.Equal("종달마을 Ch.3", Read("MiniMap/Place/Name"));
        AddCompany(UserSeq + 1001);
        Assert.False(Sees(neighbour));

        // The hero can't follow a companion into a full channel, so he must not wait to be led to him.
        MainDataManager.partyMgr!.followUser(full.PARTY_USER_LIST![0], is_reached: false, null);
        Click("NormalConfirmPopup/Body/Window/Ok");
        Play(0.5);
        Assert.False(KBattleScript.s_instance!.IsLed);
    }

    // The portal then leads the hero into another channel, where he would wait for ever.
    [Fact]
    public void Who_follows_a_companion_into_a_full_channel_is_told_so_and_can_go_on()
    {
        Enter("town");
        const int Room = 8;   // more than there are dolls
        // The calls and the fields have each read the table.
        foreach (var row in new[] { Server.Places.Find(Meadow)!, Server.Battles.Content!.Stages[Meadow].Row })
            row.CHANNEL_MAX_USER = Room;
        var guests = Enumerable.Range(0, Room).Select(number => Outside.CreatePlayer($"guest-{number}", $"달래{number}")).ToList();
        Server.Store.Use(tx =>
        {
            var player = tx.GetPlayer(UserSeq);
            foreach (var guest in guests.Select(guest => tx.GetPlayer(guest)))
            {
                guest.GoOnline();
                guest.Admit(Meadow, player.Channel);
            }
            Parties.Join(Parties.Open(player), tx.GetPlayer(guests[0]));
        });
        MainDataManager.partyMgr!.followUser(guests[0], is_reached: false, null);
        PlayUntil(() => IsInField && StageIdx == Meadow, "meadow", 60);
        PlayUntil(() => Shown("NormalConfirmPopup") != null, "question", 10);
        Assert.StartsWith("파티원이 다른 채널에 있습니다.", Read("NormalConfirmPopup/Body/Message"));
        Click("NormalConfirmPopup/Body/Window/Ok");
        PlayUntil(() => Shown("NormalAlertPopup") != null, "refusal", 5);
        Assert.Equal("채널이 가득찼습니다.", Read("NormalAlertPopup/Body/Message"));
        Assert.False(KBattleScript.s_instance!.IsLed);
    }

    // The world has admitted him to the field, but his hero only appears there when he has loaded it.
    [Fact]
    public void Who_follows_a_companion_asks_now_and_then_where_he_stays()
    {
        Enter("meadow");
        var friend = Outside.CreatePlayer("friend", "달래");
        Server.Store.Use(tx =>
        {
            tx.GetPlayer(friend).GoOnline();
            tx.GetPlayer(friend).Admit(Meadow, tx.GetPlayer(UserSeq).Channel);
            Parties.Join(Parties.Open(tx.GetPlayer(UserSeq)), tx.GetPlayer(friend));
        });
        var questions = 0;
        Switches.OnCall = call => questions += call == "party.follow_user" ? 1 : 0;
        MainDataManager.partyMgr!.followUser(friend, is_reached: false, null);
        Play(5);
        Assert.InRange(questions, 3, 6);
    }

    [Fact]
    public void Who_follows_a_companion_too_early_reads_what_opens_his_stage()
    {
        const int Conflict = 1301;
        Enter("quest:1008");
        var friend = Outside.CreatePlayer("friend", "달래");
        Server.Store.Use(tx =>
        {
            tx.GetPlayer(friend).GoOnline();
            tx.GetPlayer(friend).Admit(Conflict);
            Parties.Join(Parties.Open(tx.GetPlayer(UserSeq)), tx.GetPlayer(friend));
        });
        MainDataManager.partyMgr!.followUser(friend, is_reached: false, null);
        Play(0.5);
        Assert.EndsWith("퀘스트를 마치면 두 편의 숲으로 갈 수 있습니다.", LastToast);
    }

    [Fact]
    public void A_closed_stage_turns_the_hero_back_at_its_portal_and_can_be_entered_once_it_is_open()
    {
        Enter("town");
        // Close the stage only on the server, so that the client still tries to enter.
        var gate = GateTests.Close(Server, Meadow);
        TraceUtil.BeginTraceNpc(Meadow, 0, false, false, false, null);
        Play(15);
        Assert.Equal(Town, StageIdx);
        Assert.True(Vector3.Distance(ServerHero.Position, ServerHero.Field.Stage.SpotOf("NorthGate").Position) < 4);
        TraceUtil.StopTrace(true, false);

        OpenMapOf(Meadow);
        Click(Info + "/Travel/Enter");
        Play(1);
        Assert.Equal(Town, StageIdx);
        PopupManager.close(isAll: true);
        gate.CHECK_VALUE = 1;
        OpenMapOf(Meadow);
        Click(Info + "/Travel/Enter");
        PlayUntil(() => IsInField && StageIdx == Meadow, "meadow", seconds: 5);
    }

    [Fact]
    public void A_flight_to_a_closed_stage_is_refused_before_the_take_off_or_ends_where_it_began()
    {
        Enter("quest:1002");
        var lark = ServerHero.Field.Stage.Npcs.Single(stand => stand.Npc.NPC_TYPE == "NPC_PEGASUS");
        ServerHero.Place(lark.Spot.Position, 0);
        PopupManager.showNpcPopup(lark.Npc);
        Play(1);
        Assert.EndsWith("안개 나루로 갈 수 있습니다.", LastToast);
        Assert.False(KBattleScript.s_instance!.isFlying);

        // The client doesn't know every reason for a refusal, such as a full stage.
        Fly();
        PlayUntil(() => !KBattleScript.s_instance.isFlying && IsInField, "landing");
        Assert.Equal((Town, "SHOW_ALL"), (StageIdx, UIOnOffManager.getCurrentTag()));

        // If the way back is refused, too, the player must at least be able to sign in again.
        Switches.Next(new() { Method = "user.enter_field", ErrorCode = RkErrors.ERR_CODE_CHANNEL_FULL });
        Fly();
        PlayUntil(() => Shown("NetworkAlertPopup") != null, "offer to return to the title");

        void Fly()
        {
            ServerHero.Place(lark.Spot.Position, 0);
            KBattleScript.s_instance!.Send(new vq.CMsgFlyStart { PREFAB_NAME = lark.Npc.PREFAB_NAME });
            PlayUntil(() => KBattleScript.s_instance.isFlying, "flight");
        }
    }

    [Fact]
    public void The_healer_is_there_for_a_hero_with_the_penalty_and_offers_to_lift_it()
    {
        const int Healer = 3007;
        Enter("town");
        Assert.DoesNotContain(NPCFactory.getNowNPCList(), npc => npc.NPC_IDX == Healer);
        Server.Store.Use(tx => tx.GetPlayer(UserSeq).Revive(isFree: true));
        PlayUntil(() => NPCFactory.getNowNPCList().Exists(npc => npc.NPC_IDX == Healer), "healer", seconds: 5);
        var guide = new SceneObject("Guide").AddComponent<MoveToNpcController>();
        guide.NpcType = "NPC_REBIRTH";
        guide.MoveToNpc();
        PlayUntil(() => Shown("RebirthDebuffPopup") != null, "offer");

        var tester = guide.Object.AddComponent<NPCTestController>();
        (tester.npcIdx, tester.spotName, tester.goalSpotName) = (Healer, "Oki", "Bori");
        foreach (var place in (Action[])[tester.PlaceNpc, tester.PlaceHero])
        {
            place();
            tester.Walk();
            Play(6);
            Assert.True(Vector3.Distance(tester.unit!.displayPosition, ServerHero.Field.Stage.SpotOf("Bori").Position) < 0.5f);
        }

        // No way on foot leads out of the lobby, so the hero enters the town directly.
        MoveTo(Lobby);
        World.FindComponents<MoveToNpcController>().First().ClickNpc();
        PlayUntil(() => IsInField && StageIdx == Town, "town");
    }

    [Theory]
    [InlineData(Meadow, false)]
    [InlineData(Cellar, true)]
    public void Wounds_last_between_open_fields_only(int from, bool isHealed)
    {
        Enter("town");
        MoveTo(from);
        ServerHero.Stats[ServerHero.Field.Content.Stat.Hp] = 1;
        MoveTo(Town);
        Assert.Equal(isHealed, ServerHero.Hp == ServerHero.HpMax);
    }

    [Fact]
    public void Gifts_are_previewed_and_given()
    {
        Enter("gifts");
        PopupManager.showNpcPopup(MainDataProvider.getNpcProvider()!.getInfo(Oki));
        PlayUntil(() => Shown(Gifts) != null && Read(Gifts + "/Affinity/Rank") == "[1단계]", "affinity");
        Click(Gifts + "/Bag/Nothing");
        Assert.Equal("선택된 아이템이 없습니다.", LastToast);

        ClickSlot<rk.InvenSlot>(Gifts + "/Bag/Materials/View/Grid", slot => slot.ITEM_IDX == LampOil);
        foreach (var (typed, count) in ((string, string)[])[("0", "1"), ("7", "7"), ("", "1"), ("9999", "12")])
        {
            Submit(Count + "/Number", typed);
            Assert.Equal(count, Shown(Count + "/Number")!.GetComponent<InputField>()!.value);
        }
        Click(Count + "/Number");   // The whole number is selected, so that typing replaces it.
        TypeHangul("7ㅋ");
        Press(Key.Enter);
        Assert.Equal("7", Shown(Count + "/Number")!.GetComponent<InputField>()!.value);
        Click(Count + "/Ok");
        Play(3);
        Assert.Equal(("[3단계]", "선물하면 37/250"), (Read(Gifts + "/Affinity/Rank"), Read(Gifts + "/Affinity/Preview/Exp")));
        Assert.Equal(1, MainDataManager.userInfoMgr!.getUserNPC(Oki)!.RANK);

        var life = ServerHero.HpMax;
        Click(Gifts + "/Bag/Give");
        PlayUntil(() => Shown(Gifts + "/Bag/Picked/Grid")!.Children.Count == 0, "empty basket");
        Assert.StartsWith("친밀도(+287), ", Read("NPCLevelUpAlertToast/Body/Gain"));
        Assert.Equal(("[3단계]", "37/250"), (Read(Gifts + "/Affinity/Rank"), Read(Gifts + "/Affinity/Stored/Exp")));
        Assert.Equal(5, MainDataManager.itemMgr!.getUserItemCountByInvenType(LampOil, ""));
        Play(0.2);
        Assert.True(ServerHero.HpMax > life);
    }

    [Fact]
    public void Gifts_can_be_given_again_after_the_bag_could_not_be_loaded()
    {
        Enter("gifts");
        PopupManager.showNpcPopup(MainDataProvider.getNpcProvider()!.getInfo(Oki));
        PlayUntil(() => Shown(Gifts) != null && Read(Gifts + "/Affinity/Rank") == "[1단계]", "affinity");
        Server.Switches.Next(new() { Method = "item.get_changed_item_list", ErrorCode = 1 });
        foreach (var left in (int[])[11, 10])
        {
            ClickSlot<rk.InvenSlot>(Gifts + "/Bag/Materials/View/Grid", slot => slot.ITEM_IDX == LampOil);
            Submit(Count + "/Number", "1");
            Click(Count + "/Ok");
            Click(Gifts + "/Bag/Give");
            PlayUntil(() => Server.Store.Use(tx => tx.GetPlayer(UserSeq).Get<Bag>().CountOf(LampOil)) == left, "gift");
            Play(3);
            PopupManager.close(isAll: true);   // Close the error message.
        }
    }

    [Fact]
    public void The_field_boss_keeps_its_times_and_its_hunter_sees_the_ranking()
    {
        Enter("boss");
        Server.Battles.KeepsTimetable = true;
        PlayUntil(() => Shown("FieldBossAlertPopup") != null, "alert");
        Play(4);
        Nearest(Barkbeast).Lose(Nearest(Barkbeast).Hp, ServerHero);
        PlayUntil(() => Shown("FieldBossStatisticsPopup") != null, "ranking");
        Assert.Matches(@"^내 순위: 1위\([\d,]+, 100.00%\)$", Read("FieldBossStatisticsPopup/Window/Rank"));
        Click("FieldBossStatisticsPopup/Window/Ok");

        MoveTo(Town);
        MoveTo(Meadow);
        Play(25);
        Assert.Null(Nearest(Barkbeast));
        Click("MiniMap/Picture");
        Click(Info + "/MonstersTab");
        Step(2);
        Assert.Equal("처치됨", Read(Info + "/Monsters/View/Grid/MapMonsterSlot/Up"));
        PressBack();
        Assert.Null(WorldmapStageController.GetStage());

        // Who is sent to him nevertheless reads when he comes.
        Click("MiniMap/Picture");
        Click(Info + "/MonstersTab");
        Step(2);
        Click(Info + "/Monsters/View/Grid/MapMonsterSlot/Go");
        Click("TraceConfirmPopup/Body/Window/Ok");
        Step(2);
        Assert.StartsWith("매 시간 15분에 등장하며", LastToast);

        Server.Store.Use(tx => tx.MoveClock(TimeSpan.FromHours(1)));
        PlayUntil(() => Nearest(Barkbeast) != null, "next visit");
        Nearest(Barkbeast).Lose(1, ServerHero);
        Server.Store.Use(tx => tx.MoveClock(TimeSpan.FromMinutes(40)));
        PlayUntil(() => Nearest(Barkbeast) == null, "leaving");
        Play(0.3);
        Assert.Equal("보스 처치에 실패하였습니다.", LastToast);
    }
}
