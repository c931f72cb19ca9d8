/*
 * Lays out the fingerboard for six or four strings, shows the current chord on it as touchable
 * points, and turns presses and strums into colours and sounds. InitNeck runs once and fixes the
 * measures by which points are placed. After that ShowFingerBoard takes points from a pool for a
 * chord and HideFingerBoard fades them back into it. Presses gather in the chord's held set until
 * CheckCorrect accepts them, and a strum reads the same set to choose the fret and the colour.
 */
using CSAppScripts;
using StageEngine;
using StgUtils;

namespace CSNotation;

// The neck: finger points, pressing and strumming.
public sealed partial class SimulateFingerboardScene
{
    const string Points = "FINGERBOARD", Ripples = "CIRCLEFADE";
    /// <summary>Looks of points and strings.</summary>
    const int Idle = 0, Held = 1, Right = 2, Wrong = 3, StringMade = 1, StringSounds = 2;
    const int Mouse = 0;
    const float GuitarFretDis = 380, UkuleleFretDis = 235;
    const float RippleTime = 1, RippleSize = 8;
    /// <summary>On a screen of more inches than these the neck shrinks, so that a hand can still span it.</summary>
    const float HandyHeight = 2.3f, HandyWidth = 4.1f;
    const float WireWidth = 8, NumberWidth = 44, NumberY = 28;
    const float StripRoom = 120, TopInset = 80, PointSize = 130;

    [TemplateField] UiRect neck, gameArrowImg, soundHole;
    [TemplateField] Image[] stringImgArr;
    /// <summary>Lists, each with one child to copy.</summary>
    [TemplateField] SceneObject fretNumbers, fretWires;
    [TemplateField] Image wood, arrow, uk_rightBg;
    [TemplateField] Color[] pointColors, stringColors;

    int stringNum;
    /// <summary>Half the height of a string's row, and the width of a fret.</summary>
    float stringDisY, fretDis;
    bool isCanPizz;

    void InitNeck()
    {
        stringNum = ApplicationData.isGuitar ? 6 : 4;
        wood.Sprite = Picture("gt_bg", "uk_bg");
        arrow.Sprite = Picture("gt_arrow", "uk_icon_arrow");
        // Has to come before the row height is measured, because it may shorten the wood.
        FitHeightToHand();
        stringDisY = neck.Size.y / (2 * stringNum);
        LayFrets();
        for (int k = 0; k < stringImgArr.Length; k++)
        {
            stringImgArr[k].Object.Active = k < stringNum;
            stringImgArr[k].Object.setPositionY(HeightOf(k));
        }
        EventTriggerListener strum = EventTriggerListener.Get(gameArrowImg.Object);
        strum.onBeginDrag = (_, _) => OnPizzBegin();
        strum.onDrag = (_, pointer) => Strum(pointer);
    }

    static bool IsIos => Platform.Code == PlatformCode.Phone;

    /// <summary>The share of a side of the screen that so many inches take; 1 at most, and on anything but a phone or tablet.</summary>
    static float ShareOf(float inches, int pixels) =>
        IsIos || Platform.Code == PlatformCode.Android ? Math.Min(1, inches * Platform.Dpi / pixels) : 1;

    static float HeightShare => ShareOf(HandyHeight, Platform.ScreenHeight);

    void FitHeightToHand()
    {
        float share = HeightShare, height = ScreenResolution.height;
        if (share >= 1) return;
        // With a share of 0.5 and a height of 720, both branches leave a column of 200: 720 - 120
        // - 40 - 360, or 720 - 120 - 80 - 320 where IsIos holds. There the same column merely sits
        // 40 units lower.
        int top = (int)(IsIos ? TopInset : TopInset * share);
        int bottom = (int)(height - share * height - (IsIos ? TopInset * (1 - share) : 0));
        float column = height - StripRoom - top - bottom;
        soundHole.LocalScale = Vector3.one * share;
        wood.Object.setPositionY(-top);
        wood.Object.setContentSizeY(column);
    }

    /// <summary>The frets are narrower still when a chosen chord would else have a finger beyond the neck.</summary>
    void LayFrets()
    {
        fretDis = ApplicationData.isGuitar ? GuitarFretDis : UkuleleFretDis;
        fretDis *= ShareOf(HandyWidth, Platform.ScreenWidth);
        // The width only shrinks here, so the chord that reaches furthest decides. On a neck 1200
        // wide, a point 3.63 frets along would lie at 1379 with frets of 380; they become 1200 /
        // 3.63, about 331, and the point lands on the neck's end.
        foreach (ChordNodeInfor infor in Data.selectChordNodeList)
            for (int k = 0; k < stringNum; k++)
                if (IsFingered(infor, k) && FretsToPoint(infor, k) * fretDis > neck.Size.x) fretDis = neck.Size.x / FretsToPoint(infor, k);
        fretWires.FillWith((int)(neck.Size.x / fretDis), (wire, i) => wire.setPositionX((i + 1) * fretDis - WireWidth / 2));
        // The last, cut-off fret gets a number only if 44 units are left for it: with frets of
        // 380, a neck of 1200 has four numbers and one of 1180 three.
        fretNumbers.FillWith((int)((neck.Size.x - NumberWidth) / fretDis) + 1,
            (number, i) => number.setPosition(i * fretDis + WireWidth, NumberY));
    }

