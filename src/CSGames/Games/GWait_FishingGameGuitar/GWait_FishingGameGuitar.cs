using com.quorble.BGT.structs;
using CSNotation;

namespace CSGames;

/// <summary>Chord fishing on the instrument of the material, with a hint how to strum. As homework it is recorded.</summary>
public sealed class GWait_FishingGameGuitar : ChordFishingGame
{
    const string GuitarDiagram = "GWait_FishingGameGuitar/Prefabs/GuitarChordNewFishGame";
    /// <summary>Strokes up to this value are slow ones, shown as an arpeggio.</summary>
    const int SlowStroke = 4;

    Image chordImage;
    Text text_tip;
    Sprite upStroke, upArpeggio, downStroke, downArpeggio;

    CountDownPanel countDownPanel;
    PerformanceRecorder recorder;

    protected override int[] Tuning => [.. track.tuneArr.Select(pitch => (int)pitch)];
    protected override float RowHeight => -140;
    protected override float ZoneShift => Object.Rect.Size.x / 2;
    protected override bool IsRecorded => recorder.isHaveRecord;

    protected override void OnCreated()
    {
        (chordImage, text_tip) = (Transform.Find("chordBg/chordImage").Get<Image>(), Transform.Find("chordBg/text_tip").Get<Text>());
        Sprite Icon(string name) => LittleGameAssetsTools.Load<Sprite>("GWait_FishingGameGuitar/Sprites/icon_" + name);
        (upStroke, upArpeggio, downStroke, downArpeggio) = (Icon("upStroke"), Icon("upArpeggio"), Icon("downStroke"), Icon("downArpeggio"));
        countDownPanel = CountDownPanel.Create(Object, new(3, 1, StartPlayGame));
        // The chord hangs in the middle.
        countDownPanel.SetCenterCountDownPosition(-430, -80);
        recorder = PerformanceRecorder.On(this, RecordingOptions.OfGuitarGame(this, CountDown, replay: () =>
        {
            InitFishData();
            _BranchPause();
            SetIsHidePauseButton(false);
            // Homework of an earlier day is offered before the host has begun the game.
            Choose(true);
            recorder.RecordAnew();
        }));
    }

    protected override void _InitData(JsonNode node)
    {
        base._InitData(node);
        recorder.Reset(baseData.israplayKit && baseData.isJob, UploadData);
    }

    protected override ChordNode MakeDiagram(JsonNode entry, Transform holder)
    {
        isGuitar = entry.Int("isGuitar") == 1;
        if (!isGuitar) return MakeUkuleleDiagram(holder);
        return new GuitarChordNode(Copy(LittleGameAssetsTools.Load<SceneObject>(GuitarDiagram), holder), CCStaveSpriteSet.Instance);
    }

    protected override void OnChordShown(in ChordRender chord) => UpdateSweeping(track.beatRenderArr[chord.beatRenderIndex]);

    void UpdateSweeping(in BeatRender beat)
    {
        bool isUp = beat.upStroke != 0 || beat.upArpeggio != 0;
        bool isSlow = beat.upStroke is > 0 and <= SlowStroke || beat.downStroke is > 0 and <= SlowStroke;
        bool isArpeggio = isSlow || beat.upArpeggio != 0 || beat.downArpeggio != 0;
        if (isArpeggio) chordImage.Sprite = isUp ? upArpeggio : downArpeggio;
        else chordImage.Sprite = isUp ? upStroke : downStroke;
        // In tablature an arrow that points up runs from the low strings to the high ones.
        text_tip.Value = isUp && !isArpeggio ? "下扫" : "";
    }

    protected override void _BranchPlay() => recorder.RequestPlay();
    protected override void PlayAgain() => CountDown();
    protected override void Conclude() => recorder.Finish(UploadData, RoundResult());

    void CountDown()
    {
        if (isGameEnd || isGaming) return;
        countDownPanel.Reset();
        countDownPanel.Play(0);
    }

    protected override void _BranchPause()
    {
        base._BranchPause();
        countDownPanel.Stop();
    }

    protected override void _BranchBack() => countDownPanel.Stop();
}
