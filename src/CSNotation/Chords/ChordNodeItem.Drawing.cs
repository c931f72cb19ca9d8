/*
 * Turns the current chord into fret lines, strings, dots, a bar, open and silent marks and tone
 * names. The parts are placed through PlaceOnNeck, which handles the direction of the neck, so the
 * drawing methods think in distances along and across it. calChordLineNum must run first, since
 * baseFret and lineNum set the scale. Spacings divide by one less than the number of strings or
 * lines, so setChordData draws only from two strings on.
 */
using CSAppScripts;
using StageEngine;

namespace CSNotation;

// Places are measured along the neck from the nut and across it from the first string, whichever way the neck points.
public sealed partial class ChordNodeItem
{
    const float NutWidth = 4;

    bool IsUpright => CHORD_DIRECTION == ChordDirection.Vertical;
    float width => CHORD_SIZE.x - BORDER_MARGIN_LEFT - BORDER_MARGIN_RIGHT;
    float height => CHORD_SIZE.y - BORDER_MARGIN_TOP - BORDER_MARGIN_BOTTOM;
    float NeckLength => IsUpright ? height : width;
    float NeckWidth => IsUpright ? width : height;
    float stringWidthPadding => NeckWidth / (stringNum - 1);
    float lineWidthPadding => NeckLength / (lineNum - 1);
    int[] fretArr => currentChordInfo.fretArr;

    /// <summary>
    /// A missing or short finger array gives -1: comparing with a null length is false, so the
    /// array is not read.
    /// </summary>
    int FingerOn(int s) => s < currentChordInfo.fingerArr?.Length ? currentChordInfo.fingerArr[s] : -1;
    /// <summary>
    /// The middle of a fret's row: with rows of 40 and baseFret 1, fret 3 lies at 40 * 2.5 = 100.
    /// </summary>
    float Along(int fret) => lineWidthPadding * (fret - baseFret + 0.5f);

    /// <summary>
    /// Upright, the across distance is mirrored: on a neck 140 wide with strings 28 apart, the
    /// first string stands at x = 140 and the second at 112.
    /// </summary>
    void PlaceOnNeck(SceneObject part, float along, float across, float length, float breadth)
    {
        if (IsUpright) part.PlaceFromCorner(width - across, along, breadth, length);
        else part.PlaceFromCorner(along, across, length, breadth);
    }

    /// <summary>
    /// The given base fret is kept if it is not above the lowest fret and the highest still fits
    /// into lineNum - 1 rows. Say frets 2 to 5 with base 1 follow a chord that left lineNum at 6:
    /// the first call accepts 1 and sets lineNum to 5, the second finds 5 &lt; 5 false and settles
    /// on 2.
    /// </summary>
    void calChordLineNum()
    {
        (int lowest, int highest) = ChordUtil.FretRange(fretArr);
        int given = Math.Max(1, currentChordInfo.baseFret);
        baseFret = given <= lowest && highest - given + 1 < lineNum ? given : lowest;
        lineNum = highest - lowest + 1 < 5 ? 5 : 6;
    }

    void DrawBaseFret()
    {
        baseFretText.Object.Active = baseFret != 1;
        baseFretText.Value = baseFret.ToString();
        baseFretText.Size = baseFret >= 10 ? 10 : 14;
        baseFretText.Align = baseFret >= 10 ? TextAlign.MiddleLeft : TextAlign.MiddleCenter;
        // The number goes beyond the last string, which is at the left when upright and at the
        // bottom otherwise.
        float margin = IsUpright ? BORDER_MARGIN_LEFT : BORDER_MARGIN_BOTTOM;
        // A dot on the last string reaches into the margin.
        float free = MathF.Max(margin - FINGER_DOT_WIDTH / 2, 12);
        PlaceOnNeck(baseFretText.Object, Along(baseFret), NeckWidth + margin - free / 2, lineWidthPadding, free);
    }

