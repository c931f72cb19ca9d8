/*
 * Turns a score into rows and shows them with pooled objects. AnalysisData must run first: it
 * fills the beat, row and row start arrays, which share one index. During play layoutBeatWithPoint
 * moves the common parent, stores the rows that have gone and builds those that come, while reload
 * empties the board first. blockIndexDic leads from a tile to its row for taps, misses and
 * NextTile, and oldNameSubIndex holds the last accepted row for ContinuityClick.
 */
using com.quorble.BGT.structs;

namespace CSGames;

// The rows of the song. Only those in view, and the next one, exist as objects.
public sealed partial class WhiteBlockGameManager
{
    public const float TappedAlpha = 0.3f;
    const int Lanes = 4;
    const float bgLineSpace = 120, TileWidth = 117;
    /// <summary>Rows that have passed the line stay until they are behind the clouds.</summary>
    const float BelowLine = 100;

    [TemplateField] SceneObject whiteBlockBeatParentObj;
    [TemplateField] WhiteBlockGameObjectPool pool;
    [TemplateField] Sprite whiteblockNoteSprite, gradientBGSpeite;

    BeatRender[] beatRendersArr = [];
    ConversionBeat[] conversionBeatArr = [];
    float[] rowStarts = [];
    readonly Dictionary<int, SceneObject> shownRows = [];
    /// <summary>The row of each tile on the board.</summary>
    readonly Dictionary<SceneObject, int> blockIndexDic = [];
    /// <summary>Rows with tiles.</summary>
    int totalNumber;
    /// <summary>Up to this row tiles count as tapped, for a child who goes on after a failure.</summary>
    int sparedRow = -1;

    /// <summary>
    /// The start of the last row, not its end; whoever needs the end adds that row's height.
    /// </summary>
    float totalWidth => conversionBeatArr[^1].beatOffsetWidth;

    /// <summary>The tile that comes next, for those who play by the eye.</summary>
    public SceneObject NextTile => blockIndexDic.Where(tile => IsUntapped(tile.Key)).OrderBy(tile => tile.Value).FirstOrDefault().Key;

    /// <summary>
    /// The limit lies between a fresh tile's 1 and TappedAlpha, so a tile still counts as untapped
    /// during the first moments of its fade.
    /// </summary>
    static bool IsUntapped(SceneObject tile) => tile.Get<Image>().Color.a > 0.6f;
    /// <summary>
    /// Gives -1 for anything that is not a tile on the board.
    /// </summary>
    public int RowOf(SceneObject tile) => blockIndexDic.GetValueOrDefault(tile, -1);
    public bool IsHold(int row) => conversionBeatArr[row].IsHold;
    public BeatRender BeatOf(int row) => beatRendersArr[row];

    void AnalysisData(string path)
    {
        if (!File.Exists(path)) throw new InvalidDataException("bgt文件解析有误");
        com.quorble.common.SharedEngine.Scores.Claim(this);
        VandrelScoreData score = VDMiDiManager.Instance.GetMusicScoreRenderData(path, 1, bgLineSpace, 70, 0, 0, 0);
        beatRendersArr = score.trackRenderArr[0].beatRenderArr;
        conversionBeatArr = ConversionBeat.ConversionData(score.trackRenderArr[0]);
        rowStarts = Array.ConvertAll(conversionBeatArr, row => row.beatOffsetWidth);
        totalNumber = conversionBeatArr.Count(row => row.noteaArr.Length > 0);
        // The result divides by totalNumber, so a score without tiles must not get through.
        if (totalNumber == 0) throw new InvalidDataException("The score has no notes.");
        // Units a second. OnFrame multiplies this by SpeedUp for the board, while the fill of a
        // held tile gets 100 units more.
        preSpeed = score.GetTrackRenderWidth(0) / score.totalTime;
        blockTouchControl.speed = preSpeed + 100;
    }

    /// <summary>Builds the rows in view anew.</summary>
    /// <param name="position">Of the first row's start, above the line.</param>
    public void reload(float position)
    {
        while (shownRows.Count > 0) RemoveRow(shownRows.Keys.First());
        layoutBeatWithPoint(position);
    }

    public void layoutBeatWithPoint(float position)
    {
        whiteBlockBeatParentObj.Rect.AnchoredPosition = new Vector2(0, position);
        // The line is at 0, so a row sits on it when its start equals -position. With position
        // -500 the first row kept is the one at 400, and the last is one beyond the top edge.
        int first = RowAt(-position - BelowLine), last = Math.Min(RowAt(Rect.Size.y - position) + 1, conversionBeatArr.Length - 1);
        // Current .NET lets a Dictionary lose entries while it is enumerated, but not gain them,
        // so new rows are built in a separate loop.
        foreach (int row in shownRows.Keys)
            if (row < first || row > last) RemoveRow(row);
        for (int row = first; row <= last; row++)
            if (!shownRows.ContainsKey(row)) CreateWhiteBlockBeat(row);
    }

