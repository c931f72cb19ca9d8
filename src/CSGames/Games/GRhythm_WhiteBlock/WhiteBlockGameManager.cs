using System.Globalization;
using com.quorble.BGT.structs;
using com.quorble.common;
using com.quorble.Midi;

namespace CSGames;

/// <summary>
/// A melody as tiles on four lanes. Each sounds its notes when it is tapped, one row after the
/// other, before it reaches the line; the white places stay untouched.
/// </summary>
public sealed class WhiteBlockGameManager : LittleGameBase
{
    public enum Outcome { Missed = 0, Finished = 1, WrongEnd = 2, Wrong = 3 }

    /// <param name="Lanes">One for each tile, from 0 on the left.</param>
    sealed record Row(float Start, float Height, int[] Lanes, bool IsHold, int[] Pitches, int[] Dynamics);

    const int LaneCount = 4, Quarter = 4, Tries = 3, PointsOfTap = 30, PointsOfHold = 40, Loud = 110;
    const float LaneWidth = 120, RowHeight = 120, TileWidth = 117, SpeedUp = 1.15f, TappedAlpha = 0.3f;
    /// <summary>The first row starts so far above the line.</summary>
    const float Lead = 500;

    [TemplateField] SceneObject whiteBlockBeatParentObj, beatItem, noteItem, playBtn, tries;
    [TemplateField] Text scoreText;
    [TemplateField] Slider slider;
    [TemplateField] Sprite tileSprite, holdSprite;
    [TemplateField] SceneObject[] watchers = [];
    [TemplateField] AudioSource effects;
    [TemplateField] AudioClip missSound, winSound;

    NoteStream stream;
    CountIn countIn;
    Row[] rows = [];
    /// <summary>The tiles of each row that is on the board, until they are tapped.</summary>
    readonly Dictionary<SceneObject, int> tiles = [];
    string curJson, songName;
    float displacement, speed, preSpeed;
    int collisionIndex, oldNameSubIndex, scoreNum, rightNumber, playTimes;
    bool isRun, isEnd;

    SceneObject heldTile;
    float sliderBGHeight;

    float Length => rows.Length == 0 ? 0 : rows[^1].Start;

    protected override void OnCreated()
    {
        stream = new NoteStream(
            whiteBlockBeatParentObj, beatItem, "WhiteBlockBeatItem",
            Vector2.up)
        { Placed = CreateWhiteBlockBeat, Ahead = 800, Behind = 700 };
        countIn = new CountIn(this, () => isRun = true);
        SharedEngine.Notes.Claim(this);
        MidiToolbox.create(SoundFonts.Default, 0, 0);
        slider.Changed.Add(SliderController);
        foreach (SceneObject watcher in watchers) Liveliness.Breathe(watcher.Transform);
    }

    protected override void OnDestroyed()
    {
        SharedEngine.Notes.Release(this);
        base.OnDestroyed();
    }

    // The board

    protected override void _InitData(JsonNode node)
    {
        if (curJson != jsonDataStr)
        {
            curJson = jsonDataStr;
            JsonNode data = JsonReading.Parse(jsonDataStr).At("game_group").At("game_data").At(0);
            songName = data.Text("name");
            ReadScore(LessonUtil.URLtoLessonPath(data.At("material_data").At(0).Text("bgt"), false));
        }
        playTimes = 0;
        SetIsHidePauseButton(false);
        Replay();
    }

    void ReadScore(string path)
    {
        if (!File.Exists(path))
        {
            logError("bgt文件解析有误");
            rows = [];
            return;
        }
        VandrelScoreData score = VDMiDiManager.Instance.GetMusicScoreRenderData(path, 0, LaneWidth, 70, 1334, 750, 0);
        float start = 0;
        rows = [.. score.trackRenderArr[0].beatRenderArr.Where(beat => beat.isEmpty != 1).Select(beat =>
        {
            float height = beat.duration < Quarter ? RowHeight * Quarter / beat.duration : RowHeight;
            start += height;
            return new Row(start - height, height, LanesFor(beat), beat.duration < Quarter, beat.pitchArr, [.. beat.pitchArr.Select(_ => Loud)]);
        })];
        // The board lasts as long as the song.
        preSpeed = start / MathF.Max(1, score.totalTime);
    }