    void drawChordLine() => lines.FillWith(lineNum + stringNum, (line, i) =>
    {
        line.setColor(BORDER_COLOR);
        float thickness = i == 0 && baseFret == 1 ? NutWidth * lineWidth : lineWidth;
        // Indices below lineNum are fret lines, the rest strings. Fret lines are one line width
        // longer than the neck is wide, so they cover the outer strings' thickness.
        if (i < lineNum) PlaceOnNeck(line, lineWidthPadding * i, NeckWidth / 2, thickness, NeckWidth + lineWidth);
        else PlaceOnNeck(line, NeckLength / 2, stringWidthPadding * (i - lineNum), NeckLength, lineWidth);
    });

    void drawFingerPoints()
    {
        DrawBar();
        dots.FillWith(stringNum, (dot, s) =>
        {
            dot.Active = fretArr[s] > 0;
            int finger = FingerOn(s);
            dot.setColor(DotColor(finger));
            PlaceOnNeck(dot, Along(fretArr[s]), stringWidthPadding * s, FINGER_DOT_WIDTH, FINGER_DOT_WIDTH);
            Text number = dot.GetInChildren<Text>(true);
            number.Object.Active = SHOW_FINGER_NUM && finger >= 0;
            (number.Value, number.Color, number.Size) = (finger.ToString(), FINGER_NUM_COLOR, (int)(FINGER_DOT_WIDTH * 0.75f));
        });
    }

    Color DotColor(int finger)
    {
        if (!SHOW_FINGER_COLOR) return FINGER_COLOR;
        return finger >= 0 && finger < ChordUtil.FingerColors.Length ? ChordUtil.FingerColors[finger] : OOXX_COLOR;
    }

    /// <summary>Under the finger that presses the most strings.</summary>
    void DrawBar()
    {
        // Fingers pressing equally many strings are decided by the highest last string. With
        // fingers 1, 1, 2, 4, 3, 1, finger 1 wins and the bar runs from string 0 to 5. With no
        // fingers given, MaxBy returns null and the bar is hidden.
        var strings = Enumerable.Range(0, stringNum)
            .Where(s => fretArr[s] > 0 && FingerOn(s) > 0)
            .GroupBy(FingerOn)
            .MaxBy(group => (group.Count(), group.Last()));
        bar.Active = strings?.Count() > 1;
        if (!bar.Active) return;
        int first = strings.First(), last = strings.Last();
        bar.setColor(FINGER_COLOR);
        PlaceOnNeck(bar, Along(fretArr[last]), stringWidthPadding * (first + last) / 2,
            FINGER_DOT_WIDTH, stringWidthPadding * (last - first));
    }

    void drawOOXX() => marks.FillWith(stringNum, (mark, s) =>
    {
        mark.Active = fretArr[s] <= 0;
        mark.setSpriteWithoutChangeSize(fretArr[s] < 0 ? mutedSprite : openSprite);
        mark.setColor(OOXX_COLOR);
        // Centred one mark's width before the nut, so marks reach 1.5 widths out; ConfigName
        // reckons with that.
        PlaceOnNeck(mark, -OOXX_WIDTH, stringWidthPadding * s, OOXX_WIDTH, OOXX_WIDTH);
    });

    void drawToneName()
    {
        string[] names = currentChordInfo.toneNameArr;
        // Names are drawn only if there is one for each string; otherwise zero cells remain and
        // `names` is not indexed.
        toneNames.FillWith(SHOW_TONE_NAME && names?.Length == stringNum ? stringNum : 0, (cell, s) =>
        {
            Text text = cell.Get<Text>();
            (text.Value, text.Color, text.Size) = (names[s] ?? "", OOXX_COLOR, Math.Max(10, TONE_NAME_SIZE * 3 / 4));
            PlaceOnNeck(cell, NeckLength + TONE_NAME_SIZE * 0.75f, stringWidthPadding * s, TONE_NAME_SIZE, TONE_NAME_SIZE);
        });
    }
}
