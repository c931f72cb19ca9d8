using com.quorble.Audio;

namespace CSGames;

/// <summary>
/// Birds sit in bubbles on the staff. Who sings a bird's note sets it free, one after
/// another from left to right; a touch lets a bird sing it first.
/// </summary>
public sealed class TouchBird : BirdTask, IPointerDown
{
    /// <summary>Canvas units.</summary>
    const float BottomLine = -62, HalfSpace = 24, Lowest = -150, Highest = 190;
    /// <summary>Hertz: how far a note may be off, and how far apart readings of one steady note lie.</summary>
    const float InTune = 7, Steady = 1;
    const int WindowLength = 4, LeastAgreeing = 3;
    const float FlightTime = 1;
    /// <summary>Decibels that leave the microphone empty and fill it.</summary>
    const float minVolume = -150, maxVolume = -90;
    static readonly Vector3 freedom = new(760, 420, 0);
    static readonly Color high = Color.Parse("#FF6B6B"), low = Color.Parse("#FFC93C"), right = Color.Parse("#3DC98A");
    /// <summary>Steps of the staff above C, by semitone.</summary>
    static readonly float[] steps = [0, 0.5f, 1, 1.5f, 2, 3, 3.5f, 4, 4.5f, 5, 5.5f, 6];

    [TemplateField] SceneObject bird;
    /// <summary>By the note's place in the scale.</summary>
    [TemplateField] Sprite[] silent = [], singing = [], glad = [];
    [TemplateField] VoiceMeter ear;
    /// <summary>Where the voice is.</summary>
    [TemplateField] Image voiceLine, microphoneIma;
    [TemplateField] Text pitchTipText, question, resuceText;
    [TemplateField] PlayBtnVoice hornBtn;
    [TemplateField] Companion companion;
    [TemplateField] AudioClip birdSound;
    /// <summary>In a group; the material may say another number.</summary>
    public int birdNums = 2;
    /// <summary>Low voices may sing an octave below.</summary>
    public bool hearsOctaveBelow;

    readonly List<SceneObject> group = [];
    readonly List<float> toneDataQueue = [];
    /// <summary>The group's first note in the score, and the bird whose turn it is.</summary>
    int first, current, selectTime;
    float lastWrong;
    bool isDoTunering, isShowMatch, isReporting;

    public override bool IsLimited => true;
    public override bool IsClockRunning => isPlaying && !isReporting;
    /// <summary>A bird waits for its note.</summary>
    public bool IsListening => IsClockRunning && isDoTunering && !isShowMatch;
    /// <summary>The note that sets the bird free, in hertz.</summary>
    public float pitch => AudioProcess.getFreNew(birds[first + current].pitchArr[0]);

    protected override void OnCreated() => ear.PitchHeard = dealWithFre;

    // Groups

    protected override void Reset()
    {
        birdNums = Math.Clamp(material.Int("birdNum", birdNums), 1, 5);
        first = 0;
        resuceText.Value = $"0/{allBeatNum}";
        MakeGroup();
    }

    void MakeGroup()
    {
        foreach (SceneObject old in group)
            if (old != null) DestroyNow(old);
        group.Clear();
        (current, selectTime, isShowMatch, isReporting) = (0, 0, false, false);
        int count = Math.Min(birdNums, birds.Length - first);
        float space = birdNums switch { <= 2 => 440, 3 => 330, 4 => 240, _ => 190 };
        for (int i = 0; i < count; i++)
        {
            SceneObject made = Copy(bird, Transform);
            made.Name = "ccNode-" + i;
            int position = Position(birds[first + i]);
            made.Rect.AnchoredPosition = new((i - (birdNums - 1) / 2f) * space + 50, BottomLine + position * HalfSpace);
            made.Transform.Find("Ledger").Object.Active = position == -2;
            made.Transform.Find("imageNode/Name").Object.Get<Text>().Value = NameOf(i);
            group.Add(made);
            Show(i, silent);
        }
        voiceLine.Object.Active = false;
        MarkCurrent();
    }

    string NameOf(int index) => BgtExtend.pitchNameArr[Degree(birds[first + index])];
    void Show(int index, Sprite[] mood) => group[index].Transform.Find("imageNode").Object.Get<Image>().Sprite = mood[Degree(birds[first + index]) - 1];

    /// <summary>The others wait a little smaller.</summary>
    void MarkCurrent()
    {
        for (int i = current; i < group.Count; i++) Tween.Scale(group[i].Transform, i == current ? 1.15f : 0.88f, 0.3f).SetEase(Ease.OutBack);
        if (current < group.Count) question.Value = $"唱出「{NameOf(current)}」，救出小鸟！";
    }

    // Playing

    public override void Play()
    {
        base.Play();
        ear.Listen();
        if (!isShowMatch && !isReporting) GoOn();
    }

    public override void Pause()
    {
        base.Pause();
        ear.Stop();
        AudioManager.Instance.StopMp3();
    }

    void GoOn()
    {
        if (current < group.Count) PlayCurrent();
        else Report(selectTime);
    }

    /// <summary>Also by the speaker.</summary>
    public void PlayCurrent()
    {
        if (isPlaying && !isShowMatch && current < group.Count) Sing(current);
    }