    /// <summary>Short chords have a tile for each hand.</summary>
    static int[] LanesFor(BeatRender beat) =>
        beat.length > 1 && beat.duration >= Quarter
            ? [RandomSource.Range(0, LaneCount / 2), RandomSource.Range(LaneCount / 2, LaneCount)]
            : [RandomSource.Range(0, LaneCount)];

    void CreateWhiteBlockBeat(int index, SceneObject row)
    {
        row.Rect.SizeDelta = new Vector2(LaneWidth * LaneCount, rows[index].Height);
        if (index < collisionIndex) return;
        for (int i = 0; i < rows[index].Lanes.Length; i++)
        {
            SceneObject tile = noteItem.Spawn(row.Transform);
            tile.Name = "WhiteBlockNoteItem" + i.ToString(CultureInfo.InvariantCulture);
            tile.Rect.SizeDelta = new Vector2(TileWidth, tile.Rect.SizeDelta.y);
            tile.Rect.AnchoredPosition = new Vector2((rows[index].Lanes[i] - (LaneCount - 1) / 2f) * LaneWidth, 0);
            tile.Get<Image>().Sprite = rows[index].IsHold ? holdSprite : tileSprite;
            tile.Transform.Find("UpSlider").Object.Active = rows[index].IsHold;
            tiles[tile] = index;
        }
    }

    /// <summary>The tile that comes next, for those who play by the eye.</summary>
    public SceneObject NextTile => tiles.OrderBy(tile => tile.Value).Select(tile => tile.Key).FirstOrDefault(tile => tile != null);

    // Running

    protected override void _BranchPlay()
    {
        if (isEnd || isRun || playBtn.Active) return;
        Play();
    }

    /// <summary>The child tries again.</summary>
    public void OnRestartClick() => Play();

    void Play()
    {
        playBtn.Active = false;
        slider.Interactable = false;
        countIn.Start();
    }

    protected override void _BranchPause()
    {
        countIn.Stop();
        isRun = false;
        slider.Interactable = true;
    }

    void Replay()
    {
        countIn.Stop();
        (displacement, speed, isRun, isEnd, scoreNum, rightNumber) = (0, preSpeed * SpeedUp, false, false, 0, 0);
        scoreText.Value = "0";
        playBtn.Active = false;
        for (int i = 0; i < Tries; i++) tries.Transform.Child(i).Object.Get<Image>().Color = i < Tries - playTimes ? Color.white : new Color(1, 1, 1, 0.35f);
        Reload(0);
    }

    /// <summary>Lays the rows anew from a place on; those before it are done.</summary>
    void Reload(float place)
    {
        displacement = place;
        collisionIndex = Math.Max(0, Array.FindLastIndex(rows, row => row.Start < place - Lead) + 1);
        oldNameSubIndex = collisionIndex - 1;
        heldTile = null;
        tiles.Clear();
        stream.Begin([.. rows.Select(row => row.Start)], 1);
        ShowPlace();
    }

    void ShowPlace()
    {
        stream.Move(displacement - Lead);
        slider.SetSilently(displacement / (Length + Lead));
    }

    /// <summary>While the game is paused the child may look for another place.</summary>
    void SliderController(float value)
    {
        if (!isRun && !isEnd) Reload((Length + Lead) * value);
    }

    protected override void OnFrame()
    {
        if (!isRun) return;
        displacement += speed * Time.Delta;
        ShowPlace();
        FillHeldTile();
        for (; collisionIndex < rows.Length && displacement - Lead >= rows[collisionIndex].Start; collisionIndex++)
        {
            if (!tiles.ContainsValue(collisionIndex)) continue;
            effects.PlayOnce(missSound);
            Fail(Outcome.Missed);
            return;
        }
        if (rows.Length == 0 || displacement - Lead > Length + rows[^1].Height) Finish(Outcome.Finished, 0, 0);
    }

