/*
 * Draws a single note from plain images under a root of its own: head, stem, a line at the head's
 * height and the beams at the top of the stem. Init does all the work and returns the object, and
 * the local Draw gives the parts one colour. The parts are placed from HeadY and the stem's
 * position, so a change to either moves them together.
 */
namespace CrossTheRiver;

/// <summary>One note of a <see cref="RhythmGrouping"/>.</summary>
public sealed class BeatData
{
    public const float cs_defWide = 41, cs_spacing = 15;
    const float HeadY = -45, StemWidth = 2;
    static readonly Vector2 cs_noteHeadSize = new(20, 15), cs_horizontalLine0Size = new(31.8f, 1), cs_horizontalLinTopSize = new(41, 7.5f);

    public UiRect root;
    public Image m_noteHeadImg, m_verticalLine;
    public Image[] m_topLineArr;

    public BeatData Init(int index, int duration, float verticalLinelength, RhythmGrouping parent, Color color)
    {
        var sprites = RhythmGrouping.mnSpriteSet;
        root = StgUIUtil.GetRectT("BeatData-" + index, parent.root);
        // Sets the stem flush with the right edge of the centred head: (20 - 2) / 2 = 9.
        float stemX = (cs_noteHeadSize.x - StemWidth) / 2;
        // A duration of 2 gets the half-note head; other values share the quarter-note head and
        // differ by their beams.
        Sprite head = duration == 2 ? sprites.noteHeadHalf : sprites.noteHeadQuarter;
        m_noteHeadImg = Draw(head, "音符头", StgUIUtil.Centre, cs_noteHeadSize).SetPos(0, HeadY);
        m_verticalLine = Draw(sprites.unit44, "竖线", StgUIUtil.Bottom, new(StemWidth, verticalLinelength)).SetPos(stemX, HeadY);
        Draw(sprites.unit44, "底虚线", StgUIUtil.Centre, cs_horizontalLine0Size).SetPos(0, HeadY);

        // A beam reaches back to the note before.
        m_topLineArr = new Image[index == 0 ? 0 : Math.Max(RhythmUtils.GetIndex(duration) - 2, 0)];
        // Beams are stacked downwards from the stem's top, cs_spacing apart: with a stem of 60 the
        // first lies at -45 + 60 = 15 and the second at 0.
        for (int k = 0; k < m_topLineArr.Length; k++)
            m_topLineArr[k] = Draw(sprites.unit44, "顶-" + k, StgUIUtil.Right, cs_horizontalLinTopSize)
                .SetPos(stemX, HeadY + verticalLinelength - cs_spacing * k);
        return this;

        Image Draw(Sprite sprite, string name, int pivot, Vector2 size)
        {
            Image image = StgUIUtil.CreateImage(sprite, name, root, pivot);
            image.Color = color;
            return image.SetSize(size.x, size.y);
        }
    }
}
