using StageEngine;

namespace StgComm;

/// <summary>Layout of the staff views; their hosts set it before a score is laid out.</summary>
public static class MusicNotationConfig
{
    /// <summary>Measures in front of the score.</summary>
    public static int headMeasureNum;
    public static float spaceHeight = 16;
    public static float baseNoteWidth = 48;
    public static float globalScale = 0.53f;
    /// <summary>Of the play cursor, from the left edge.</summary>
    public static float cursorOffsetWidth;
    public static bool cursorActive = true;
    /// <summary>Shows every bar line between measures.</summary>
    public static bool measureSplitActive = true;

    static MusicNotationConfig() =>
        FrameLoop.Beginning += () =>
            (headMeasureNum, spaceHeight, baseNoteWidth, globalScale, cursorOffsetWidth, cursorActive, measureSplitActive) =
                (0, 16, 48, 0.53f, 0, true, true);

    /// <summary>The sizes are made for a staff space of 30.</summary>
    public static void reScaleRectSize(float _spaceHeight, ref Rect rect)
    {
        rect.width *= _spaceHeight / 30;
        rect.height *= _spaceHeight / 30;
    }
}
