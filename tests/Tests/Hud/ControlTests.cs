using vq;

namespace Larkfield.Tests.Hud;

/// <summary>Tests the skill bar and the buttons around it.</summary>
public sealed class ControlTests : WidgetTest
{
    const string Skills = Root + "Field/BottomRight/SkillButtonLayer/", Right = Root + "Field/BottomRight/Buttons/",
        Left = Root + "Field/BottomLeft/Buttons/";

    static bool IsShown(string path) => World.Find(path).Alive();

    [Fact]
    public void Locks_show_where_no_skill_is_open()
    {
        EnterWithSkills(10101, -10102, 10103, -10153);
        Assert.Equal([false, true, false, true],
            ((string[])["Attack", "Skill1", "Skill2", "Ultimate"]).Select(place => IsShown(Skills + place + "/Lock")));

        Receive(new VMsgSkillOpened { ObjId = HeroId, SkillIdx = 1 }, new VMsgSkillOpened { ObjId = HeroId, SkillIdx = 3 },
            new VMsgSkillClosed { ObjId = HeroId, SkillIdx = 2 });
        Assert.False(IsShown(Skills + "Skill1/Lock") || IsShown(Skills + "Skill2/Lock"));
        var variant = Assert.Single(Find(Skills + "Skill2").GetComponentsBelow<XUISkill>());
        Assert.Equal("SkillSpinBlade", variant.Object.Find("Icon")!.GetComponent<Sprite>()!.spriteName);
    }

    [Fact]
    public void Old_lines_of_the_chat_leave_the_field()
    {
        const string Chat = Root + "Field/BottomLeft/Chat/";
        Enter();
        MainDataManager.chatMgr!.AddMsgNoticeOnly(new() { StringValue2 = "곧 성문이 열립니다." });
        Play(1);
        Assert.Equal((true, false), (IsShown(Chat + "Plate"), IsShown(Chat + "Quiet")));
        Play(120);
        Assert.Equal((false, true), (IsShown(Chat + "Plate"), IsShown(Chat + "Quiet")));
        var next = Template("ChatBox").Instantiate(World.Find(Root + "Field/BottomLeft"));   // as the next field does
        Play(1);
        Assert.False(next.Find("Plate")!.ActiveSelf);
        next.Destroy();

        // Whispers wait until the player has opened the chat.
        foreach (var text in (string[])["어디야?", "나도 갈래!"])
            MainDataManager.chatMgr.AddMsg(new() { Msg = text, StringValue2 = "W", IntValue = (int)Session.vsession!.userInfo!.USER_SEQ });
        Play(125);
        Assert.Equal(2, World.FindComponents<ChatLineLifetime>().Count());
        PopupManager.showPopup("ChatRoot");
        Play(1);
        PopupManager.close();
        Play(1);
        Assert.False(IsShown(Chat + "Plate"));
    }

    [Fact]
    public void A_held_key_is_let_go_when_a_dialog_opens()
    {
        EnterWithSkills(10101, 10102);
        Down(Key.Space);
        Play(0.2);
        PopupManager.showAlertPopup("알림", "앞에 있는 창입니다.");
        Play(0.1);
        Assert.Equal([true, false], Sent<CUnitMsgAttack>().Select(press => press.Pressing));
    }

    [Fact]
    public void A_skill_takes_one_press_until_the_server_answers_and_blinks_only_when_ready()
    {
        EnterWithSkills(10101, 10102);
        Set(Hero, "HP", 40);
        Assert.True(IsShown(Skills + "Skill1/SkillButton/Wanted"));
        Hold(Key.D1, 0.05);
        Hold(Key.D1, 0.05);
        Click(Skills + "Skill1");
        Assert.Equal(1, Assert.Single(Sent<CUnitMsgAttack>()).SkillId);
        Assert.False(IsShown(Skills + "Skill1/SkillButton/Wanted"));

        Receive(new VMsgSkillUpdate { ObjId = HeroId, SkillIdx = 1, Remain = Ms(1000) });
        Play(1.1);
        Assert.True(IsShown(Skills + "Skill1/SkillButton/Wanted"));
        Click(Skills + "Skill1");
        Assert.Equal(2, Sent<CUnitMsgAttack>().Count);
    }

    [Fact]
    public void The_auto_button_steps_through_the_modes_and_the_player_may_always_use_skills()
    {
        EnterWithSkills(10101, 10102);
        var button = Get<Collider>(Skills + "Skill1/SkillButton");
        var mark = Get<Sprite>(Skills + "Skill1/SkillButton/Auto");
        Link.Sent.Clear();
        foreach (var (look, isMarked) in ((string, bool)[])[("Half", false), ("Full", true), ("Manual", false)])
        {
            Click(Right + "Auto");
            Assert.Equal((true, isMarked, true), (IsShown(Right + "Auto/Modes/" + look), mark.Enabled, button.Enabled));
        }
        Assert.Equal([1, 2, 0], Sent<CMsgSetAutoMode>().Select(message => (int)message.Auto));
    }

    [Fact]
    public void The_list_of_targets_forces_the_lock_on_and_aims_at_a_click()
    {
        const string Grid = Root + "Targets/View/Grid";
        Enter();
        UIOnOffManager.SetByTag("SET_MAP", true);   // as after a talk
        var (boss, small) = (AddMonster(22, 33, Barkbeast), AddMonster(18, 33));
        AddMonster(2, 2);
        Click(Right + "List");
        Step(2);
        Assert.Equal([$"TARGET_{small.getId}", $"TARGET_{boss.getId}"], Find(Grid).Children.Select(item => item.Name));
        Click(Right + "LockOn");
        Assert.True(CameraControl.targetCamera);

        Click($"{Grid}/TARGET_{boss.getId}");
        Assert.Equal(boss.getId, Sent<CMsgSetTarget>()[^1].TargetId);
        Assert.True(IsShown($"{Grid}/TARGET_{boss.getId}/Chosen"));
        Receive(new VMsgObjectDestroyed { ObjectId = small.getId });
        Play(3.1);
        Assert.Single(Find(Grid).Children);

        Click(Right + "List");
        Assert.False(CameraControl.targetCamera || IsShown(Grid));
        Click(Right + "LockOn");
        Assert.True(CameraControl.targetCamera && IsShown(Right + "LockOn/On"));
    }

    [Fact]
    public void The_list_of_targets_leaves_no_lock_on_to_the_next_field()
    {
        Enter();
        Click(Right + "List");
        Step(2);
        Enter(Town);
        Assert.False(XUISwitchTarget.IsListOpen || CameraControl.targetCamera || IsShown(Right + "LockOn/On"));
    }

    [Fact]
    public void The_view_is_switched_and_riding_needs_a_ride()
    {
        Enter();
        Click(Left + "View");
        Assert.True(!CameraControl.isBackViewMode && IsShown(Left + "View/Quarter"));

        Click(Left + "Button_Ride/Ride");
        Assert.Equal("[메인 퀘스트]메아리의 주인 퀘스트를 마치면 열립니다.", Read("ToastAlertPopup/Body/Text"));
        Assert.Empty(Sent<CMsgRideSet>());
        MainDataManager.unitMgr!.loadUnitEquipSetList(null);
        Server.Answer("unit.get_unit_equip_set_list",
            """ "_0":[{"INVEN_TYPE":"COL_101","SETTING_IDX":-1,"PART_IDX":202,"ITEM_SEQ":7}]""");
        Click(Left + "Button_Ride/Ride");
        Assert.Single(Sent<CMsgRideSet>());
    }
}
