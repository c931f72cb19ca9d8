using System.Globalization;
using com.quorble.BGT;
using com.quorble.BGT.structs;
using com.quorble.common;
using CSAppScripts;
using CSUtils;
using StageEngine;

namespace CSNotation;

/// <summary>
/// The notes of a piano part as blocks that fall on a judging line above their keys. It stands on the container of the blocks,
/// inside the keyboard's content, so that it is zoomed and moved sideways with the keys.
/// </summary>
public abstract partial class BlockStream : Component
{
    public const int BothHands = 0, RightHand = 1, LeftHand = 2;

    // Set by the template
    public Transform lineTransform;
    public Text gameScoreText;
    public UiRect contentRt;
    public Color leftColor, rightColor, errorColor, correctColor;

    public Action<GameScore> onGameOver;
    public bool isRun, isLoadGame;
    public int handMode;
    /// <summary>By voice; -1 leaves it out.</summary>
    public int[] voiceShowArr = [-1, -1, -1];
    /// <summary>The accompaniment is heard at 1 only.</summary>
    public float speedValue = 1;

    readonly StripClock clock = new();
    readonly StripSound sound;
    /// <summary>The loaded points above the line, and those with blocks that have reached it.</summary>
    readonly List<PointBean> usePointList = [], isCollidedPointList = [];
    BlockScore piece;
    float initialLocationY;

    protected BlockStream()
    {
        sound = new StripSound(clock) { PlaysMidi = false };
        score = new StripScore(OnGameScoreUpdate) { Points = [40, 50, 60], Rules = [[1, 5, 40, 50, 60], [1, 10, 40, 50, 60]] };
    }

    public abstract IBlockPiano Piano { get; }
    /// <summary>An image with a fillable child "Image".</summary>
    protected abstract SceneObject LoadBlockTemplate();

    /// <summary>Seconds of the score at the line. It stands still in a pause.</summary>
    public float curPlayTime => clock.Time;
    /// <param name="offset">How far the stream has fallen.</param>
    public void updataCurrTime(float offset) => clock.Time = clock.TimeAt(offset);
    public float getTotalTime() => piece?.musicScoreRender.totalTime ?? 0;

    IList<PointBean> Points => piece?.pointDic.Values ?? [];
    Vector2 ScreenSize => Object.GetInParents<Canvas>().RootCanvas.Rect.Size;

    protected override void OnCreated()
    {
        initPool();
        initAudio();
        score.Init();
        Transform.Position = Transform.Position with { y = lineTransform.Position.y };
        initialLocationY = Rect.AnchoredPosition.y;
    }

    // The accompaniment is no part of the screen: it would go on over whatever takes its place.
    protected override void OnEnabled()
    {
        if (isRun) PlayBG();
    }

    protected override void OnDisabled()
    {
        if (isRun) _stopBG();
    }

    protected override void OnDestroyed()
    {
        sound.ClearBacking();
        ear.Release();
        score.Release();
        SharedEngine.Scores.Release(this);
        ObjectPool.getInstance().clearPool(PoolName);
    }

    /// <summary>False when the score is missing or cannot be read.</summary>
    public bool HasPiece => piece != null;

    public virtual void initData(string targetBgtUrl, string backAudioPath, float baseNoteWidth)
    {
        if (piece != null)
        {
            // A piece that cannot be played must not leave the last one in its place.
            stopGame();
            clearAllTracks();
            piece = null;
        }
        if (!File.Exists(targetBgtUrl))
        {
            CLog.i(GetType().Name, "bgt path error");
            return;
        }
        SharedEngine.Scores.Claim(this);
        try
        {
            piece = new BlockScore(targetBgtUrl, baseNoteWidth, voiceShowArr);
        }
        catch (IOException fault)
        {
            CLog.W(GetType().Name, $"The score {targetBgtUrl} cannot be played: {fault.Message}");
            return;
        }
        CLog.i(GetType().Name, string.Create(CultureInfo.InvariantCulture, $"totalTime ================== {getTotalTime()}"));
        CLog.i(GetType().Name, "dic count =" + Points.Count);
        handMode = piece.trackIndexArr.Length == 1 ? RightHand : BothHands;
        clock.Follow(piece.RightHand, byMicroBeats: true);
        sound.HeadTime = piece.bgtHeadTime;
        if (!sound.AddBacking(backAudioPath, alone: true)) clearAllTracks();
        resetAudioES();
    }

