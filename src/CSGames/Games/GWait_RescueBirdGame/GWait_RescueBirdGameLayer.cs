using System.Globalization;

namespace CSGames;

/// <summary>
/// Little birds sit on the wires of a staff and don't dare to fly. A cloud rises and falls
/// with the child's voice; who holds a bird's note lifts it into the sky.
/// </summary>
public sealed class GWait_RescueBirdGameLayer : SingGame
{
    /// <summary>Hertz: below lies no child's voice.</summary>
    const float LowestVoice = 80;
    const int DefaultTolerance = 20;
    const float standardDuration = 0.1f, LongestGap = 0.1f, Spacing = 190, BottomLine = -150, HalfSpace = 26, FlightTime = 1;

    [TemplateField] SceneObject cloud, timerBG;
    [TemplateField] Text scoreText, timerText;

    float correctPitchValue, temporaryAllTime, allTime, keepDuration, lastHeard;
    int rescued;
    bool isHolding, isReporting;

    protected override string ListenText => "听一听，小鸟唱的是哪个音？";

    protected override void _InitData(JsonNode node)
    {
        JsonNode settings = ReadSong(node);
        correctPitchValue = settings.Int("correct_pitch_value");
        if (correctPitchValue == 0) correctPitchValue = DefaultTolerance;
        temporaryAllTime = settings.Int("total_time");
        (rescued, isReporting) = (0, false);
        cloud.Active = false;
        timerBG.Active = temporaryAllTime > 0;
        ResetCountDown();
        ShowScore();
    }

    void ShowScore() => scoreText.Value = string.Create(CultureInfo.InvariantCulture, $"{rescued}/{notes.Length}");

    void ResetCountDown()
    {
        allTime = temporaryAllTime;
        (isHolding, keepDuration) = (false, 0);
        ShowTime();
    }

    void ShowTime()
    {
        int left = (int)MathF.Ceiling(allTime);
        timerText.Value = string.Create(CultureInfo.InvariantCulture, $"{left / 60:D2}:{left % 60:D2}");
    }

    // The birds

    protected override void Place(SceneObject figure, Tone note, int at, int count)
    {
        int step = Step(note.pitch);
        figure.getChildByName("Bird/Body").Get<Image>().Color = figure.getChildByName("Bird/Wing").Get<Image>().Color = ColorOf(note);
        figure.getChildByName("Line").Active = step == 0;
        var place = new Vector2((at - (count - 1) / 2f) * Spacing, BottomLine + (step - 2) * HalfSpace);
        figure.Rect.AnchoredPosition = new Vector2(900, place.y + 120);
        Tween.MoveAnchored(figure.Rect, place, FlightTime).SetEase(Ease.OutQuad).OnEnd(() => figure.Get<ClipPlayer>().Play("start"));
    }

    protected override void ShowExample(SceneObject figure) => figure.Get<ClipPlayer>().Play("start");

    protected override void Listen()
    {
        prompt.Value = "唱出它的音，让小鸟飞起来！";
        cloud.Active = true;
        cloud.Rect.AnchoredPosition = new Vector2(Figure.Rect.AnchoredPosition.x, BottomLine - 110);
        ShowExample(Figure);
        ResetCountDown();
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        if (Wanted == null || isReporting) return;
        if (isHolding && ear.Pitch == 0) Fail();
        if (temporaryAllTime <= 0) return;
        allTime -= Time.Delta;
        ShowTime();
        if (allTime <= 0) GiveUp();
    }

    // The voice

    protected override void Sung(float fre, bool isHeld)
    {
        if (isReporting || fre <= LowestVoice) return;
        ShowVoice(fre);
        if (!IsRight(fre, correctPitchValue))
        {
            if (isHolding) Fail();
            return;
        }
        if (isHolding) keepDuration += MathF.Min(Time.Now - lastHeard, LongestGap);
        (isHolding, lastHeard) = (true, Time.Now);
        if (keepDuration > standardDuration) Rescue();
    }

    /// <summary>The cloud is as far from the bird as the voice, whatever the octave.</summary>
    void ShowVoice(float fre)
    {
        float semitones = 12 * MathF.Log2(fre / Wanted.Value);
        semitones -= 12 * MathF.Round(semitones / 12);
        Tween.Kill(cloud.Transform);
        Tween.MoveAnchored(cloud.Rect, Figure.Rect.AnchoredPosition + new Vector2(0, semitones * 7 / 12 * HalfSpace - 56), 0.2f);
    }

    void Fail()
    {
        (isHolding, keepDuration) = (false, 0);
        Play("error");
        Figure.Get<ClipPlayer>().Play("wrong");
    }

    void Rescue()
    {
        Play("correct");
        companion.Cheer();
        SceneObject bird = Figure;
        bird.Get<ClipPlayer>().Play("fly");
        Tween.Kill(cloud.Transform);
        var away = new Vector2(0, 640);
        Tween.MoveAnchored(cloud.Rect, cloud.Rect.AnchoredPosition + away, FlightTime).SetEase(Ease.InQuad);
        Tween.MoveAnchored(bird.Rect, bird.Rect.AnchoredPosition + away, FlightTime).SetEase(Ease.InQuad);
        rescued++;
        ShowScore();
        Report(0);
    }

    void GiveUp()
    {
        companion.Wonder();
        Report(2);
    }

    void Report(int mistakes)
    {
        (isReporting, isDoTunering) = (true, false);
        bool isLast = current + 1 == notes.Length && IsLastPass;
        Tween.Delay(FlightTime, () => EndQuestion(mistakes, isLast ? null : Next), this);
    }

    void Next()
    {
        isReporting = false;
        Figure.Active = cloud.Active = false;
        if (++current < GroupEnd) StartRoutine(PlayExamples(current, current + 1));
        else GoToNextGroup();
    }
}
