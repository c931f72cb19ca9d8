using CSAppScripts;
using StageEngine;
using StgUtils;

namespace CSNotation;

/// <summary>A chord diagram that draws itself as large as it is: strings upright, the first one on the right, the nut on top.</summary>
public sealed class ChordNodeItem : Component
{
    const int FewestRows = 4;

    public Action<ChordNodeItem, ChordNodeInfor> ChordClickCallback;
    [TemplateField] SceneObject lines, dots, marks, outline;
    [TemplateField] Text baseFretText;
    [TemplateField] Sprite openSprite, mutedSprite;
    [TemplateField] float marginLeft = 44, marginRight = 28, marginTop = 50, marginBottom = 24, dotWidth = 29, markWidth = 20, lineWidth = 3;
    [TemplateField] Color dotColor = Color.white, markColor = Color.white;

    ChordNodeInfor currentChordInfo;
    int baseFret, rows;

    float Width => Rect.Size.x - marginLeft - marginRight;
    float Height => Rect.Size.y - marginTop - marginBottom;
    float StringX(int s) => marginLeft + Width * (1 - s / (currentChordInfo.fretArr.Length - 1f));
    float FretY(int fret) => marginTop + Height * (fret - baseFret + 0.5f) / rows;

    protected override void OnCreated() => ClickListener.Get(Object).onClick = _ => ChordClickCallback?.Invoke(this, currentChordInfo);

    public void showOutLine(bool isShown) => outline.Active = isShown;

    public void setChordData(ChordNodeInfor chord)
    {
        currentChordInfo = chord;
        int highest = chord.fretArr.Max(), lowest = chord.fretArr.Where(fret => fret > 0).DefaultIfEmpty(1).Min();
        baseFret = highest <= FewestRows ? 1 : lowest;
        rows = Math.Max(FewestRows, highest - baseFret + 1);
        baseFretText.Value = baseFret == 1 ? "" : baseFret.ToString();
        Place(baseFretText.Object, marginLeft - dotWidth / 2 - 14, FretY(baseFret), marginLeft, 30);
        DrawLines();
        DrawDots();
        DrawMarks();
    }

    void DrawLines()
    {
        int strings = currentChordInfo.fretArr.Length;
        Fill(lines, rows + 1 + strings, (line, i) =>
        {
            float nut = i == 0 && baseFret == 1 ? lineWidth * 2 : 0;
            if (i <= rows) Place(line, marginLeft + Width / 2, marginTop + Height * i / rows - nut / 2, Width + lineWidth, lineWidth + nut);
            else Place(line, StringX(i - rows - 1), marginTop + Height / 2, lineWidth, Height);
        });
    }

    void DrawDots()
    {
        int[] frets = currentChordInfo.fretArr, fingers = currentChordInfo.fingerArr;
        int[] pressed = [.. Enumerable.Range(0, frets.Length).Where(s => frets[s] > 0)];
        var bar = pressed.GroupBy(s => fingers[s]).Where(group => group.Key > 0 && group.Count() > 1).MaxBy(group => group.Count());
        int first = bar == null ? 0 : 1;
        Fill(dots, pressed.Length + first, (dot, i) =>
        {
            bool isBar = i < first;
            Text finger = dot.GetInChildren<Text>(true);
            dot.setColor(dotColor);
            finger.Object.Active = !isBar;
            if (isBar)
            {
                float right = StringX(bar.First()), left = StringX(bar.Last());
                Place(dot, (left + right) / 2, FretY(frets[bar.First()]), right - left + dotWidth, dotWidth);
                return;
            }
            int s = pressed[i - first];
            finger.Value = fingers[s] > 0 ? fingers[s].ToString() : "";
            Place(dot, StringX(s), FretY(frets[s]), dotWidth, dotWidth);
        });
    }

    void DrawMarks()
    {
        int[] frets = currentChordInfo.fretArr, free = [.. Enumerable.Range(0, frets.Length).Where(s => frets[s] <= 0)];
        Fill(marks, free.Length, (mark, i) =>
        {
            Image image = mark.Get<Image>();
            image.Sprite = frets[free[i]] < 0 ? mutedSprite : openSprite;
            image.Color = markColor;
            Place(mark, StringX(free[i]), marginTop - markWidth, markWidth, markWidth);
        });
    }

    /// <summary>As many copies of a list's first child as asked for.</summary>
    internal static void Fill(SceneObject list, int count, Action<SceneObject, int> draw) =>
        UtilTools.InitChildByTransform(list.Transform.Child(0).Object, list.Transform, count, draw);

    /// <summary>The middle of a part, from the upper left corner.</summary>
    internal static void Place(SceneObject part, float x, float y, float width, float height)
    {
        UiRect rect = part.Rect;
        rect.AnchorMin = rect.AnchorMax = new Vector2(0, 1);
        rect.Pivot = new Vector2(0.5f, 0.5f);
        rect.SizeDelta = new Vector2(width, height);
        rect.AnchoredPosition = new Vector2(x, -y);
    }
}
