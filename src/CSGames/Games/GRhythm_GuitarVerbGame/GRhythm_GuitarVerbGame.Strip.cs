using com.quorble.BGT.structs;

namespace CSGames;

/// <summary>A beat of the score and the block that shows it.</summary>
public readonly record struct GuitarVerbTitle(SceneObject beatObj, BeatRender Beatdata);

// What rides on the strip: a title for each beat, measure lines and chord diagrams. They live only while they are near the screen.
public sealed partial class GRhythm_GuitarVerbGame
{
    const float defaultHeight = 50, sexIntervalSpace = 64, fourIntervalSpace = 100;
    const int FirstStrum = 5, SecondStrum = 6, Rest = 7, Missed = 8, GridStrings = 6;

    /// <summary>By fret; the last four have a second use each.</summary>
    static readonly Color[] titleColors =
    [
        new(0.6564902f, 0.8666667f, 0.8431373f, 1), new(0.8823529f, 0.4313726f, 0.8156863f, 1), new(0.6480588f, 0.3803922f, 0.8666667f, 1),
        new(0.9843137f, 0.6196079f, 0.4509604f, 1), new(0.4235294f, 0.8823259f, 0.9960784f, 1), new(0.4666667f, 0.6f, 0.9843137f, 1),
        new(0.4235294f, 0.8823529f, 0.9960784f, 1), new(0.3215686f, 0.3333333f, 0.6470588f, 1), new(0.9686275f, 0.4117647f, 0.4f, 1),
    ];

    [TemplateField] SceneObject shortNoteBar, noteBlock, measureLine, chordDiagram, sixLine, fourLine, guitarbg, ukulelebg;
    /// <summary>By finger; the first is for a finger that the score does not name.</summary>
    [TemplateField] SceneObject[] dots;
    [TemplateField] UiRect moveObj, diagramPos;
    [TemplateField] Vector2 dotStep;

    [NotCopied] readonly Dictionary<int, GuitarVerbTitle> customObjectDic = [];
    /// <summary>In the order of their making, with the place on the strip at which each ends.</summary>
    [NotCopied] readonly Queue<(SceneObject Node, float End, int Beat)> riding = [];
    int nextTitle, nextLine, BackCount = FirstStrum;

    SceneObject Lines => isSixPattern ? sixLine : fourLine;
    float titleIntervalNum => isSixPattern ? sexIntervalSpace : fourIntervalSpace;
    float Place => clock.Time < 0 ? clock.Time * track.totalWidth / totlaTime : clock.Place;

    /// <param name="number">From 1, the top one.</param>
    float HeightOfString(int number) => Lines.Transform.Child(Math.Clamp(number, 1, Lines.Transform.ChildCount) - 1).LocalPosition.y;

    void GetChlid()
    {
        guitarbg.Active = sixLine.Active = isSixPattern;
        ukulelebg.Active = fourLine.Active = !isSixPattern;
        textLineSpectrum.Value = isSixPattern ? "六线谱" : "四线谱";
    }

    void SetSoundPanel()
    {
        while (riding.Count > 0) Destroy(riding.Dequeue().Node);
        customObjectDic.Clear();
        nextTitle = nextLine = 0;
        MoveStrip();
    }

    void MoveStrip()
    {
        float place = Place, reach = CCanvas.uiScreenSize.x;
        moveObj.AnchoredPosition = new Vector2(-place, 0);
        while (nextLine <= track.measureRenderLength && LinePlace(nextLine) < place + reach)
            Ride(measureLine, LinePlace(nextLine++), 0, 0);
        while (nextTitle < track.beatRenderLength && track.beatRenderArr[nextTitle].beatOffsetWidth < place + reach)
            CreatSectionTitle(nextTitle++);
        while (riding.TryPeek(out var oldest) && oldest.End < place - reach / 2)
        {
            customObjectDic.Remove(oldest.Beat);
            Destroy(riding.Dequeue().Node);
        }
    }

    float LinePlace(int measure) => measure < track.measureRenderLength ? track.measureWidthOffsetArr[measure] : track.totalWidth;

    SceneObject Ride(SceneObject template, float x, float y, float width, int beat = -1)
    {
        SceneObject node = Copy(template, moveObj);
        node.Rect.AnchoredPosition = new Vector2(x, y);
        riding.Enqueue((node, x + width, beat));
        return node;
    }

