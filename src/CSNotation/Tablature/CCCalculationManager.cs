using com.quorble.BGT.structs;
using CSAppScripts;
using StageEngine;

/// <summary>
/// Works out once for a whole track what is drawn as meshes, and where its syllables stand. Each layer has its own,
/// since a lesson holds several at a time.
/// </summary>
public sealed class CCCalculationManager
{
    public static bool useBallPathShader = true, useBackNodeShader = true, useMeasureShader = true;
    public static readonly Color GuitarColor = Color.Parse("86CFFF");

    const float BarLineWidth = 3, LyricNudge = 12, LyricDrop = -30;

    public float radius, spaceHeight;
    public float[] stringYArr;
    public int stringNum;
    public Vector2 noteBackgroundSize = new(30, 30);

    public Vector3[][] beatBallVertexArr, beatBackVertexArr, measureNodeVertexArr;
    public Vector2[][] beatBallUvArr, beatBackUvArr, measureNodeUvArr;
    public int[][] beatBallIndexArr, beatBackIndexArr, measureNodeIndexArr;
    /// <summary>By beat and corner: the discs of an untouched beat, of a guitar's, of a right and of a wrong one.</summary>
    public Color[][] beatBackColorArr, beatBackGuitarColorArr, beatBackRightColorArr, beatBackWrongColorArr;
    public float[] lyricsWidth, lyricsLeftSpan, lyricsTopSpan;

    public QuadMesh DiscsOf(int beat) => new(beatBackVertexArr[beat], beatBackUvArr[beat], beatBackIndexArr[beat]);
    public DiscColors ColorsOf(int beat, bool isGuitar) =>
        new((isGuitar ? beatBackGuitarColorArr : beatBackColorArr)[beat], beatBackRightColorArr[beat], beatBackWrongColorArr[beat]);

    public QuadMesh LinesOf(int measure) => new(measureNodeVertexArr[measure], measureNodeUvArr[measure], measureNodeIndexArr[measure]);

    public static void calUVI(float x, float y, float w, float h, ref int vertex, ref int index,
        ref Vector3[] vertices, ref Vector2[] uv, ref int[] indices)
    {
        if (vertex + 4 > vertices.Length) resizeUVIArray(1, ref vertices, ref uv, ref indices);
        ReadOnlySpan<Vector2> corners = [new(0, 0), new(1, 0), new(1, 1), new(0, 1)];
        foreach (int corner in (ReadOnlySpan<int>)[0, 3, 1, 3, 2, 1]) indices[index++] = vertex + corner;
        foreach (Vector2 corner in corners)
        {
            uv[vertex] = corner;
            vertices[vertex++] = new Vector3(x + corner.x * w, y + corner.y * h) / NotationMesh.UnitsPerMeshUnit;
        }
    }

    public static void resizeUVIArray(int addSize, ref Vector3[] vertices, ref Vector2[] uv, ref int[] indices)
    {
        Array.Resize(ref vertices, vertices.Length + 4 * addSize);
        Array.Resize(ref uv, uv.Length + 4 * addSize);
        Array.Resize(ref indices, indices.Length + 6 * addSize);
    }

    static QuadMesh MeshOf(IEnumerable<Rect> boxes, int room)
    {
        var (vertices, uv, indices) = (new Vector3[4 * room], new Vector2[4 * room], new int[6 * room]);
        int vertex = 0, index = 0;
        foreach (Rect box in boxes) calUVI(box.x, box.y, box.width, box.height, ref vertex, ref index, ref vertices, ref uv, ref indices);
        return new QuadMesh(vertices, uv, indices);
    }

    static (Vector3[][], Vector2[][], int[][]) Tables(int count, Func<int, QuadMesh> meshOf)
    {
        QuadMesh[] meshes = [.. Enumerable.Range(0, count).Select(meshOf)];
        return ([.. meshes.Select(m => m.Vertices)], [.. meshes.Select(m => m.Uv)], [.. meshes.Select(m => m.Indices)]);
    }

    public void CalNoteBackNodeUVI(BeatRender[] beats)
    {
        Vector2 size = noteBackgroundSize;
        Rect Disc(NoteRender note) => new(radius - size.x / 2, TabRhythm.RowOf(stringYArr, note.index) - size.y / 2, size.x, size.y);

        (beatBackVertexArr, beatBackUvArr, beatBackIndexArr) = Tables(beats.Length, i =>
            beats[i] is { isEmpty: 0, noteRenderArr: { } notes } ? MeshOf(notes.Select(Disc), notes.Length) : default);

        Color[][] InOne(Color color) =>
            [.. beatBackVertexArr.Select(corners => corners == null ? null : Enumerable.Repeat(color, corners.Length).ToArray())];
        (beatBackColorArr, beatBackGuitarColorArr) = (InOne(Color.white), InOne(GuitarColor));
        (beatBackRightColorArr, beatBackWrongColorArr) = (InOne(Color.green), InOne(Color.red));
    }