    /// <summary>Nothing is judged while the bird itself sings.</summary>
    void Sing(int index)
    {
        AudioManager.Instance.StopMp3();
        isDoTunering = false;
        string url = material.At("musicList").At(first + index).AsText();
        if (url == "")
        {
            EndSong(index);
            return;
        }
        Show(index, singing);
        hornBtn.Play();
        SceneObject singer = group[index];
        AudioManager.Instance.PlayMp3(LessonUtil.URLtoLessonPath(url, false), null, () =>
        {
            if (this != null && singer != null && group.Contains(singer)) EndSong(index);
        });
    }

    void EndSong(int index)
    {
        if (index >= current && !isShowMatch) Show(index, silent);
        hornBtn.Stop();
        toneDataQueue.Clear();
        isDoTunering = true;
    }

    public void OnPointerDown(PointerEvent e)
    {
        int index = group.FindIndex(one => one != null && e.Under.Transform.IsChildOf(one.Transform));
        if (IsClockRunning && !isShowMatch && index >= current) Sing(index);
    }

    // Listening

    protected override void OnFrame() => microphoneIma.FillAmount = Math.Clamp((ear.Level - minVolume) / (maxVolume - minVolume), 0, 1);

    void dealWithFre(float hertz)
    {
        if (!IsListening || ear.HearsGame)
        {
            toneDataQueue.Clear();
            return;
        }
        toneDataQueue.Add(hertz);
        if (toneDataQueue.Count > WindowLength) toneDataQueue.RemoveAt(0);
        float effectiveFre = getEffectData();
        if (effectiveFre > 0) VoicesCheck(effectiveFre);
    }

    /// <summary>The note that most of the last readings agree on, or 0.</summary>
    float getEffectData()
    {
        if (toneDataQueue.Count < WindowLength) return 0;
        float[] sorted = [.. toneDataQueue.Order()];
        float median = (sorted[1] + sorted[2]) / 2;
        float[] agreeing = [.. sorted.Where(hertz => MathF.Abs(hertz - median) < Steady)];
        return agreeing.Length < LeastAgreeing ? 0 : agreeing.Average();
    }

    void VoicesCheck(float hertz)
    {
        float off = hertz - pitch, offBelow = hertz - pitch / 2;
        bool isBelow = hearsOctaveBelow && MathF.Abs(offBelow) < MathF.Abs(off);
        if (isBelow) off = offBelow;
        UpdateCursor(isBelow ? hertz * 2 : hertz, off);
        if (MathF.Abs(off) < InTune)
        {
            SetFree();
            return;
        }
        // A wrong note is one mistake, however long it is held.
        if (MathF.Abs(hertz - lastWrong) >= InTune) selectTime++;
        lastWrong = hertz;
    }

    void UpdateCursor(float hertz, float off)
    {
        float note = 69 + 12 * MathF.Log2(hertz / 440);
        int below = (int)MathF.Floor(note);
        float step = StepOf(below) + (StepOf(below + 1) - StepOf(below)) * (note - below);
        (Color color, string label) = off >= InTune ? (high, "高") : off <= -InTune ? (low, "低") : (right, "准");
        voiceLine.Object.Active = true;
        voiceLine.Color = color;
        pitchTipText.Value = label;
        voiceLine.Rect.AnchoredPosition = new(group[current].Rect.AnchoredPosition.x, Math.Clamp(BottomLine + step * HalfSpace, Lowest, Highest));
        CanvasGroup whole = voiceLine.Object.GetOrAdd<CanvasGroup>();
        Tween.Kill(whole);
        whole.Alpha = 1;
        Tween.Fade(whole, 0, 0.4f).SetDelay(0.5f);
    }

    /// <summary>Of the staff, whose lowest line is the E above middle C.</summary>
    static float StepOf(int note) => steps[(note % 12 + 12) % 12] + 7 * (MathF.Floor(note / 12f) - 5) - 2;

    // Freedom

    void SetFree()
    {
        isShowMatch = true;
        lastWrong = 0;
        score = ++correctNum;
        resuceText.Value = $"{correctNum}/{allBeatNum}";
        Get<AudioSource>().PlayOnce(birdSound);
        companion.Cheer();
        Fly(current);
        CallLater(Land, FlightTime);
    }

    void Fly(int index)
    {
        SceneObject free = group[index];
        Show(index, glad);
        Transform bubble = free.Transform.Find("Bubble");
        Tween.Scale(bubble, 1.5f, 0.2f);
        Tween.Fade(bubble.Object.Get<Image>(), 0, 0.2f);
        free.Transform.Find("Ledger").Object.Active = false;
        free.Transform.SetLast();
        Vector3 from = free.Transform.LocalPosition;
        Tween.Path(free.Transform, [from, from + new Vector3(90, -40, 0), freedom], FlightTime).SetEase(Ease.InQuad).OnEnd(() => free.Active = false);
    }

    void Land()
    {
        current++;
        isShowMatch = false;
        MarkCurrent();
        if (isPlaying) GoOn();
    }

    // The group's end

    /// <summary>The rest of the group flies off by itself.</summary>
    public override void TimeIsOver()
    {
        CancelCalls(Land);
        for (int i = current; i < group.Count; i++)
            if (group[i].Active) Fly(i);
        current = group.Count;
        Report(2);
    }

    void Report(int mistakes)
    {
        (isReporting, isDoTunering) = (true, false);
        int after = first + group.Count;
        game.PostToServer(mistakes, after >= birds.Length ? null : () =>
        {
            first = after;
            game.RestartClock();
            MakeGroup();
            GoOn();
        });
    }
}
