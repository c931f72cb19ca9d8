using com.quorble.Audio;
using com.quorble.BGT;
using com.quorble.BGT.structs;
using com.quorble.common;
using com.quorble.MusicalNotation;

namespace CSGames;

// The staff, the melody on it, and where a dropped piece goes. Heights and places are those within the board.
public sealed partial class GRhythm_DictationPitch
{
    const string Folder = "GRhythm_DictationPitch/", QuarterPool = "beatPitchObj", HalfPool = "diaeresisObj";
    const float spaceHeight = 90, spaceWidth = 90, firstLinePosY = -100, startNoteOffWidth = 37, StartMeasureOffWidth = 27;
    const float belowLinePosY = firstLinePosY - spaceHeight, upLinePosY = firstLinePosY + 4 * spaceHeight, Reach = 20;
    const int Steps = 8, PoolSize = 15;
    /// <summary>The upper edges of the bands, from C4 upwards. Those above C5 count as C5.</summary>
    static readonly float[] bandTops = [-155, -120, -75, -30, 15, 60, 105, 150, 195, 240, 285];

    // Set by the template
    public UiRect noteBack, rhythmLine, barLine, upHorn, promptBox, dropPoint, belowOneLineObj, correctRole;
    public SceneObject beatParent, dicationNote, diaeresis;
    public ClipPlayer correctRoleAnim;

    /// <summary>The slot of the piece that is being dragged.</summary>
    [NotCopied] public int currentPlaceIndex { get; private set; }
    [NotCopied] public List<BeatPosData> beatPosDataList { get; } = [];
    readonly List<DictationNoteItem> pieces = [];
    List<List<DictationBGTData>> beatDataList = [];
    Vector2 rhythmLinePos;
    /// <summary>The height to which notes fall.</summary>
    [NotCopied] public float dropPos { get; private set; }
    /// <summary>The step of the last height that was asked for.</summary>
    int placeScaleNum;
    float limitPosX, moveSpeed;
    bool isHintShown;

    void InitObject()
    {
        ObjectPool.getInstance().createPool(QuarterPool, PoolSize, dicationNote);
        ObjectPool.getInstance().createPool(HalfPool, PoolSize, diaeresis);
        backMusic.Clip = ClipOf("bgm");

        // The template measures the line's home from the left edge.
        int half = ScreenResolution.width / 2;
        rhythmLinePos = rhythmLine.AnchoredPosition -= new Vector2(half, 0);
        limitPosX = half - 10;
        dropPos = dropPoint.AnchoredPosition.y;
        noteBack.SizeDelta = new(2 * limitPosX, 0);
    }

    void CreatNoteLine()
    {
        SceneObject line = LittleGameAssetsTools.Load<SceneObject>(Folder + "Prefabs/Prefabs/LineImage");
        for (int i = 0; i < 5; i++)
        {
            UiRect rect = Copy(line, noteBack).Rect;
            (float height, float thickness) = StripStaff.LineAt(noteBack.Object, i * spaceHeight, rect.SizeDelta.y);
            (rect.AnchoredPosition, rect.SizeDelta) = (new(0, firstLinePosY + height), new(0, thickness));
        }
        upHorn.AnchoredPosition = new(limitPosX - 100, upLinePosY + 60);
    }

    // The material

    void GetGameData(JsonNode games)
    {
        // Stored materials end with an entry that is no question.
        JsonNode[] questions = [.. games.At(0).At("material_data").At(0).At("Arr").Items().SkipLast(1)];
        TrackRender track = default;
        beatDataList = [];
        foreach (JsonNode question in questions)
        {
            BGTParse.newBgtRender();
            string path = LessonUtil.URLtoLessonPath(question.Text("bgt"), false);
            MusicScoreRender score = ScoreLayout.Make(path, 0, spaceWidth, spaceHeight, ScreenResolution.width, 20, 0, [0]);
            track = score.trackRenderArr[0];
            beatDataList.Add(GetbgtData(score, LessonUtil.URLtoLessonPath(question.Text("bgmusic"), false)));
        }
        if (beatDataList.Count == 0 || beatDataList.Exists(notes => notes.Count == 0))
            throw new InvalidDataException("A dictation needs at least one question, and a note in each.");
        DrawBarLines(track.measureRenderLength, track.measureWidthArr[0]);
        currentStemCount = 1;
        SetStemData();
    }

    List<DictationBGTData> CurrentNotes => beatDataList[currentStemCount - 1];

    static List<DictationBGTData> GetbgtData(MusicScoreRender score, string mp3Path) =>
    [
        .. Stroke.Of(score.trackRenderArr[0]).Select((stroke, place) =>
        {
            BeatRender beat = score.trackRenderArr[0].beatRenderArr[stroke.Beat];
            int position = beat.noteRenderArr[^1].positionIndex;
            if (position < -2) position = -position;
            return new DictationBGTData
            {
                totalTime = score.totalTime,
                beatPlaceIndex = place,
                mp3Path = mp3Path,
                duration = beat.duration,
                beatTime = beat.beatTime,
                offsetTime = beat.beatOffsetTime,
                beatWidth = beat.beatWidth,
                beatOffsetWidth = beat.beatOffsetWidth,
                numbered = Math.Min(position + 3, Steps),
                positionIndex = position,
            };
        }),
    ];

    void DrawBarLines(int measures, float width)
    {
        foreach (SceneObject old in noteBack.Object.getChildren().Where(child => child.Name == "Bar").ToArray()) Destroy(old);
        for (int i = 1; i <= measures; i++)
        {
            float x = rhythmLinePos.x + StartMeasureOffWidth + i * width;
            if (x >= limitPosX) return;
            SceneObject bar = Copy(barLine.Object, noteBack);
            (bar.Name, bar.Active) = ("Bar", true);
            bar.Rect.AnchoredPosition = new(x, firstLinePosY + 2 * spaceHeight);
        }
    }

