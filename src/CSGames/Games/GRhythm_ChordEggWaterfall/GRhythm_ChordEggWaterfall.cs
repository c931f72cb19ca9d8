using com.quorble.BGT.structs;
using com.quorble.common;

namespace CSGames;

/// <summary>Eggs with chords and degrees fall on a keyboard; each wants its lowest key pressed just before it reaches the line.</summary>
public sealed class GRhythm_ChordEggWaterfall : LittleGameBase
{
    /// <summary>
    /// Canvas units: the fall in a second on a screen of the usual height, and one of the three bands in which an egg swells.
    /// </summary>
    const float UsualFall = 200, UsualHeight = 750, lineHightScale = 20;
    /// <summary>Where the fall begins, as a part of the screen's height above its middle.</summary>
    const float StartPart = 0.6f;
    const float Lead = 1, Linger = 2, Overtime = 3, Swelling = 0.3f;
    const int ChordNotes = 3, Points = 10, UsualLimit = 150;

    static readonly string[] major = ["Ⅰ", "Ⅱ", "Ⅲ", "Ⅳ", "Ⅴ", "Ⅵ", "Ⅶ", "Ⅷ", "Ⅸ"];
    static readonly string[] minor = ["i", "ii", "iii", "iv", "v", "vi", "vii", "Ⅷ", "Ⅸ"];

    [TemplateField] SceneObject chordEgg, m_biscuits, chordEggLight, biscuitsLight, chordEggDeathAnim, piano, line_phone, line_pad;
    [TemplateField] Transform chordEggParent;
    [TemplateField] Text integralText;

    [NotCopied] readonly ChordEggPiano _chordEggPiano = new();
    /// <summary>Files of the material by name, and their addresses by name and "-url".</summary>
    static readonly Dictionary<string, string> filePathDic = [];
    [NotCopied] readonly Dictionary<string, SceneObject> templates = [];
    [NotCopied] readonly List<ChordEgg> chordEggList = [];
    [NotCopied] TrackRender track;
    CountDownPanel _countDownPanel;
    /// <summary>When the eggs of each beat are laid, so that they are in sight before it.</summary>
    [NotCopied] float[] playStartTimeArr = [];
    /// <summary>By beat; null for what is no chord.</summary>
    [NotCopied] string[] chordNames = [];
    float checkHighLimit, bgtUseTime, bgtTotalTime;
    int isUseMajor, score, totalScore, currBeatRenderIndex, createId;
    bool isRuning;

    static GRhythm_ChordEggWaterfall() => FrameLoop.Beginning += filePathDic.Clear;

    /// <summary>On a taller screen all goes further in the same time.</summary>
    static float Tallness => CCanvas.uiScreenSize.y / UsualHeight;
    SceneObject Line => PlatformUtil.isIpad() ? line_pad : line_phone;
    SceneObject ScoreDisplay => integralText.Object.getParent();
    float HeightOf(ChordEgg egg) => egg.root.Transform.LocalPosition.y - chordEggParent.ToLocalPoint(Line.Transform.Position).y;

    protected override void OnCreated()
    {
        Line.getParent().Active = true;
        _chordEggPiano.Init(piano, this);
        _countDownPanel = CountDownPanel.Create(Object, new(3, 1, Start));
    }