    /// <summary>How many quads the stems, beams and flags of these beats may take.</summary>
    public static int measureBeatSize(BeatRender[] beats, int offset, int length)
    {
        int quads = 2;
        foreach (ref readonly BeatRender beat in beats.AsSpan(offset, length))
            if (beat.isEmpty != 1) quads += beat.denominator switch { <= 7 => 1, 8 => 2, 16 => 3, 32 => 4, _ => 5 };
        return quads;
    }

    public void CalMeasureNodeUVI(MeasureRender[] measures, BeatRender[] beats, float baseNoteWidth, bool verticalMode, float lineMargin = 0)
    {
        var rhythm = new TabRhythm(beats, stringYArr, radius, -spaceHeight, Overhang: 1, noteBackgroundSize.x / 2);
        List<(int First, int Count)> groups = [];
        Rect BarLine(float x) => new(x - BarLineWidth / 2, spaceHeight / 2, BarLineWidth, spaceHeight * (stringNum - 1));

        (measureNodeVertexArr, measureNodeUvArr, measureNodeIndexArr) = Tables(measures.Length, m =>
        {
            MeasureRender measure = measures[m];
            List<Rect> boxes = [BarLine(TabRhythm.BarLineX(measure, beats, baseNoteWidth, noteBackgroundSize.x, verticalMode, lineMargin))];
            bool closes = m == measures.Length - 1 || (verticalMode && measures[m + 1].measureOffsetWidth == 0);
            if (closes) boxes.Add(BarLine(measure.measureWidth));
            int room = boxes.Count + measureBeatSize(beats, measure.beatOffsetLength, measure.length);

            TabRhythm.Group(measure, beats, groups);
            foreach ((int first, int count) in groups) rhythm.Trace(first, count, boxes);
            return MeshOf(boxes, room);
        });
    }

    public void CalBeatBallUVI(float[][] beatBallYArr) =>
        (beatBallVertexArr, beatBallUvArr, beatBallIndexArr) = Tables(beatBallYArr.Length, row =>
            MeshOf(beatBallYArr[row].Select((y, j) => new Rect(j * CCBeatNode.BeatBallPathWidth, y, 2, 2)), beatBallYArr[row].Length + 5));

    /// <summary>A syllable that is wider than its beat pushes the next one a little to the right, or down a row.</summary>
    public void CalLyricsSpan(Text measuring, BeatRender[] beats, LyricsRender[] lyrics)
    {
        (lyricsWidth, lyricsLeftSpan, lyricsTopSpan) = (new float[lyrics.Length], new float[lyrics.Length], new float[lyrics.Length]);
        for (int i = 0; i < lyrics.Length; i++)
        {
            if (lyrics[i].data == null) continue;
            measuring.Value = lyrics[i].data.Trim();
            lyricsWidth[i] = measuring.GetPreferredWidth();
            if (i == 0) continue;
            if (lyricsTopSpan[i - 1] == LyricDrop)
            {
                // Back in the upper row, the syllable before the last may still be in the way.
                float room = lyrics[i].lyricsOffsetWidth - lyrics[i - 2].lyricsOffsetWidth;
                float taken = lyricsLeftSpan[i - 2] + lyricsWidth[i - 2];
                if (room > 0 && taken > room) lyricsLeftSpan[i] = taken - room + LyricNudge;
                continue;
            }

            float overflow = lyricsLeftSpan[i - 1] + lyricsWidth[i - 1] - beats[lyrics[i - 1].beatRenderIndex].beatWidth;
            if (overflow >= 10) lyricsTopSpan[i] = LyricDrop;
            else if (overflow > 0) lyricsLeftSpan[i] = LyricNudge;
        }
    }

    /// <summary>The same with a measuring text of its own.</summary>
    public void CalLyricsSpan(BeatRender[] beats, LyricsRender[] lyrics)
    {
        Text measuring = NotationPools.NewText("calLyricsSpanText");
        CalLyricsSpan(measuring, beats, lyrics);
        EngineObject.DestroyNow(measuring.Object);
    }
}
