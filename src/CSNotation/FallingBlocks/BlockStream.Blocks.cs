using com.quorble.BGT.structs;
using com.quorble.common;
using CSAppScripts;
using CSUtils;
using StageEngine;

namespace CSNotation;

// Blocks exist for one screen of points at a time.
public abstract partial class BlockStream
{
    const string PoolName = "ItemPool";
    const float WhiteBlock = 41, BlackBlock = 32;
    /// <summary>How far below the line a point's blocks are taken back.</summary>
    const float RecycleDepth = 150;
    /// <summary>Blocks beyond so many are let go of a few at a time, every so many seconds.</summary>
    const int KeptBlocks = 100, CulledAtOnce = 5, CullSeconds = 110;

    int currLoadIndex, currBlockIndex;
    float contentScale = 1;

    protected virtual int PreloadedBlocks => 100;

    IEnumerable<PointBean> LoadedPoints => usePointList.Concat(isCollidedPointList);

    bool WantsPoints =>
        currLoadIndex < Points.Count
            && (usePointList.Count == 0 || usePointList[^1].startPiont - usePointList[0].startPiont < ScreenSize.y);

    void initPool()
    {
        CLog.i(GetType().Name, "----------------- initPool");
        ObjectPool.getInstance().createPool(PoolName, PreloadedBlocks, LoadBlockTemplate());
        Every(CullSeconds, () => ObjectPool.getInstance().cullPool(PoolName, KeptBlocks, CulledAtOnce));
    }

    void loadGame()
    {
        while (WantsPoints)
        {
            loadBeat();
            if (isFirstMoveCenter && usePointList[^1].isActive) moveToCenter(usePointList[^1]);
        }
        isLoadGame = true;
    }

    void createPoint()
    {
        if (WantsPoints) loadBeat();
        if (isFirstMoveCenter && usePointList is [.., { isActive: true } last]) moveToCenter(last);
        if (isAnimMoveCenter && usePointList.Find(point => point.isActive) is PointBean next) animMoveToCenter(next);
    }

    void loadBeat()
    {
        PointBean point = Measure(Points[currLoadIndex++] with { }, contentScale);
        point.pitchGameObjectArr = [.. point.Notes.Select(note => MakeBlock(note.Beat, Piano.KeyOf(note.Pitch)))];
        usePointList.Add(point);
    }

    static float BlockWidth(SceneObject key) => key.Tag == "white" ? WhiteBlock : BlackBlock;

    /// <summary>From the left edge of the keyboard, unzoomed.</summary>
    static float MiddleOf(SceneObject key) => key.Rect.AnchoredPosition.x + (0.5f - key.Rect.Pivot.x) * key.Rect.Size.x;

    /// <summary>Finds out where the visible blocks of a loaded point are.</summary>
    PointBean Measure(PointBean point, float scale)
    {
        (point.minPositionX, point.maxPositionX, point.isActive) = (float.MaxValue, 0, false);
        foreach ((BeatRender beat, int pitch) in point.Notes)
        {
            if (!IsPlayed(beat)) continue;
            float left = scale * (MiddleOf(Piano.KeyOf(pitch)) - BlockWidth(Piano.KeyOf(pitch)) / 2);
            (point.minPositionX, point.maxPositionX) = (MathF.Min(point.minPositionX, left), MathF.Max(point.maxPositionX, left));
            point.isActive = true;
        }
        return point;
    }

    public static Image FillOf(SceneObject block) => block.getChildByName("Image").Get<Image>();

    SceneObject MakeBlock(in BeatRender beat, SceneObject key)
    {
        var block = (SceneObject)ObjectPool.getInstance()[PoolName];
        Image fill = FillOf(block);
        (fill.Object.Active, fill.FillAmount) = (false, 0);
        block.Name = (beat.isEmpty == 1 ? "multi" : "") + (beat.beatRenderIndex == 0 ? "Right" : "Left") + currBlockIndex++;
        block.setColor(ColorOf(beat));
        block.setParent(Object);
        block.setContentSize(BlockWidth(key), beat.beatWidth);
        block.setPosition(MiddleOf(key), beat.beatOffsetWidth);
        block.setScaleX(1 / contentScale);
        block.Active = IsPlayed(beat);
        return block;
    }

    void recyclePoint(float offset)
    {
        if (isCollidedPointList is not [PointBean point, ..] || offset < point.endPiont + RecycleDepth) return;
        ReturnBlocks(point);
        isCollidedPointList.RemoveAt(0);
    }

    static void ReturnBlocks(PointBean point)
    {
        foreach (SceneObject block in point.pitchGameObjectArr)
        {
            Tween.Kill(FillOf(block));
            ObjectPool.getInstance()[PoolName] = block;
        }
    }

    // Zoom

    public void updataContentScale() => contentScale = contentRt.LocalScale.x;

    /// <summary>Blocks keep their width on the screen whatever the zoom of the keys.</summary>
    public void resetBlockScale(float KeyScale)
    {
        foreach (SceneObject block in LoadedPoints.SelectMany(point => point.pitchGameObjectArr)) block.setScaleX(1 / KeyScale);
        foreach (PointBean point in LoadedPoints) Measure(point, contentScale);
    }

    /// <summary>The white keys that the widest three points in a row need; negative for a score of fewer points.</summary>
    public int calShowMaxKeyNumber()
    {
        float widest = float.MinValue;
        foreach (PointBean[] group in Points.Select(point => Measure(point with { }, 1)).Chunk(3).Where(group => group.Length == 3))
            widest = MathF.Max(widest, group.Max(point => point.maxPositionX) - group.Min(point => point.minPositionX));
        return widest < 0 ? -1 : WhiteKeysFor(widest);
    }

    /// <summary>The white keys that the widest chord needs, whose notes both hands may share.</summary>
    public int KeysOfWidestChord =>
        WhiteKeysFor(Points.Select(point => Measure(point with { }, 1)).Where(point => point.isActive)
            .Select(point => point.maxPositionX - point.minPositionX).DefaultIfEmpty().Max());

    int WhiteKeysFor(float width) => (int)MathF.Ceiling((width + WhiteBlock) / Piano.WhiteKeyWidth());
}