    public void CreatSectionTitle(int index)
    {
        BeatRender beat = track.beatRenderArr[index];
        int chord = Array.FindIndex(track.chordRenderArr ?? [], mark => mark.beatRenderIndex == index);
        NoteRender[] notes = beat.isEmpty == 1 ? [] : beat.noteRenderArr;
        if (!Stroke.IsHeld(beat)) notes = Array.FindAll(notes, note => note.isTied != 1);
        var title = new GuitarVerbTitle(notes.Length > 1 ? MakeBlock(beat, notes) : MakeBar(beat, notes), beat);
        title.beatObj.Name = "Title" + index;
        customObjectDic[index] = title;
        if (chord >= 0) MakeDiagram(track.chordRenderArr[chord], beat.beatOffsetWidth);
    }

    SceneObject MakeTitle(SceneObject template, in BeatRender beat, float y, float height, int color)
    {
        SceneObject title = Ride(template, beat.beatOffsetWidth, y, beat.beatWidth, beat.beatRenderIndex);
        title.Rect.SizeDelta = new Vector2(beat.beatWidth, height);
        title.setColor(titleColors[color]);
        return title;
    }

    /// <param name="notes">What is to be struck, or all notes when they are only held on: then nothing on the title says so.</param>
    SceneObject MakeBar(in BeatRender beat, NoteRender[] notes)
    {
        if (notes.Length == 0) return MakeTitle(shortNoteBar, beat, HeightOfString(3), defaultHeight, Rest);
        NoteRender note = notes[0];
        bool liesOnChord = LiesOnChord(beat)(note);
        int color = !liesOnChord && note.fret is >= 0 and <= Missed ? note.fret : SecondStrum;
        SceneObject title = MakeTitle(shortNoteBar, beat, HeightOfString(note.index + 1), defaultHeight, color);
        title.getChildByName("Number").setText(MarkOf(note, liesOnChord));
        return title;
    }

    static string MarkOf(in NoteRender note, bool liesOnChord) => note.isTied == 1 ? "" : liesOnChord ? "X" : UploadChain.Text(note.fret);

    /// <summary>Whether a note lies on the chord that is in force at a beat.</summary>
    Func<NoteRender, bool> LiesOnChord(in BeatRender beat)
    {
        sbyte[] chord = CCBeatNode.ChordInForce(track.beatRenderArr, beat);
        return note => CCBeatNode.LiesOn(chord, note);
    }

    /// <summary>The chord's name tells how to play a strum of it; any other block shows its frets.</summary>
    SceneObject MakeBlock(in BeatRender beat, NoteRender[] notes)
    {
        int first = notes.Min(note => note.index), last = notes.Max(note => note.index);
        float middle = (HeightOfString(first + 1) + HeightOfString(last + 1)) / 2;
        SceneObject title = MakeTitle(noteBlock, beat, middle, titleIntervalNum * (last - first + 1), BackCount);
        BackCount = BackCount == FirstStrum ? SecondStrum : FirstStrum;
        title.getChildByName("Up").Active = beat.upStroke != 0 && beat.downStroke == 0;
        title.getChildByName("Down").Active = beat.downStroke != 0 && beat.upStroke == 0;
        SceneObject number = title.getChildByName("Number");
        Func<NoteRender, bool> liesOnChord = LiesOnChord(beat);
        bool isStrum = (beat.upStroke | beat.downStroke) != 0 && notes.All(liesOnChord);
        foreach (NoteRender note in isStrum ? [] : notes)
        {
            SceneObject fret = Copy(number, title.Transform);
            fret.Rect.AnchoredPosition += new Vector2(0, HeightOfString(note.index + 1) - middle);
            fret.setText(MarkOf(note, liesOnChord(note)));
            fret.Active = true;
        }
        return title;
    }

    /// <summary>The grid lies like the strings below it: the first one on top, the nut on the left.</summary>
    void MakeDiagram(in ChordRender chord, float x)
    {
        if (string.IsNullOrEmpty(chord.markName)) return;
        SceneObject diagram = Ride(chordDiagram, x, diagramPos.AnchoredPosition.y, chordDiagram.Rect.SizeDelta.x);
        diagram.getChildByName("Name").setText(chord.markName);
        SceneObject grid = diagram.getChildByName("ChordImage");
        grid.Get<Image>().FillAmount = isSixPattern ? 1 : 0.64f;
        int frets = (int)(grid.Rect.SizeDelta.x / dotStep.x);
        for (int s = 0; s < GridStrings && s < chord.fretArr?.Length; s++)
        {
            if (chord.fretArr[s] < 1 || chord.fretArr[s] > frets) continue;
            int finger = s < chord.fingerArr?.Length && chord.fingerArr[s] is >= 1 and <= 4 ? chord.fingerArr[s] : 0;
            Copy(dots[finger], grid.Transform)
                .Rect.AnchoredPosition = new Vector2((chord.fretArr[s] - 0.5f) * dotStep.x, -2 - s * dotStep.y);
        }
    }
}
