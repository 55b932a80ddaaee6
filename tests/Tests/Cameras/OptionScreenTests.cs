namespace Larkfield.Tests.Cameras;

/// <summary>Tests the options screen with clicks, while the real town is loaded.</summary>
public sealed class OptionScreenTests : PicturedPlayTest
{
    static string Root => World.FindComponent<GraphicOptionController>()!.Object.Path + "/Window/";
    static Camera View => KBattleScript.s_instance!.mainCamera!;

    void Open(string page)
    {
        Click(World.FindComponents<PopupOpener>().Single(opener => opener.popupName == "OptionPopup").Object.Path);
        Play(0.2);
        Click($"{Root}{page}Tab");
    }

    void Choose(string path)
    {
        Click(Root + path);
        Play(0.2);
    }

    static bool IsOn(string path) => Shown(Root + path)!.GetComponent<Toggle>()!.value;

    // Answers the dialog in front with OK, and returns its message.
    string Agree()
    {
        var dialog = World.FindComponent<NormalAlertMsg>()!;
        var message = dialog.MsgLabel!.text;
        Click(dialog.Object.Path + "/Body/Window/Ok");
        Play(0.2);
        return message;
    }

    [Fact]
    public void Levels_change_the_picture_and_a_change_by_hand_makes_the_level_custom()
    {
        Enter("fresh");
        GraphicOptionSetter.InitializeLevel("GOOD", suppress: false);
        Open("Graphic");
        string Drawing()
            => $"{DirectionalLight.ShadowsAreOn} {Atmosphere.FogIsOn} {View.GetComponent<PostProcessing>()!.Enabled} "
            + $"{View.RenderScale} {MapSettingController.instance!.m_DynamicObject!.ActiveSelf}";

        Choose("Graphic/Level/Tab_Best");
        Assert.Contains("권장값을 초과", Agree());
        Assert.Equal("True True True 1 True", Drawing());
        Picture("options-best");
        Choose("Graphic/Level/Tab_Fastest");
        Assert.Equal("False False False 0.75 False", Drawing());
        Assert.Null(Shown(Root + "Graphic/Bloom"));
        Picture("options-fastest");

        Choose("Graphic/Shadow");
        Choose("Graphic/Units/25");
        Choose("Graphic/Frames/30");
        Assert.True(IsOn("Graphic/Level/Tab_Custom") && !IsOn("Graphic/Level/Tab_Fastest"));
        Assert.Equal(32, Clock.TargetFrameRate);

        // Simulates the next start of the game, which must restore the chosen options.
        GraphicOptionSetter.InitializeLevel("GOOD", suppress: false);
        Assert.Equal("True False False 0.75 False", Drawing());
        Assert.Equal(25, GraphicOptionSetter.GetOption(GO_RenderUnits.keyName).val);

        GraphicOptionSetter.InitializeLevel("FAST", suppress: true);
        Choose("Graphic/Level/Tab_Best");
        Assert.Contains("지원하지 않는", Agree());
        Assert.True(IsOn("Graphic/Level/Tab_Fast"));
        Choose("Graphic/Post");
        Assert.Contains("지원하지 않는", Agree());
        Assert.Equal("비활성", Read(Root + "Graphic/Post/Value"));
        Assert.Equal(0.3f, Shown(Root + "Graphic/Post")!.GetComponent<Sprite>()!.alpha);
    }

    [Fact]
    public void Camera_game_and_sound_options_act_at_once()
    {
        KeyValueStore.Set(GraphicOptionController.BgmKey, -50);
        Enter("fresh");
        Play(2);
        Open("Camera");
        CameraControl.userZoom = 0.5f;
        Choose("Camera/View/BACK");
        Assert.Equal(0.5f, CameraControl.userZoom);
        Choose("Camera/View/QUARTER");
        Choose("Camera/Distance/NORMAL");
        Assert.Equal((48, 60, 0), (MathF.Round(View.Transform.Euler.X), MathF.Round(View.HorizontalFieldOfView), CameraControl.userZoom));
        Assert.True(World.FindComponent<XUICameraModeToggle>()!.QUARTER_VIEW!.ActiveSelf);
        Picture("options-camera");

        Choose("GameTab");
        Assert.True(GameOptionController.GetRevengeToMonsterOption());
        Choose("Game/RevengeToMonster");
        Assert.False(GameOptionController.GetRevengeToMonsterOption());
        Choose("Game/RejectWhisper");
        PlayUntil(() => Read(Root + "Game/RejectWhisper/Value") == "활성", "answer of the world");
        Assert.Equal("Y", MainDataManager.getUserInfoDataManager()!.getUserInfo()!.REJECT_WHISPER);
        Picture("options-game");

        Choose("SoundTab");
        // opening the page must not change the volume
        Assert.Equal(-50, KeyValueStore.GetFloat(GraphicOptionController.BgmKey));
        Choose("Sound/Effect/Slider");
        Assert.Equal(-6, AudioMixer.Default!.Get("Effectvol"), 0.3f);
        Assert.Equal(AudioMixer.Default.Get("Effectvol"), KeyValueStore.GetFloat(GraphicOptionController.EffectKey));
        Picture("options-sound");
    }

    [Fact]
    public void Only_the_player_links_an_account_and_refusing_notices_refuses_those_at_night()
    {
        Enter("fresh");
        Open("Account");
        string Google() => Shown(Root + "Account/Google/State")!.GetComponent<Sprite>()!.spriteName;
        string Pushes()
            => string.Join(' ', new[] { "Notices", "Game", "Night" }.Select(name => Read($"{Root}Account/{name}/Value")));
        Assert.Equal("Account_Google_Disconnected", Google());
        Assert.Null(Shown(Root + "Account/Clear"));
        Picture("options-account");

        Choose("Account/Night");
        Assert.Equal("활성 활성 활성", Pushes());
        Choose("Account/Notices");
        Assert.Equal("비활성 활성 비활성", Pushes());
        Choose("Account/Night");
        // Notifications at night can be switched on while all others are off.
        Assert.Equal("비활성 활성 활성", Pushes());
        Choose("Account/Card/Copy");
        Assert.Equal(SDKManager.GetPID(), Screen.Clipboard.Text);
        Play(9);   // wait until the toasts have disappeared

        Choose("SocialTab");
        Choose("Social/Toggle");
        Assert.NotNull(Shown(Root + "Social/Services"));
        Picture("options-social");
        Choose("Social/Toggle");
        Assert.Null(Shown(Root + "Social/Services"));

        Choose("AccountTab");
        Assert.Equal("Account_Google_Connected", Google());
        Choose("Account/Google");
        Agree();
        Assert.Equal("Account_Google_Disconnected", Google());

        Choose("Account/Logout");
        Click(World.FindComponent<NormalAlertMsg>()!.Object.Path + "/Body/Window/Ok");
        UntilShown("Patch");
    }
}