    /// <summary>
    /// Places before the song occur during the lead-in and count as row 0.
    /// </summary>
    int RowAt(float place) => place <= 0 ? 0 : RowSearch.IndexAt(rowStarts, place);

    SceneObject Take(string key, string name, SceneObject parent)
    {
        SceneObject taken = pool.GetGameObject(key, template => Copy(template, parent.Transform));
        taken.Transform.SetParent(parent.Transform, false);
        taken.Transform.SetLast();
        // BlockTouchControl recognises white places by this name, so the prefix must stay the same
        // in both.
        taken.Name = name;
        return taken;
    }

    void CreateWhiteBlockBeat(int index)
    {
        ConversionBeat beat = conversionBeatArr[index];
        SceneObject row = shownRows[index] = Take(WhiteBlockGameObjectPool.Row, "WhiteBlockBeatItem" + index, whiteBlockBeatParentObj);
        row.Rect.SizeDelta = new Vector2(row.Rect.SizeDelta.x, beat.beatWidth);
        row.Rect.AnchoredPosition = new Vector2(0, beat.beatOffsetWidth);
        CreateWhiteBlockNote(index, beat, row);
        SetCheckNote(beat, row.getChildByName("EmptyCheck"));
    }

    /// <summary>A row keeps its white places, also while it waits in the pool.</summary>
    void SetCheckNote(ConversionBeat beat, SceneObject cells)
    {
        // Rests and tied notes have no tiles, and so no white places to touch by mistake. Cells
        // left from the row's earlier use are kept, or they would pile up.
        cells.Active = beat.noteaArr.Length > 0;
        if (!cells.Active || cells.Transform.ChildCount > 0) return;
        for (int lane = 0; lane < Lanes; lane++)
        {
            SceneObject cell = Take(WhiteBlockGameObjectPool.Cell, "CheckNoteItem" + lane, cells);
            // Lanes 0 to 3 lie at -180, -60, 60 and 180.
            cell.Rect.AnchoredPosition = cell.Rect.AnchoredPosition with { x = (lane - 1.5f) * bgLineSpace };
        }
    }

    void CreateWhiteBlockNote(int index, ConversionBeat beat, SceneObject row)
    {
        for (int i = 0; i < beat.noteaArr.Length; i++)
        {
            SceneObject tile = Take(WhiteBlockGameObjectPool.Tile, "WhiteBlockNoteItem" + i, row);
            tile.Rect.SizeDelta = new Vector2(TileWidth, beat.beatWidth - 10);
            // Here lanes count from 1, which gives -175.5, -55.5, 64.5 and 184.5.
            tile.Rect.AnchoredPosition = new Vector2((beat.noteaArr[i].index - 1) * bgLineSpace - 1.5f * TileWidth, 5);
            Image face = tile.Get<Image>();
            // A reused tile may still be fading from its last tap, which would overwrite the
            // colour set below.
            Tween.Kill(face);
            face.Sprite = beat.IsHold ? gradientBGSpeite : whiteblockNoteSprite;
            // A spared tile is built as if tapped: it refuses taps, and passing the line is no
            // miss.
            face.Color = Color.white.WithAlpha(index <= sparedRow ? TappedAlpha : 1);
            // Brings back the note that a tap hid, and hides the fill and label of an earlier
            // hold.
            foreach (SceneObject part in tile.GetChilds()) part.Active = part.Name == "Note" || part.Name == "UpSlider" && beat.IsHold;
            blockIndexDic[tile] = index;
        }
    }

    void RemoveRow(int index)
    {
        shownRows.Remove(index, out SceneObject row);
        foreach ((SceneObject tile, int itsRow) in blockIndexDic)
        {
            if (itsRow != index) continue;
            blockIndexDic.Remove(tile);
            // Without this a held tile would go on filling in the pool, or in its next row.
            blockTouchControl.Forget(tile);
            pool.StoreObj(WhiteBlockGameObjectPool.Tile, tile);
        }
        pool.StoreObj(WhiteBlockGameObjectPool.Row, row);
    }

    /// <summary>Nobody jumps over a row. An accepted one is the last from now on.</summary>
    public bool ContinuityClick(int row)
    {
        ConversionBeat last = conversionBeatArr[oldNameSubIndex];
        // After a row at 240 that is 120 high, one at 360 is accepted and one at 480 refused.
        // Rests between them have no height and do not get in the way. The same row passes again,
        // which the second tile of a chord needs.
        if (conversionBeatArr[row].beatOffsetWidth - last.beatOffsetWidth > last.beatWidth) return false;
        oldNameSubIndex = row;
        return true;
    }
}