    protected override void _InitData(JsonNode node)
    {
        log($"分支...和弦蛋瀑布流......{Time.Frame}..........数据....{jsonDataStr}");
        foreach (JsonNode game in node.At("game_data").Items())
        {
            JsonNode entry = game.At("material_data").At(0);
            (checkHighLimit, isUseMajor) = (Tallness * entry.Int("checkHighLimit", UsualLimit), entry.Int("isUseMajor"));
            log($"高度限制.......错误.........checkHighLimit={checkHighLimit}");
            SetPath("bgt", entry.Text("bgt"));
            LoadMusic(entry.Text("bgMusic"), () => isRuning);
            foreach (JsonNode picture in entry.At("pitchImgArr").Items()) SetPath(picture.Text("type"), picture.Text("imgUrl"));
        }
        Line.getParent().getChildByName("Window").setContentSizeY(checkHighLimit);
        SharedEngine.Scores.Claim(this);
        MusicScoreRender render = ScoreLayout.Make(
            filePathDic["bgt"], 0, MusicNotationConfig.baseNoteWidth, 60, CCanvas.uiScreenSize.x, 240, 1, [0]);
        (track, bgtTotalTime) = (render.trackRenderArr[0], render.totalTime);
        chordNames = NamesOfChords();
        foreach (string name in chordNames.OfType<string>().Distinct()) MakeTemplate(name, chordEgg);
        foreach (string name in major[..7].Concat(minor[..7])) MakeTemplate(name, m_biscuits);
        _chordEggPiano.Open(CCanvas.uiScreenSize.x);
        // On a long screen the keys are higher, and would cover the line.
        Line.getParent().setPositionY(piano.Rect.Size.y * (piano.Transform.LocalScale.y - 1));
        Rewind();
        if (Object.GetInParents<HomeWorkScene>() != null) SetIsHidePauseButton(true);
    }

    public static void SetPath(string name, string url) =>
        (filePathDic[name.Trim()], filePathDic[name.Trim() + "-url"]) = (LessonUtil.URLtoLessonPath(url, false), url);

    void MakeTemplate(string name, SceneObject model)
    {
        if (templates.Remove(name, out SceneObject old)) Destroy(old);
        SceneObject template = templates[name] = Copy(model, model.Transform.Parent);
        Text label = template.GetInChildren<Text>(true);
        label.Value = name;
        if (File.Exists(filePathDic.GetValueOrDefault(name)))
        {
            Image egg = template.Get<Image>();
            Sprite shell = egg.Sprite;
            LoadTex(filePathDic[name], egg);
            // A broken picture leaves the shell, and that needs its name.
            if (egg.Sprite != shell) label.Value = "";
        }
        else if (filePathDic.TryGetValue(name + "-url", out string url))
            MaterialPicture.Show(url, template.Get<Image>(), () => label.Value = "");
        else logError($"后台数据需要配置了.....{name}..不在集合里....");
    }

    /// <summary>Shows the whole picture of a file at once.</summary>
    public static void LoadTex(string path, Image image)
    {
        if (CTexture2D.LoadTexture2DWWW(path) is { } picture) (image.Sprite, image.PreserveAspect) = (CTexture2D.Texture2DToSprite(picture), true);
    }

    // A round

    protected override void _BranchPlay()
    {
        log($"分支...和弦蛋瀑布流......{Time.Frame}.........播放");
        if (IsPauseChosen) StartOver();
        Halt();
        _chordEggPiano.Open(CCanvas.uiScreenSize.x);
        _countDownPanel.Play(0);
    }

    void Rewind()
    {
        Halt();
        while (chordEggList.Count > 0) RemoveEgg(0);
        createId = 0;
        playStartTimeArr = StartTimes();
        StartOver();
    }

    /// <summary>The song and the points. An egg that is still in the air may yet be caught.</summary>
    void StartOver()
    {
        Get<AudioSource>().Stop();
        for (int i = chordEggList.Count - 1; i >= 0; i--)
            if (chordEggList[i].endTime > 0) RemoveEgg(i);
        (score, totalScore, bgtUseTime, currBeatRenderIndex) = (0, 0, 0, 0);
        integralText.Value = "0";
    }

    float[] StartTimes()
    {
        var times = new float[track.beatRenderArr.Length];
        float useTime = -Lead;
        foreach ((int i, BeatRender beat) in track.beatRenderArr.Index())
        {
            times[i] = useTime;
            useTime += beat.beatTime;
            log($"bgt...0.....{i}........beatTime={beat.beatTime}.....useTime={useTime}.....chordName=.{beat.chordName}"
                + $"..........markName={beat.markName}.......pitchArr={string.Join('_', beat.pitchArr ?? [])}");
        }
        log($"bgt..总时间.......{useTime}..........{bgtTotalTime}");
        return times;
    }

