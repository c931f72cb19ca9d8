using CSAppScripts;
using StageEngine;
using StgUtils;

namespace CSNotation;

/// <summary>A neck to press frets on. Above the nut a tap silences a string or lets it sound.</summary>
public sealed class DrawGuitarPlate : Component
{
    /// <summary>Frets for each string, the lowest place first, and the string and fret that were tapped.</summary>
    public Action<int[], Vector2> onClickCall;
    [TemplateField] float TOP_DIS = 70, LEFT_DIS = 60, BOTTOM_DIS = 20, RIGHT_DIS = 40, FRET_DIS = 76, pointWidth = 46;
    [TemplateField] int total_fret_num = 12, fretSpan = 5;
    [TemplateField] SceneObject frets, strings, inlays, numbers, points, marks;
    [TemplateField] Sprite openSprite, mutedSprite;

    int[] fretArr = [];

    float StringDistance => (Rect.Size.x - LEFT_DIS - RIGHT_DIS) / (fretArr.Length - 1);
    float StringX(int s) => LEFT_DIS + StringDistance * s;
    float FretY(float fret) => TOP_DIS + FRET_DIS * (fret - 0.5f);

    protected override void OnCreated() => ClickListener.Get(Object).onClickCarryEventData = OnClick;

    public void Init(int stringNum)
    {
        fretArr = new int[stringNum];
        Object.setContentSizeY(TOP_DIS + BOTTOM_DIS + FRET_DIS * total_fret_num);
        float width = Rect.Size.x - LEFT_DIS - RIGHT_DIS, height = FRET_DIS * total_fret_num;
        ChordNodeItem.Fill(frets, total_fret_num + 1, (line, k) =>
            ChordNodeItem.Place(line, LEFT_DIS + width / 2, TOP_DIS + FRET_DIS * k, width + 6, k == 0 ? 12 : 4));
        ChordNodeItem.Fill(strings, stringNum, (line, s) =>
            ChordNodeItem.Place(line, StringX(s), TOP_DIS + height / 2, 3 + (stringNum - 1 - s) * 0.6f, height));
        ChordNodeItem.Fill(numbers, total_fret_num, (number, k) =>
        {
            number.Get<Text>().Value = (k + 1).ToString();
            ChordNodeItem.Place(number, LEFT_DIS / 2 - 6, FretY(k + 1), 44, 36);
        });
        (float String, int Fret)[] places = stringNum == 6
            ? [(2.5f, 5), (2.5f, 7), (2.5f, 9), (1.5f, 12), (3.5f, 12)]
            : [(1.5f, 5), (1.5f, 7), (1.5f, 10), (0.6f, 12), (2.4f, 12)];
        ChordNodeItem.Fill(inlays, places.Length, (dot, i) =>
            ChordNodeItem.Place(dot, StringX(0) + StringDistance * places[i].String, FretY(places[i].Fret), 24, 24));
        ResetChordInfor();
    }

    /// <summary>Every string sounds open.</summary>
    public void ResetChordInfor()
    {
        Array.Clear(fretArr);
        DrawPoint();
    }

    void OnClick(SceneObject tapped, PointerEvent e)
    {
        if (!UiSpace.ScreenToLocal(Rect, e.Position, e.PressCamera, out Vector2 at)) return;
        float x = at.x - Rect.LocalRect.x, y = Rect.LocalRect.y + Rect.LocalRect.height - at.y;
        int s = Math.Clamp((int)MathF.Round((x - LEFT_DIS) / StringDistance), 0, fretArr.Length - 1);
        int fret = y < TOP_DIS ? 0 : Math.Min((int)((y - TOP_DIS) / FRET_DIS) + 1, total_fret_num);
        if (!Calculate(s, fret)) return;
        DrawPoint();
        onClickCall?.Invoke([.. fretArr], new Vector2(s + 1, fret));
    }

    bool Calculate(int s, int fret)
    {
        if (fret == 0) fretArr[s] = fretArr[s] < 0 ? 0 : -1;
        else if (fretArr[s] == fret) fretArr[s] = 0;
        else if (CheckLegitimacy(s, fret)) fretArr[s] = fret;
        else return false;
        return true;
    }

    /// <summary>A hand reaches only so far.</summary>
    bool CheckLegitimacy(int s, int fret)
    {
        for (int other = 0; other < fretArr.Length; other++)
            if (other != s && fretArr[other] > 0 && Math.Abs(fretArr[other] - fret) >= fretSpan) return false;
        return true;
    }

    void DrawPoint()
    {
        int[] pressed = [.. Enumerable.Range(0, fretArr.Length).Where(s => fretArr[s] > 0)];
        ChordNodeItem.Fill(points, pressed.Length, (point, i) =>
            ChordNodeItem.Place(point, StringX(pressed[i]), FretY(fretArr[pressed[i]]), pointWidth, pointWidth));
        ChordNodeItem.Fill(marks, fretArr.Length, (mark, s) =>
        {
            mark.Get<Image>().Sprite = fretArr[s] < 0 ? mutedSprite : openSprite;
            ChordNodeItem.Place(mark, StringX(s), TOP_DIS / 2, 28, 28);
        });
    }
}