    static bool IsFingered(ChordNodeInfor infor, int k) => infor.fingerArr.ElementAtOrDefault(k) > 0;

    static List<int> FingersInFretOf(ChordNodeInfor infor, int k) =>
        [.. infor.fingerArr.Where((_, s) => infor.fretArr[s] == infor.fretArr[k]).Order()];

    /// <summary>From the left end of the neck. Fingers that share a fret stand side by side in it.</summary>
    static float FretsToPoint(ChordNodeInfor infor, int k)
    {
        List<int> neighbours = FingersInFretOf(infor, k);
        // Fingers 2 and 3 in one fret stand at 0.25 and 0.75 of it. One finger across two strings
        // is listed twice, but IndexOf finds the first place both times, so its points line up at
        // 0.25.
        float inFret = neighbours.Count > 1 ? (neighbours.IndexOf(infor.fingerArr[k]) + 0.5f) / neighbours.Count : 0.63f;
        return infor.fretArr[k] - infor.baseFret + inFret;
    }

    /// <summary>
    /// Negative because it counts down from the top edge: string 0 lies one stringDisY down and
    /// string 1 three, each in the middle of its row.
    /// </summary>
    float HeightOf(int k) => -(2 * k + 1) * stringDisY;

    /// <summary>
    /// The former chord must be hidden first, since the strings are shared. Setting isCheck opens
    /// the chord to Judge in timed mode.
    /// </summary>
    void ShowFingerBoard(ChordObj chord)
    {
        (chord.correct, chord.isCheck, chord.checkType) = (false, true, ChordObj.Early);
        ChordNodeInfor infor = chord.infor;
        foreach ((int i, Text number) in fretNumbers.GetAllInChildren<Text>().Index()) number.Value = $"{infor.baseFret + i}";
        for (int k = 0; k < stringNum; k++)
        {
            stringImgArr[k].Color = stringColors[Idle];
            if (IsFingered(infor, k)) AddPoint(chord, k);
        }
        isCanPizz = true;
    }

    /// <summary>
    /// A point from the pool still has the look and the pointer setting with which it faded out, so
    /// these are all set again.
    /// </summary>
    void AddPoint(ChordObj chord, int k)
    {
        SceneObject point = chord.fretObjDic[k] = pools.GetObj(Points);
        point.Name = "Point" + (k + 1);
        point.Rect.AnchoredPosition = new Vector2(fretDis * FretsToPoint(chord.infor, k), HeightOf(k));
        if (HeightShare < 1) point.Rect.SizeDelta = Vector2.one * (PointSize * HeightShare);
        point.getChildByName("check").setContentSizeX(FingersInFretOf(chord.infor, k).Count > 1 ? 0 : 0.2f * fretDis);
        point.GetInChildren<Text>().Value = $"{chord.infor.fingerArr[k]}";
        point.setColor(pointColors[Idle]);
        var look = point.Get<CanvasGroup>();
        look.Alpha = 0;
        Tween.Fade(look, 1, 0.1f);
        point.Get<Image>().CatchesPointer = true;
        EventTriggerListener touch = EventTriggerListener.Get(point);
        touch.onPointerDown = (_, pointer) =>
        {
            pointer.CarriesNothing = true;
            OnPointDown(chord, k);
        };
        // A mouse is one finger only, so what it has pressed stays held.
        touch.onPointerUp = (_, pointer) =>
        {
            if (pointer.Id != Mouse) OnPointUp(chord, k);
        };
    }

    /// <summary>
    /// Leaves held untouched, so that HideFingerBoard can still tell which points were pressed
    /// after the fingers have been lifted.
    /// </summary>
    static void StopAnswering(ChordObj chord)
    {
        foreach (SceneObject point in chord.fretObjDic.Values)
        {
            EventTriggerListener touch = EventTriggerListener.Get(point);
            touch.onPointerDown = touch.onPointerUp = null;
        }
    }

    void HideFingerBoard(ChordObj chord)
    {
        isCanPizz = false;
        chord.BlockColor = blockColors[Normal];
        StopAnswering(chord);
        foreach ((int k, SceneObject point) in chord.fretObjDic)
        {
            // If the chord was not made, the points left unpressed fade out in the wrong colour.
            // This is why held is emptied only after the loop.
            if (!chord.correct && !chord.held.Contains(k)) point.setColor(pointColors[Wrong]);
            point.Name = "Fading";
            point.Get<Image>().CatchesPointer = false;
            // The point goes back only when it has faded, so the next chord cannot receive it
            // while it is still visible here.
            Tween.Fade(point.Get<CanvasGroup>(), 0, SlideTime).OnEnd(() => pools.PushObj(Points, point));
        }
        chord.fretObjDic.Clear();
        chord.held.Clear();
        chord.hasPizzList.Clear();
    }