    /// <summary>A score may name a chord only where it changes.</summary>
    string[] NamesOfChords()
    {
        string name = "";
        HashSet<int> notes = [];
        return Array.ConvertAll(track.beatRenderArr, beat =>
        {
            if (beat.isEmpty == 1 || beat.pitchArr is not { Length: >= ChordNotes }) return null;
            var own = beat.pitchArr.Select(pitch => pitch % 12);
            if (!string.IsNullOrEmpty(beat.markName)) (name, notes) = (beat.markName, [.. own]);
            return notes.SetEquals(own) ? name : "";
        });
    }

    void Start()
    {
        isRuning = ScoreDisplay.Active = true;
        PlayMusic();
    }

    void Halt()
    {
        isRuning = false;
        Get<AudioSource>().Pause();
        _countDownPanel.Reset();
    }

    protected override void _BranchPause()
    {
        log($"分支...和弦蛋瀑布流......{Time.Frame}..........暂停");
        Halt();
    }

    protected override void _BranchBack()
    {
        log($"分支...和弦蛋瀑布流......{Time.Frame}.........返回");
        Halt();
        _Ouit();
    }

    void _Ouit()
    {
        if (Object.GetInParents<HomeWorkScene>() != null) SetIsHidePauseButton(false);
        _chordEggPiano.Close();
        SharedEngine.Scores.Release(this);
    }

    protected override void OnDestroyed()
    {
        _Ouit();
        // The next material need not have every picture.
        filePathDic.Clear();
        base.OnDestroyed();
    }

    protected override void OnFrame()
    {
        if (!isRuning) return;
        // The song does not wait for a slow frame.
        bgtUseTime += Time.RealDelta;
        if (currBeatRenderIndex < playStartTimeArr.Length && playStartTimeArr[currBeatRenderIndex] < bgtUseTime)
            LayEggs(currBeatRenderIndex++);
        for (int i = 0; i < chordEggList.Count; i++)
        {
            ChordEgg egg = chordEggList[i];
            if (egg.endTime > 0 && bgtUseTime - egg.endTime > Linger) RemoveEgg(i--);
            else Fall(egg);
        }
        if (bgtUseTime > bgtTotalTime + Overtime) End();
    }

    void End()
    {
        Halt();
        ScoreDisplay.Active = false;
        bool hasPassed = totalScore > 0 && score * 10 >= totalScore * 6;
        var info = new JsonObject { ["score"] = score, ["totalScore"] = totalScore, ["useTime"] = bgtUseTime };
        _onResultCallback(
            hasPassed ? 0 : 1, score * Points, 0, score, totalScore, hasPassed ? 0 : 10, info.ToJsonString(), "", showIntegralTime,
            hasPassed ? integral : integral * 4 / 10);
    }

    // The eggs

    /// <summary>A rest has none, and neither has a note that is only held on.</summary>
    void LayEggs(int index)
    {
        BeatRender beat = track.beatRenderArr[index];
        int[] pitches = beat.isEmpty == 1 || Stroke.IsTied(track, index) ? [] : beat.pitchArr ?? [];
        float late = bgtUseTime - playStartTimeArr[index];
        if (pitches.Length >= ChordNotes)
        {
            CreateChordEgg(chordNames[index], [.. pitches.Order()], late);
            return;
        }
        for (int i = 0; i < pitches.Length; i++)
        {
            // One egg for two notes that have only one key.
            if (Array.FindIndex(pitches, pitch => KeyOf(pitch) == KeyOf(pitches[i])) < i) continue;
            int degree = beat.noteRenderArr[i].numbered;
            if (degree is >= 1 and <= 9) CreateChordEgg((isUseMajor == 1 ? major : minor)[degree - 1], [pitches[i]], late);
            else logError("这不是一个有效的阿拉伯数字啊........" + degree);
        }
    }

