using System.Collections;
using System.Globalization;
using com.quorble.Audio;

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
    /// <summary>Samples in a row without a pitch that a hold survives.</summary>
    const int LongestGap = 3;
    const float NotchedIconX = 160;
    const float standardDuration = 0.1f, Spacing = 200, BottomLine = -150, HalfSpace = 26, FlightTime = 1, FlyInTime = 1.5f;
    const string TestScore = "/bgt/747d15e1a6777dd688de7373de57bb92.bgt";
    /// <summary>The cloud's way is reckoned on a staff whose lines lie so far apart.</summary>
    const float lineSpaceHeight = 72;
    /// <summary>Three octaves of white keys; the tenth lies on the bottom line.</summary>
    float[] standradFreArr = [];

    [TemplateField] BirdStaff clef;
    [TemplateField] SceneObject cloud, timerBG, highPitchIconObj;
    [TemplateField] Text scoreText, timerText;
    [TemplateField] Image voiceProgressImg;

    /// <summary>The material's own examples, by the note's place in the scale.</summary>
    string[] rollCallMusicPathArr = [], pianoMusicPathArr = [];
    float correctPitchValue = DefaultTolerance, temporaryAllTime, allTime, keepDuration;
    /// <summary>Groups that are through.</summary>
    int score;
    /// <summary>Birds that fly free, which the badge shows.</summary>
    int rescued;
    int freZeroNumber;
    bool isReporting, hasCalled;

    bool IsHolding => keepDuration > 0;

    protected override string ListenText => "听一听，小鸟唱的是哪个音？";
    protected override float EntryGap => 0.1f;
    protected override bool IsIntroduced => hasCalled;

    protected override void OnCreated()
    {
        base.OnCreated();
        if (PlatformUtil.isiPhoneX()) highPitchIconObj.setPositionX(NotchedIconX);
    }

    protected override void _InitData(JsonNode node)
    {
        JsonNode settings = ReadSong(node);
        string[] FilesOf(string key) => [.. settings.At(key).Items().Select(url => LessonUtil.URLtoLessonPath(url.AsText(), false))];

        (rollCallMusicPathArr, pianoMusicPathArr) = (FilesOf("rollCallMusicPath"), FilesOf("pianoMusicPathArr"));
        correctPitchValue = settings.Int("correct_pitch_value");
        if (correctPitchValue == 0) correctPitchValue = DefaultTolerance;
        temporaryAllTime = settings.Int("total_time");
        ResetData();
    }

    void ResetData()
    {
        clef.Show(firstMeasure);
        standradFreArr = [.. Enumerable.Range(BirdNotation.LowestLine(firstMeasure.clef) - 9, 21)
            .Select(key => AudioProcess.getFreNew(BirdNotation.PitchOf(key)))];
        (score, rescued, isReporting, hasCalled) = (0, 0, false, false);
        cloud.Active = false;
        timerBG.Active = temporaryAllTime > 0;
        ResetCountDown();
        ShowScore();
    }

    /// <summary>For developers: plays a packaged score bird by bird, without a host.</summary>
    public void TestData()
    {
        (currentShowBeatCount, exampleMode) = (1, ExampleMode.piano);
        LoadSong(Platform.PackagedFolder + TestScore);
        ResetData();
        BranchPlay();
    }

    protected override void _BranchPlay()
    {
        bool isFirst = !isBegun;
        base._BranchPlay();
        if (isFirst && isBegun) StartRoutine(CallForHelp());
    }

    IEnumerator CallForHelp()
    {
        yield return Say("救救我！", "help");
        ShowCloud();
        yield return Say("快来救救小鸟吧！", "rescue");
        hasCalled = true;
    }

    /// <summary>A material has no examples of notes between two places.</summary>
    protected override string ExampleOf(Tone note)
    {
        string[] own = exampleMode == ExampleMode.piano ? pianoMusicPathArr : rollCallMusicPathArr;
        string example = note.degree == 0 ? null : own.ElementAtOrDefault(note.degree);
        return File.Exists(example) ? example : base.ExampleOf(note);
    }

    void ShowScore() => scoreText.Value = string.Create(CultureInfo.InvariantCulture, $"{rescued}/{notes.Length}");

    void ResetCountDown()
    {
        allTime = temporaryAllTime;
        EndHold();
        ShowTime();
    }

    void EndHold() => (freZeroNumber, keepDuration, voiceProgressImg.FillAmount) = (0, 0, 1);

    void ShowTime() => timerText.Value = ClockText.Of(MathF.Ceiling(allTime));

    // The birds

    protected override void Place(SceneObject figure, Tone note, int at, int count)
    {
        figure.getChildByName("Bird/Body").Get<Image>().Color = figure.getChildByName("Bird/Wing").Get<Image>().Color = ColorOf(note);
        figure.getChildByName("Line").Active = note.position + BirdNotation.LowestLine(firstMeasure.clef) == BirdNotation.MiddleC;
        figure.Get<ClipPlayer>().Play("idle");
        var place = new Vector2(PlaceOf(at, count), BottomLine + note.position * HalfSpace);
        figure.Rect.AnchoredPosition = new Vector2(900, place.y + 120);
        Tween.MoveAnchored(figure.Rect, place, FlyInTime).SetEase(Ease.OutQuad).OnEnd(() => figure.Get<ClipPlayer>().Play("start"));
        if (hasCalled) ShowCloud();
    }

    /// <summary>
    /// The first bird sits in the middle of the screen.
    /// A group that has no room to its right is centred, and a long one moves together.
    /// </summary>
    float PlaceOf(int at, int count)
    {
        float room = Rect.Size.x - Spacing, spacing = Math.Min(Spacing, room / Math.Max(1, count - 1)), length = (count - 1) * spacing;
        return at * spacing - (length <= room / 2 ? 0 : length / 2);
    }

    protected override void ShowExample(SceneObject figure) => figure.Get<ClipPlayer>().Play("start");

    protected override void Listen()
    {
        prompt.Value = "唱出它的音，让小鸟飞起来！";
        ShowCloud();
        ShowExample(Figure);
        ResetCountDown();
    }

    /// <summary>It waits below the bird whose turn it is.</summary>
    void ShowCloud()
    {
        var place = new Vector2(PlaceOf(current - first, GroupEnd - first), BottomLine - 110);
        Tween.Kill(cloud.Transform);
        cloud.Rect.AnchoredPosition = place;
        if (cloud.Active) return;
        cloud.Active = true;
        cloud.Get<ClipPlayer>().Play("fly");
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        if (IsPaused || isReporting) return;
        if (AppConfig.isDebug && Keys.WentDown("W") && MoveBeatContent()) AudioManager.Instance.StopMp3();
        if (Wanted != null && temporaryAllTime > 0) CountDown();
    }

    void CountDown()
    {
        allTime -= Time.Delta;
        ShowTime();
        if (allTime <= 0) GiveUp();
    }

    // The voice

    protected override void Sung(float fre)
    {
        if (isReporting) return;
        freZeroNumber = 0;
        drawPointFre(fre);
        if (fre <= LowestVoice)
        {
            EndHold();
            return;
        }
        if (!IsRight(fre, correctPitchValue))
        {
            if (IsHolding) Fail();
            return;
        }
        if (!IsHolding) cloud.Get<ClipPlayer>().Play("correct");
        keepDuration += Time.Delta;
        voiceProgressImg.FillAmount = MathF.Max(0, 1 - keepDuration / standardDuration);
        if (keepDuration > standardDuration) ChangeBeatColor();
    }

    protected override void Unsung()
    {
        if (IsHolding && ++freZeroNumber > LongestGap) Fail();
    }

    void drawPointFre(float fre)
    {
        float height = CloudHeight(fre, notes[current].pitch, Rect.Size.y / 2) * 2 * HalfSpace / lineSpaceHeight;
        Tween.Kill(cloud.Transform);
        Tween.MoveAnchoredY(cloud.Rect, BottomLine + height, 0.2f);
    }

    /// <summary>
    /// Above the bottom line: the step below the bird's note, carried on in a straight line, and one space lower so that the bird would
    /// sit on it. A voice near the octave below is drawn in the bird's own.
    /// </summary>
    float CloudHeight(float fre, int pitch, float halfScreen)
    {
        float own = AudioProcess.getFreNew(pitch), low = AudioProcess.getFreNew(pitch - 12);
        int last = standradFreArr.Length - 1;
        int Below(float hertz) => Array.FindLastIndex(standradFreArr, entry => entry < hertz);
        float Hertz(int k) => k < 0 ? 110 : k > last ? 1100 : standradFreArr[k];
        float Height(int k) => k < 0 ? Height(0) - 50 : k > last ? Height(last) + 50 : (k - 9) * lineSpaceHeight / 2;

        int step = Below(own), heard = MathF.Abs(fre - own) < MathF.Abs(fre - low) ? step : Below(low);
        float part = (fre - Hertz(heard)) / (Hertz(heard + 1) - Hertz(heard));
        float y = Height(step) + part * (Height(step + 1) - Height(step)) - lineSpaceHeight;
        return y > halfScreen - 100 ? halfScreen : y < -300 ? halfScreen - 100 : y;
    }

    void Fail()
    {
        EndHold();
        Play("error");
        Figure.Get<ClipPlayer>().Play("wrong");
    }

    /// <summary>The bird whose turn it is flies away.</summary>
    void ChangeBeatColor()
    {
        Play("correct");
        companion.Cheer();
        SceneObject bird = Figure;
        bird.Get<ClipPlayer>().Play("correct");
        Tween.Kill(cloud.Transform);
        var away = new Vector2(0, 640);
        Tween.MoveAnchored(cloud.Rect, cloud.Rect.AnchoredPosition + away, FlightTime).SetEase(Ease.InQuad);
        Tween.MoveAnchored(bird.Rect, bird.Rect.AnchoredPosition + away, FlightTime).SetEase(Ease.InQuad);
        cloud.Get<ClipPlayer>().Play("idle");
        ResetCountDown();
        if (IsLastPass) rescued++;
        ShowScore();
        if (current + 1 == GroupEnd)
        {
            if (IsLastPass) score++;
            SetIsHidePauseButton(true);
        }
        StartRoutine(PostToServer(3, FlightTime));
    }

    void GiveUp()
    {
        companion.Wonder();
        StartRoutine(PostToServer(1, 0));
    }

    IEnumerator PostToServer(int starNumber, float delay)
    {
        (isReporting, isDoTunering) = (true, false);
        bool isLast = current + 1 == notes.Length && IsLastPass;
        if (delay > 0) yield return Rest(delay);
        if (isLast) GameOver();
        GameEnd(new GameResultInfo
        {
            score = score,
            getStar = starNumber,
            integral = starNumber,
            isCanNextQuestion = !isLast,
            nextQusetion = isLast ? null : Next,
        });
    }

    void GameOver()
    {
        EndHold();
        Figure.Active = cloud.Active = false;
        ear.Stop();
    }

    void Next()
    {
        isReporting = false;
        SetIsHidePauseButton(false);
        Figure.Active = cloud.Active = false;
        if (++current < GroupEnd) Proceed(PlayRollCallMusic(current, current + 1));
        else MoveBeatContent();
    }
}