    void Paint(ChordObj chord, int k, int pointLook, int stringLook)
    {
        chord.fretObjDic[k].setColor(pointColors[pointLook]);
        stringImgArr[k].Color = stringColors[stringLook];
    }

    // Pressing

    void OnPointDown(ChordObj chord, int k)
    {
        if (IsTimed && !isPlaying) return;
        chord.held.Add(k);
        Paint(chord, k, Held, StringSounds);
        if (!chord.CheckCorrect()) return;

        ChangeCheckLColor(Made);
        chord.BlockColor = blockColors[Made];
        Tween.Kill(uk_rightBg);
        Tween.Fade(uk_rightBg, 0.5f, 0.5f).OnEnd(() => Tween.Fade(uk_rightBg, 0, 0.5f).SetDelay(0.7f));
        foreach (int s in chord.fretObjDic.Keys) Paint(chord, s, Right, StringMade);
        // Timed mode settles the chord at once and leaves moving on to the clock. In free play
        // isMove keeps another press, made during the wait before the strip slides, from starting
        // a second move.
        if (IsTimed)
        {
            ShowCheckResult(verdicts[chord.checkType], checkResultColors[chord.checkType]);
            StopAnswering(chord);
        }
        else if (!chord.isMove) MoveNextChord(NextSpeed);
    }

    void OnPointUp(ChordObj chord, int k)
    {
        chord.held.Remove(k);
        // While other points are held, only the lifted one goes idle. With the last finger all of
        // them do, which also clears wrong marks left by a strum.
        if (chord.correct) Paint(chord, k, Right, StringSounds);
        else if (chord.held.Count > 0) Paint(chord, k, Idle, Idle);
        else
            foreach (int s in chord.fretObjDic.Keys) Paint(chord, s, Idle, Idle);
    }

    // Strumming

    void OnPizzBegin() => currentChordObj.hasPizzList.Clear();

    void Strum(PointerEvent pointer)
    {
        pointer.CarriesNothing = true;
        float y = SimulateFingerboardEntranceCtr.PlaceIn(neck, pointer).y + neck.Size.y * neck.Pivot.y;
        // With six strings and a stringDisY of 20, y = 20 gives 6, the bottom string, y = 60 gives
        // 5 and y = 220 gives 1. Below 20 the cast still yields 0, so the bottom string answers
        // down to the edge. From 260 up the number is 0, which OnPizz refuses.
        if (isCanPizz && y > 0) OnPizz(stringNum - (int)((y - stringDisY) / stringDisY * 0.5f));
    }

    /// <param name="number">From 1, the string at the top.</param>
    void OnPizz(int number)
    {
        (ChordObj chord, int k) = (currentChordObj, number - 1);
        // Add returns false for a string that has already sounded in this drag, so each sounds
        // once until OnPizzBegin empties the set.
        if (k < 0 || !chord.hasPizzList.Add(k)) return;
        bool isHeld = chord.held.Contains(k);
        PlayAuInfor(k, isHeld ? chord.infor.fretArr[k] : 0);
        stringImgArr[k].Color = stringColors[StringSounds];
        if (!chord.fretObjDic.TryGetValue(k, out SceneObject point)) return;
        Paint(chord, k, isHeld ? Right : Wrong, isHeld ? StringSounds : Wrong);
        PlayCircleAnim(point, pointColors[isHeld ? Right : Wrong]);
    }

    void PlayAuInfor(int k, int fret) =>
        ChordUtil.PlayChordSound(new ChordNodeInfor { fretArr = [.. Enumerable.Range(0, stringNum).Select(s => s == k ? fret : -1)] });

    void PlayCircleAnim(SceneObject point, Color color)
    {
        SceneObject ripple = pools.GetObj(Ripples);
        ripple.Rect.AnchoredPosition = point.Rect.AnchoredPosition;
        Image[] rings = [.. ripple.GetAllInChildren<Image>()];
        for (int i = 0; i < rings.Length; i++)
        {
            // Three rings start after 0.67, 0.33 and 0 seconds. Ring 0 therefore ends last, and
            // its end alone returns the ripple to the pool.
            float delay = RippleTime * (rings.Length - 1 - i) / rings.Length;
            (rings[i].Color, rings[i].Transform.LocalScale) = (color, Vector3.one);
            Tween.Fade(rings[i], 0, RippleTime).SetDelay(delay);
            Tween growth = Tween.Scale(rings[i].Transform, RippleSize, RippleTime).SetEase(Ease.Linear).SetDelay(delay);
            if (i == 0) growth.OnEnd(() => pools.PushObj(Ripples, ripple));
        }
    }
}