    /// <summary>A note beyond the keys has the same one of the nearest octave.</summary>
    static int KeyOf(int pitch) => KeyTouches.Shown(pitch, ChordEggPiano.Lowest, ChordEggPiano.Highest);

    /// <param name="late">Seconds that it should have been falling already, as the first one: the song begins with its beat.</param>
    public void CreateChordEgg(string name, int[] pitches, float late = 0)
    {
        if (!templates.TryGetValue(name, out SceneObject template))
        {
            logError("超级错误.........chord不存在....chord=" + name);
            return;
        }
        int shift = KeyOf(pitches[0]) - pitches[0];
        pitches = Array.ConvertAll(pitches, pitch => pitch + shift);
        var egg = new ChordEgg(Copy(template, chordEggParent), name, createId++, pitches);
        egg.root.Name = $"{name}_{egg.id}";
        // As far above the line on every screen, or it would come before its beat.
        float start = StartPart * CCanvas.uiScreenSize.y + Line.getParent().Rect.AnchoredPosition.y;
        float x = chordEggParent.ToLocalPoint(_chordEggPiano.PlaceOf(pitches[0])).x;
        egg.root.Transform.LocalPosition = new Vector3(x, start - late * UsualFall * Tallness, 0);
        chordEggList.Add(egg);
    }

    void Fall(ChordEgg egg)
    {
        float bands = HeightOf(egg) / lineHightScale;
        if (bands is > 0 and < 3) egg.root.setScale1(1 + Swelling * MathF.Min(1, MathF.Min(bands, 3 - bands)));
        if (bands <= 0 && egg.endTime == 0) Land(egg);
        if (egg.endTime > 0 && !egg.isComplete) return;
        egg.root.Transform.LocalPosition -= new Vector3(0, UsualFall * Tallness * Time.Delta, 0);
        if (egg.effectObj != null) egg.effectObj.Transform.LocalPosition = egg.root.Transform.LocalPosition;
    }

    void Land(ChordEgg egg)
    {
        egg.endTime = bgtUseTime;
        egg.root.setScale1(1);
        totalScore++;
        SceneObject glow = egg.m_pitchArr.Length < ChordNotes ? biscuitsLight : chordEggLight;
        SceneObject effect = egg.effectObj = Copy(egg.isComplete ? glow : chordEggDeathAnim, chordEggParent);
        effect.Name = $"{egg.typeTag}_特效_{egg.id}";
        effect.Transform.SetFirst();
        effect.Transform.LocalPosition = egg.root.Transform.LocalPosition;
        if (egg.isComplete)
        {
            integralText.Value = UploadChain.Text(++score * Points);
            return;
        }
        Image whole = egg.root.Get<Image>();
        foreach (Image half in effect.GetAllInChildren<Image>()) (half.Sprite, half.PreserveAspect) = (whole.Sprite, whole.PreserveAspect);
        egg.root.Active = false;
        _chordEggPiano.SetShowKey(egg.m_pitchArr, Color.green);
    }

    void RemoveEgg(int index)
    {
        ChordEgg egg = chordEggList[index];
        chordEggList.RemoveAt(index);
        Destroy(egg.root);
        if (egg.effectObj != null) Destroy(egg.effectObj);
    }

    /// <summary>Eggs that hang still in a pause, or while the game counts in again, can't be caught.</summary>
    public void PianoCheck(int pitch)
    {
        if (!isRuning) return;
        ChordEgg egg = chordEggList.Find(egg => !egg.isComplete && egg.m_pitchArr[0] == pitch
            && HeightOf(egg) > 0 && HeightOf(egg) < checkHighLimit);
        if (egg == null) return;
        egg.isComplete = true;
        if (egg.m_pitchArr.Length > 1) _chordEggPiano.Complete(egg.m_pitchArr[1..]);
    }
}
