using com.quorble.Audio;
using com.quorble.BGT;
using com.quorble.BGT.structs;
using com.quorble.common;

namespace CSGames;

/// <summary>Snow monsters sing a melody, each on its key. The child remembers it and plays it back.</summary>
public sealed partial class GWait_PianoGameSnowMonster : PianoNoteGame
{
    const int FirstWhiteKey = 23, WhiteKeys = 8, LowestPitch = 60, HighestPitch = 72, MostMistakes = 3;
    const float JumpHeight = 90, JumpTime = 0.25f, Breath = 0.6f, HintTime = 2.5f, RewardTime = 1.4f, errorRange = 10;
    static readonly int[] pitches = [60, 62, 64, 65, 67, 69, 71, 72];

    [TemplateField] SceneObject melody;
    [TemplateField] Sprite frozen;
    [TemplateField] Text ask;
    [TemplateField] Image bgImg;
    [TemplateField] string listen, yourTurn;

    /// <summary>Of each key from left to right.</summary>
    Image[] monsters = [];
    Sprite[] monsterSprites = [];
    string[] bgtpath = [], musicList = [];
    /// <summary>The pitches of each beat, and when it begins.</summary>
    readonly List<(int[] Pitches, float Start)> beats = [];
    readonly Queue<List<int>> noteInfoList = [];
    readonly HashSet<int> locked = [];
    CountIn countIn;
    JsonNode content;
    string yindaoAudio;
    int CurGameIndex, level, OnClickNum, sung;
    float time, end;
    bool isRunning, isSinging, isTurn;

    protected override bool HasBegun => isRunning;
    protected override bool IsWaiting => isTurn && noteInfoList.Count > 0;
    /// <summary>What the child has to play next, none before its turn.</summary>
    public IReadOnlyList<int> Wanted => IsWaiting ? noteInfoList.Peek() : [];

    protected override void OnCreated()
    {
        base.OnCreated();
        countIn = new CountIn(this, Sing);
        monsters = [.. melody.GetChilds().Select(holder => holder.getChildByName("Monster").Get<Image>())];
        monsterSprites = [.. monsters.Select(monster => monster.Sprite)];
    }

    protected override void OnDestroyed()
    {
        SharedEngine.Scores.Release(this);
        base.OnDestroyed();
    }

    // The material

    protected override void _InitData(JsonNode node)
    {
        JsonNode material = node.At("game_data").At(0).At("material_data").At(0);
        content = node;
        Stop();
        ResetRecording();
        bgtpath = [.. material.At("bgt").Items().Select(url => LessonUtil.URLtoLessonPath(url.AsText(), false))];
        musicList = [.. material.At("musicList").Items().Select(url => LessonUtil.URLtoLessonPath(url.AsText(), false))];
        yindaoAudio = LessonUtil.URLtoLessonPath(material.Text("yindaoAudio"), false);
        if (material.Text("bg") != "") ImageLoader.Instance.LoadImage(MaterialPicture.FileOf(material.Text("bg")), bgImg);
        (CurGameIndex, level) = (0, 0);
        BeginRound(FirstWhiteKey, WhiteKeys, PianoOrKey.isPiano);
        ReadMelody();
    }

    void ReadMelody()
    {
        beats.Clear();
        end = 0;
        if (CurGameIndex >= bgtpath.Length) return;
        SharedEngine.Scores.Claim(this);
        BGTParse.parse(bgtpath[CurGameIndex], new BgtConfig(0));
        foreach (ref BeatRender beat in BGTParse.render(
            new RenderInfor { baseNoteWidth = 60, spaceHeight = 30, viewWidth = 1334, viewHeight = 750, type = 1 },
            [0]).trackRenderArr[0].beatRenderArr.AsSpan())
        {
            if (beat.isEmpty != 1 && beat.pitchArr is { Length: > 0 } notes) beats.Add(([.. notes.Select(OnKeys)], end));
            end += beat.beatTime;
        }
        for (int i = 0; i < monsters.Length; i++) monsters[i].Object.Active = beats.Exists(beat => beat.Pitches.Contains(pitches[i]));
        Thaw();
    }

    static int OnKeys(int pitch) => pitch is >= LowestPitch and <= HighestPitch ? pitch : LowestPitch + pitch % Octave;

    // Playing and pausing

    protected override void _BranchPlay()
    {
        if (isRunning || IsGameOver || bgtpath.Length == 0) return;
        isRunning = true;
        Record();
        if (CurGameIndex > 0 || !File.Exists(yindaoAudio)) countIn.Start();
        else AudioManager.Instance.PlayMp3(yindaoAudio, null, () => { if (this != null && isRunning) countIn.Start(); });
    }

    protected override void _BranchPause()
    {
        Stop();
        _recordVideo.pauseVideoCapture();
    }