    void SetStemData()
    {
        ClearObj();
        (resultJudgmentNum, correctBeatNum, currentPlaceIndex, isPlayingOnce) = (0, 0, 0, false);
        DictationBGTData first = CurrentNotes[0];
        moveSpeed = first.beatWidth / first.beatTime;
        mp3StartTime = first.offsetTime;
        CreatAllNodeData();
        AudioProcess.clearAllTracks();
        AudioProcess.addAudioTrackFileName(first.mp3Path);
    }

    /// <summary>Puts as much of the current melody on the staff as fits.</summary>
    void CreatAllNodeData()
    {
        List<DictationBGTData> notes = CurrentNotes;
        foreach (DictationBGTData note in notes)
        {
            float x = rhythmLinePos.x + startNoteOffWidth + note.beatOffsetWidth - notes[0].beatOffsetWidth;
            if (x >= limitPosX - spaceWidth) break;
            CreatNote(note, new(x, firstLinePosY + spaceHeight * note.positionIndex / 2));
        }
        mp3EndTime = (pieces.Count < notes.Count ? notes[pieces.Count].offsetTime : notes[0].totalTime) - mp3StartTime;
    }

    public static bool IsHalf(int duration) => duration == 2;
    static string PoolOf(int duration) => IsHalf(duration) ? HalfPool : QuarterPool;

    void CreatNote(DictationBGTData note, Vector2 place)
    {
        var made = (SceneObject)ObjectPool.getInstance()[PoolOf(note.duration)];
        made.Name = "Note" + note.beatPlaceIndex;
        made.Transform.SetParent(beatParent.Transform, false);
        DictationNoteItem piece = made.Get<DictationNoteItem>();
        piece.InitData(this, note);
        piece.SetPos(place);
        pieces.Add(piece);
        beatPosDataList.Add(new()
        {
            correctPos = place,
            correctBeredNum = note.numbered,
            beatRenderIndex = note.beatPlaceIndex,
            beatDuartionNum = note.duration,
        });
    }

    void ClearObj()
    {
        foreach (DictationNoteItem piece in pieces) ObjectPool.getInstance()[PoolOf(piece.durationNum)] = piece.Object;
        pieces.Clear();
        beatPosDataList.Clear();
    }

    // Placing

    /// <summary>The step at a height (isDrag), or the height of the line or space that it belongs to; 0 off the staff.</summary>
    /// <param name="step">Asks for this step, whatever the height.</param>
    public float GetBeatPosY(float y, bool isDrag, int step = 0)
    {
        int band = step > 0 ? step : y < belowLinePosY - Reach ? 0 : Array.FindIndex(bandTops, top => y < top) + 1;
        placeScaleNum = Math.Min(band, Steps);
        if (isDrag) return placeScaleNum;
        return band == 0 ? 0 : belowLinePosY + (band - 1) * spaceHeight / 2;
    }

    public PlaceIndexData GetBeatScaleNum(int place) => new(beatPosDataList[place].correctBeredNum, beatPosDataList[place].beatDuartionNum);

    /// <summary>A piece on the staff keeps its slot; any other (-1) gets the leftmost free one.</summary>
    public void GetCurrentPlaceData(int index)
    {
        int place = beatPosDataList.FindIndex(slot => index < 0 ? !slot.isDragUp : slot.isDragUp && slot.beatRenderIndex == index);
        if (place >= 0) currentPlaceIndex = place;
    }

    public void ShowDottedLine()
    {
        float x = beatPosDataList[currentPlaceIndex].correctPos.x;
        promptBox.Object.Active = true;
        promptBox.AnchoredPosition = new(x + 65, promptBox.AnchoredPosition.y);
        belowOneLineObj.AnchoredPosition = new(x, belowLinePosY);
    }

    /// <summary>The ledger line shows while a piece is carried just below the staff.</summary>
    public void ShowLedgerFor(float y) => belowOneLineObj.Object.Active = y is >= belowLinePosY - Reach and <= firstLinePosY;

    public void AnimDragEnd(int index)
    {
        DictationNoteItem piece = pieces[index];
        BeatPosData slot = beatPosDataList[currentPlaceIndex];
        float height = piece.Rect.AnchoredPosition.y;
        if (height is >= belowLinePosY - Reach and <= upLinePosY + Reach)
        {
            float y = GetBeatPosY(height, false);
            (slot.isDragUp, slot.beatRenderIndex) = (true, index);
            piece.Settle(currentPlaceIndex, placeScaleNum, new(slot.correctPos.x, y));
        }
        else
        {
            if (piece.isPlace) (slot.isDragUp, slot.beatRenderIndex) = (false, -1);
            piece.GoBack();
        }
        promptBox.Object.Active = belowOneLineObj.Object.Active = false;
        isDragComplete = pieces.TrueForAll(other => other.isPlace);
        if (isDragComplete) GoOnAfter(2, StartJudging);
    }

    /// <summary>A helper comes down from above the screen (1), or goes back there.</summary>
    public void CorrectTips(int state)
    {
        bool isShown = state == 1;
        if (isShown == isHintShown) return;
        isHintShown = isShown;
        PlayAnimation(correctRoleAnim, "idle", isShown, false);
        float way = Math.Abs(2 * correctRole.Parent.Object.Rect.AnchoredPosition.y);
        Tween.Kill(correctRole);
        Tween.MoveAnchoredY(correctRole, isShown ? -way : 0, 0.5f);
    }
}
