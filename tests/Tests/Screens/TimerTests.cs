namespace Larkfield.Tests.Screens;

public sealed class TimerTests : GameTest
{
    protected override string[] Layouts =>
    [
        """
        <Layout name="Clock">
          <TimerController label="Text" slider="Bar" direc="ToZero" lastMessage="끝" OnTimerEnd="this:TimerProbe.End">
            <OnTimeEvent><TimeEvent Second="3" Event="this:TimerProbe.Same" /><TimeEvent Second="2" Type="LESS" Event="this:TimerProbe.Less" /></OnTimeEvent>
          </TimerController>
          <TimerProbe />
          <Object name="Text"><Label /></Object><Object name="Bar"><ProgressBar /></Object>
        </Layout>
        """,
    ];

    readonly TimerController timer;
    TimerProbe Probe => timer.GetComponent<TimerProbe>()!;
    string Text => timer.label!.text;

    public TimerTests()
        => timer = VLAssetManager.Instantiate(VLAssetManager.POPUP, "Clock", true)!.GetComponent<TimerController>()!;

    public sealed class TimerProbe : Component
    {
        [State] public string heard = "";
        public void End() => heard += "end ";
        public void Same() => heard += "3 ";
        public void Less() => heard += "l ";
    }

    [Theory]
    [InlineData(90, "1:30")]
    [InlineData(59, "0:59")]
    [InlineData(0.5, "0:끝")]
    [InlineData(3600 * 24, "00:00:00")]
    [InlineData(3600 * 24 + 1, "1일 00:00:01")]
    [InlineData(3723, "01:02:03")]
    public void A_countdown_takes_the_form_of_its_length(double seconds, string text)
    {
        timer.startTimer(seconds);
        Assert.Equal((text, 1), (Text, timer.slider!.value));
    }

    [Fact]
    public void It_runs_its_events_and_ends_once()
    {
        timer.AddOnTimerEnd(() => Probe.heard += "once ", isInstant: true);
        timer.startTimer(5f);
        Clock.Scale = 0;   // The timer must also run while the game is paused.
        Step(60 * 4);
        Assert.Equal(("3 l l ", "0:01", 0.2f), (Probe.heard, Text, MathF.Round(timer.slider!.value, 2)));
        timer.startTimer(2.0, 1);
        Step(61);
        Assert.Equal(("3 l l l end once ", ""), (Probe.heard, Text));
        timer.startTimer(1.0, 1);
        Assert.Equal("3 l l l end once end ", Probe.heard);
        Clock.Scale = 1;
    }

    [Fact]
    public void Hiding_ends_it_or_lets_it_begin_anew()
    {
        timer.startTimer(5f);
        timer.Object.SetActive(false);
        Assert.Equal("end ", Probe.heard);
        timer.Object.SetActive(true);
        Assert.Equal("", Text);
        timer.InitOnDisable = false;
        timer.startTimer(5f);
        Step(120);
        timer.Object.SetActive(false);
        timer.Object.SetActive(true);
        Assert.Equal("0:05", Text);
        Step(60);
        Assert.Equal("0:04", Text);
        timer.stopTimer();
        Assert.Equal("end 3 end ", Probe.heard);
    }
}
