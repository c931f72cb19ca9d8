using CSAppScripts;
using StageEngine;

namespace CSNotation;

// The chords and the beat marks. Both lists count from the mark at which a chord is due, and use a few nodes again and again.
public sealed partial class ChordPracticeRhythm
{
    const float cellWSpace = 200, MarkHeight = 12;
    const int Cells = 6;
    static readonly Vector2 chordSize = new(250, 300);
    static readonly Color Ink = Color.Parse("#696969"), Violet = Color.Parse("#CC5FEF");

    [TemplateField] UiRect chordContent, lineContent;
    [TemplateField] SceneObject chordTemplate, markTemplate;

    /// <summary>Chord k stands in cell k modulo their number.</summary>
    [NotCopied] readonly List<ChordNodeItem> cells = [];
    int nextCell;

    static float MeasureWidth => cellWSpace + chordSize.x;
    static string NameOf(int chord) => chord.ToString("D2");

    void FillLists()
    {
        while (cells.Count < Cells) cells.Add(Copy(chordTemplate, chordContent).Get<ChordNodeItem>());
        foreach (ChordNodeItem cell in cells) cell.Object.Active = false;
        while (lineContent.ChildCount > 0) DestroyNow(lineContent.Child(0).Object);
        nextCell = 0;
        MoveLists();
    }

    void MoveLists()
    {
        float measures = currTime / (Data.tempoSpeed * Data.numerator);
        chordContent.AnchoredPosition = lineContent.AnchoredPosition = new Vector2(-measures * MeasureWidth, 0);
        pbBar.FillAmount = measures / (Data.totalChordNum + 1);
        while (nextCell < Data.totalChordNum && nextCell < measures + Cells / 2)
        {
            ShowChord(nextCell);
            ShowMarks(nextCell++);
        }
    }

    void ShowChord(int index)
    {
        ChordNodeItem cell = cells[index % Cells];
        (cell.Object.Active, cell.Object.Name) = (true, NameOf(index));
        cell.configUI(Style);
        cell.showOutLine(false);
        cell.setChordData(Data.ChordAt(index));
        cell.Object.Rect.AnchoredPosition = new Vector2((index + 1) * MeasureWidth, 0);
    }

    /// <summary>The last measure also has the mark that ends it.</summary>
    void ShowMarks(int measure)
    {
        int first = measure * Data.numerator, count = Data.numerator + (measure == Data.totalChordNum - 1 ? 1 : 0);
        for (int beat = first; beat < first + count; beat++)
        {
            bool isFull = lineContent.ChildCount > Cells * Data.numerator;
            SceneObject mark = isFull ? lineContent.Child(0).Object : Copy(markTemplate, lineContent);
            mark.Transform.SetLast();
            mark.setColor(Violet);
            mark.setContentSizeY(MarkHeight * WeightOf(beat));
            mark.Rect.AnchoredPosition = new Vector2(MeasureWidth + beat * MeasureWidth / Data.numerator, 0);
        }
    }

    void Style(ChordNodeItem item)
    {
        (item.CHORD_DIRECTION, item.CHORD_SIZE) = (ChordNodeItem.ChordDirection.Vertical, chordSize);
        item.SHOW_CHORD_NAME = item.SHOW_FINGER_NUM = item.SHOW_TONE_NAME = item.SHOW_FINGER_COLOR = true;
        (item.OOXX_WIDTH, item.FINGER_DOT_WIDTH, item.TONE_NAME_SIZE) = (15, 40, 10);
        (item.BORDER_MARGIN_LEFT, item.BORDER_MARGIN_RIGHT, item.BORDER_MARGIN_TOP, item.BORDER_MARGIN_BOTTOM) = (30, 30, 80, 20);
        (item.SHOW_CHORD_NAME_ONLY, item.CHORD_NAME_FONT_SIZE) = (!Data.showChord, Data.showChord ? 40 : 60);
        item.CHORD_NAME_ANCHOR = TextAlign.MiddleCenter;
        item.BORDER_COLOR = item.TEXT_COLOR = item.OOXX_COLOR = Ink;
        item.BORDER_BG_COLOR = item.CHORD_BG_COLOR = Color.white;
        (item.FINGER_COLOR, item.EXTEND_BUTTON_SIZE, item.OUTLINE_DISTANCE) = (Violet, new Vector2(30, 30), 6);
    }

    void Outline(int index, Color color)
    {
        ChordNodeItem cell = cells[index % Cells];
        if (cell.Object.Name != NameOf(index)) return;
        cell.OUTLINE_COLOR = color;
        cell.showOutLine(true);
    }
}