    // Running

    public void startGame()
    {
        // Until then the result may still ask what was heard, also in what came before a pause.
        if (!isLoadGame) ear.BeginRun();
        updataContentScale();
        resumeGame();
    }

    public void resumeGame()
    {
        // Another practice of the lesson may have had both since.
        score.Resume();
        initAudio();
        if (!isLoadGame) loadGame();
        isRun = true;
        PlayBG();
    }

    void PlayBG()
    {
        if (speedValue == 1) sound.PlayBacking();
    }

    public void pauseGame()
    {
        isRun = false;
        _stopBG();
    }

    public void restartGame()
    {
        stopGame();
        startGame();
    }

    public void stopGame()
    {
        pauseGame();
        resetStatus();
    }

    void resetStatus()
    {
        clock.Time = 0;
        Object.setPosition(0, initialLocationY);
        currBlockIndex = currKeyRecognizeIndex = currLoadIndex = 0;
        foreach (PointBean point in LoadedPoints) ReturnBlocks(point);
        usePointList.Clear();
        isCollidedPointList.Clear();
        Piano.ClearKeyGroupColor(KeyGroup.所有组);
        (isLoadGame, isFirstMoveCenter) = (false, true);
        resetGameScore();
    }

    protected override void OnFrame()
    {
        if (!isRun) return;
        if (usePointList.Count == 0 && isCollidedPointList.Count == 0)
        {
            GameScore result = score.Current;
            stopGame();
            onGameOver?.Invoke(result);
            return;
        }
        clock.Advance(Time.Delta);
        float offset = clock.Place;
        Object.setPositionY(initialLocationY - offset);
        createPoint();
        showMovePointAnimation(offset);
        if (recognizeMode == OnScreenKeys) earlyPointCollision();
        pointCollision(offset);
        recyclePoint(offset);
        sound.Step();
    }

    void pointCollision(float offset)
    {
        if (usePointList is not [PointBean point, ..] || offset < point.startPiont) return;
        foreach (BeatRender ended in point.preBeatRenderArr) Piano.SetKeysColor(ended.pitchArr, Color.white);
        if (point.pitchArrLength > 0)
        {
            isCollidedPointList.Add(point);
            if (recognizeMode == Microphone) createAudioEvent(point);
            foreach (BeatRender beat in point.beatRenderArr)
                if (IsPlayed(beat)) Piano.SetKeysColor(beat.pitchArr, ColorOf(beat));
        }
        usePointList.RemoveAt(0);
        // It does not move on while the ear listens.
        currKeyRecognizeIndex = Math.Max(0, currKeyRecognizeIndex - 1);
    }

    // Hands

    bool IsPlayed(in BeatRender beat) => handMode != (beat.beatRenderIndex == 0 ? LeftHand : RightHand);
    Color ColorOf(in BeatRender beat) => beat.beatRenderIndex == 0 ? rightColor : leftColor;

    public void switchHand(int moede)
    {
        Piano.ClearKeyGroupColor(KeyGroup.所有组);
        handMode = moede;
        foreach (PointBean point in LoadedPoints)
            foreach (var (note, block) in point.Notes.Zip(point.pitchGameObjectArr)) block.Active = IsPlayed(note.Beat);
        foreach (PointBean point in LoadedPoints) Measure(point, contentScale);
        isAnimMoveCenter = true;
    }

    // The accompaniment

    public void setBackAudioEnable(bool enable) => sound.EnableBacking(enable);
    public void clearAllTracks() => sound.ClearBacking();
    public void _stopBG() => sound.StopBacking();
    void resetAudioES() => StripSound.TellEar(sound.HasBacking, sound.HasBacking);

    /// <summary>For developers: logs the fingering of the sample phrase.</summary>
    public void test()
    {
        FingerEntity fingering = PianoFingeringProcess.calPianoFingering(PianoFingeringProcess.testData, null, 0);
        CLog.i(GetType().Name, "keyStr === " + Groups(fingering.keyIndexArrArr));
        CLog.i(GetType().Name, "finger === " + Groups(fingering.fingerIndexArrArr));
        CLog.i(GetType().Name, "status === " + string.Concat(fingering.statusArr.Select(status => $" {status}, ")));

        static string Groups(int[][] groups) =>
            string.Concat(groups.Select(group => string.Concat((group ?? []).Select(n => n + " ")) + ", "));
    }
}