    // Taps

    /// <summary>A tile, or a white place beside one.</summary>
    public void Press(SceneObject under)
    {
        if (!isRun) return;
        if (tiles.TryGetValue(under, out int row)) Tap(under, row);
        else if (under.Name.StartsWith("CheckNoteItem", StringComparison.Ordinal)) TapWhite(under);
    }

    void Tap(SceneObject tile, int row)
    {
        // Nobody jumps over a row.
        if (row > oldNameSubIndex + 1) return;
        oldNameSubIndex = Math.Max(oldNameSubIndex, row);
        tiles.Remove(tile);
        MidiToolbox.midiToolbox_playNode(rows[row].Pitches, rows[row].Dynamics, 0, 0);
        Tween.Fade(tile.Get<Image>(), TappedAlpha, 0.1f);
        tile.Transform.Find("Note").Object.Active = false;
        GetScore(PointsOfTap);
        if (rows[row].IsHold) (heldTile, sliderBGHeight) = (tile, 0);
    }

    public void Release() => heldTile = null;

    void FillHeldTile()
    {
        if (heldTile == null) return;
        UiRect fill = heldTile.Transform.Find("MoveBG").Object.Rect;
        fill.Object.Active = true;
        sliderBGHeight += (preSpeed + 100) * Time.Delta;
        fill.SizeDelta = new Vector2(fill.SizeDelta.x, sliderBGHeight);
        if (sliderBGHeight < heldTile.Rect.Size.y - 70) return;
        GetScore(PointsOfHold);
        Tween.Fade(fill.Object.Get<Image>(), 0, 0.3f);
        heldTile = null;
    }

    void TapWhite(SceneObject place)
    {
        Image image = place.Get<Image>();
        effects.PlayOnce(missSound);
        isRun = false;
        Tween.Fade(image, 0.8f, 0.1f).Loops(4, LoopKind.ThereAndBack).OnEnd(() => Fail(Outcome.Wrong));
    }

    void GetScore(int points)
    {
        rightNumber++;
        int before = scoreNum;
        scoreNum += points;
        float shown = before;
        Tween.Kill("score");
        Tween.Value(
            () => shown, value => scoreText.Value = ((int)(shown = value)).ToString(CultureInfo.InvariantCulture), scoreNum,
            0.4f, scoreText)
            .SetId("score");
    }

    // The end

    void Fail(Outcome outcome)
    {
        isRun = false;
        playTimes++;
        int status = outcome == Outcome.Missed || baseData.inMiniGame ? 2 : 3;
        if (baseData.inMiniGame && outcome == Outcome.Wrong) outcome = Outcome.WrongEnd;
        if (baseData.inMiniGame || playTimes >= Tries)
        {
            Finish(outcome, status, outcome == Outcome.Missed ? 0 : scoreNum);
            return;
        }
        Replay();
        playBtn.Active = true;
        playBtn.Transform.LocalScale = Vector3.zero;
        Tween.Scale(playBtn.Transform, 1, 0.3f).SetEase(Ease.OutBack);
    }

    void Finish(Outcome outcome, int status, int score)
    {
        (isRun, isEnd) = (false, true);
        SetIsHidePauseButton(true);
        if (outcome == Outcome.Finished) effects.PlayOnce(winSound);
        float percentage = rows.Length == 0 ? 0 : (float)rightNumber / rows.Length;
        string result = new JsonObject { ["completed_status"] = (int)outcome, ["score"] = scoreNum, ["percentage"] = percentage }.ToJsonString();
        string live = new JsonObject
        {
            ["timeCost"] = 0,
            ["userOptions"] = new JsonArray(),
            ["percentOfPass"] = percentage,
            ["options"] = new JsonArray(),
            ["name"] = songName,
            ["stem"] = "",
            ["count"] = 0
        }.ToJsonString();
        _onResultCallback(status, score, 0, 0, 0, 0, result, live, -1, 0);
    }
}