    protected override void _BranchBack() => Stop();

    protected override void OnDisabled()
    {
        base.OnDisabled();
        DropRecording();
        // Other games need the camera.
        _recordVideo.VideoClear();
    }

    void Stop()
    {
        isRunning = isSinging = isTurn = false;
        countIn.Stop();
        CancelCalls();
        AudioManager.Instance.StopMp3();
    }

    /// <summary>The monsters sing the melody, from its beginning.</summary>
    void Sing()
    {
        CancelCalls();
        noteInfoList.Clear();
        Thaw();
        (isSinging, isTurn, sung, time) = (true, false, 0, -Breath);
        ask.Value = listen;
    }

    public void onVoiceButtonClick()
    {
        if (isSinging || isTurn) Sing();
    }

    protected override void OnFrame()
    {
        if (!isSinging) return;
        time += Time.Delta;
        for (; sung < beats.Count && time >= beats[sung].Start; sung++)
        {
            noteInfoList.Enqueue([.. beats[sung].Pitches]);
            foreach (int pitch in beats[sung].Pitches)
            {
                Jump(pitch);
                int key = Array.IndexOf(pitches, pitch);
                AudioManager.Instance.PlayOneShot(key >= 0 && key < musicList.Length
                    ? musicList[key]
                    : Platform.PackagedFolder + $"/mp3/Voice/voice{pitch}.mp3");
            }
        }
        if (time < end) return;
        (isSinging, isTurn) = (false, true);
        ask.Value = yourTurn;
        ForgetTone();
        HintLater();
    }

    void Jump(int pitch)
    {
        int key = Array.IndexOf(pitches, pitch);
        if (key < 0) return;
        UiRect monster = monsters[key].Object.Rect;
        Tween.Kill(monster);
        monster.AnchoredPosition = monster.AnchoredPosition with { y = 0 };
        Tween.MoveAnchoredY(monster, JumpHeight, JumpTime).SetEase(Ease.OutQuad).Loops(2, LoopKind.ThereAndBack);
        keyboard.OnLightKeyForPitch(pitch);
        Tween.Delay(2 * JumpTime, () => keyboard.OnClearLightKey(pitch), monster);
    }

    void HintLater()
    {
        CancelCalls(KeyLight);
        CallLater(KeyLight, HintTime);
    }

    void KeyLight()
    {
        foreach (int pitch in Wanted) keyboard.OnLightKeyForPitch(pitch);
    }

    // The child's turn

    protected override void KeyDownCallBack(int[] pressed)
    {
        int pitch = pressed[^1];
        if (locked.Contains(pitch)) return;
        Jump(pitch);
        if (noteInfoList.Peek().Remove(pitch)) AnswerRight();
        else AnswerWrong(pitch);
    }

    /// <summary>A real piano is only heard when it is right.</summary>
    protected override void JudgeCurFre(float fre)
    {
        if (!Wanted.Any(pitch => MathF.Abs(AudioProcess.getFreNew(pitch) - fre) < errorRange)) return;
        foreach (int pitch in Wanted) Jump(pitch);
        noteInfoList.Peek().Clear();
        AnswerRight();
    }

    void AnswerRight()
    {
        AddScore();
        Thaw();
        HintLater();
        if (noteInfoList.Peek().Count > 0) return;
        noteInfoList.Dequeue();
        if (noteInfoList.Count > 0) return;
        isTurn = false;
        CancelCalls();
        companion.Cheer();
        Play("PianoGame/ohYeah");
        CallLater(PostGameResultToServer, RewardTime);
    }

    /// <summary>The monster of a wrong key freezes until a right one is played; after three mistakes only the right ones are left.</summary>
    void AnswerWrong(int pitch)
    {
        level++;
        companion.Wonder();
        Freeze(pitch);
        if (++OnClickNum >= MostMistakes) foreach (int other in pitches.Where(p => !Wanted.Contains(p))) Freeze(other);
        KeyLight();
    }

    void Freeze(int pitch)
    {
        locked.Add(pitch);
        int key = Array.IndexOf(pitches, pitch);
        if (key >= 0) monsters[key].Sprite = frozen;
    }

    void Thaw()
    {
        OnClickNum = 0;
        locked.Clear();
        for (int i = 0; i < monsters.Length; i++) monsters[i].Sprite = monsterSprites[i];
        foreach (int pitch in pitches) keyboard.OnClearLightKey(pitch);
    }

    void PostGameResultToServer() => GameEnd(ResultOf(level, CurGameIndex + 1 < bgtpath.Length ? NextMelody : gameOverCall));

    void NextMelody()
    {
        CurGameIndex++;
        level = 0;
        ReadMelody();
        Sing();
    }
}
