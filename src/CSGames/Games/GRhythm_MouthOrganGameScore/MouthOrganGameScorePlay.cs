/*
 * Runs the mouth organ's play-along on top of KeyPlayGame, either with every beat the child's or
 * with turns shared with a teacher. Creation hooks this class into the practice and the judge; the
 * loaded score then supplies the child's beats and the strips that mark the turns. During play the
 * judge reports each arriving note, which lights its key or, in playFollow, leaves that to a
 * reminder from OnFrame. The list of the child's beats decides through IsTeachers how keys and
 * beats are lit, so it has to be read before play starts.
 */
using com.quorble.Audio;
using com.quorble.BGT.structs;
using com.quorble.MusicalNotation;

namespace CSGames;

/// <summary>Playing along on a mouth organ or its white keys, alone or by turns with a teacher.</summary>
public sealed class MouthOrganGameScorePlay : KeyPlayGame
{
    const float TwinkleEvery = 2, StripHeight = 410, StripY = 60;

    [TemplateField] Sprite studentSectionBg, teacherSectionBg;
    [TemplateField] Image sectionHeadImg, avatarFrame;

    /// <summary>The child's beats; empty when all are.</summary>
    int[] beatRenderIdList_changeColor = [];
    /// <summary>
    /// Reminders already given for the awaited note; OnBeatCollision sets it back to 0.
    /// </summary>
    int twinkles;

    bool isSingAlongMode => jsonNode.At("startNoteIndexArr").Items().Any();

    protected override TempoTable Tempos => TempoChoice.MouthOrgan;
    protected override Color Ink => isSingAlongMode ? Color.black with { a = 0.3f } : LineBlue;
    protected override Color? BarInk => isMaxStave ? null : Ink with { a = 1 };
    protected override bool HasThemedLine => false;
    protected override float LineHeight => 373;
    protected override bool ResumesAtOnce => playMode == PlayMode.playFollow || hasPrompted;
    /// <summary>Who passed the game before this one in the lesson only plays the last part.</summary>
    protected override int FirstPart =>
        isAssociatedWithThePrevious > 0 && Preferences.GetInt(ruleControl.PassKey) == 1 ? Math.Max(0, PartCount - 1) : 0;

    protected override int getStarNumber
    {
        get
        {
            // The material's own limit counts only in playFollow and when a next entry exists.
            // With a limit of 60, 61 points give three stars, 60 give two, and 20 or fewer give
            // one.
            JsonNode first = Part.Json.At("next").At(0);
            if (playMode != PlayMode.playFollow || first == null) return base.getStarNumber;
            return judge.EarnedPoints > first.Int("precent") ? 3 : judge.EarnedPoints > 20 ? 2 : 1;
        }
    }

    protected override void OnCreated()
    {
        base.OnCreated();
        ruleControl.gameBase = this;
        mnPractice.pitchChangeEvent = GetPitchChangeValue;
        // Handed over before the score is loaded; this works because IsTeachers looks at the list
        // anew on each call.
        mnPractice.IsTeachers = IsTeachers;
        mnPractice.IsBlown = _ => true;
        judge.NoteArrived = OnBeatCollision;
    }

    /// <summary>Most songs need the white keys only.</summary>
    bool HasAccidentals =>
        PianoKeys.HasBlack(Layer.MusicScoreRender.trackRenderArr.SelectMany(track => track.beatRenderArr ?? [])
            .SelectMany(beat => beat.pitchArr ?? []));

    static int[] Numbers(JsonNode list) => [.. list.Items().Select(item => item.AsInt())];

    protected override void OnScoreLoaded()
    {
        // A list holding just 0 counts as no list, so every beat is the child's; [0, 1] is kept as
        // it is.
        beatRenderIdList_changeColor = Numbers(jsonNode.At("studentBeatIdArr")) is var ids and not [0] ? ids : [];
        log(beatRenderIdList_changeColor.Length == 0 ? "都是学生，都需要识别" : "学生演奏数量:" + beatRenderIdList_changeColor.Length);
        keys.ShowBlackKeys(HasAccidentals);
        keys.keyboardManager.SetMaskShowHide(false, -1);
        DressKeys(hasMasks: true);
        log("initData******************************startIndex:1");
        InitSection();
    }

    /// <summary>The strips that show whose turn it is.</summary>
    public void InitSection()
    {
        Layer.HideSectionBgTipContentNode(isSingAlongMode);
        if (!isSingAlongMode) return;
        // Turns that start below 0, run backwards or end after the last beat are dropped, as is a
        // start without an end. With 20 beats, 16 to 19 stays and 16 to 20 goes.
        int lastBeat = Layer.getTrackRender(Layer.CurTrackIndex).beatRenderLength - 1;
        (int First, int Last)[] turns =
        [
            .. Numbers(jsonNode.At("startNoteIndexArr")).Zip(Numbers(jsonNode.At("endNoteIndexArr")))
                .Where(turn => turn.First >= 0 && turn.First <= turn.Second && turn.Second <= lastBeat),
        ];
        Layer.sectionBgTip = new SectionBgTip
        {
            startBeatIndexArr = [.. turns.Select(turn => turn.First)],
            endBeatIndexArr = [.. turns.Select(turn => turn.Last)],
            studentSectionBgSprite = studentSectionBg,
            teacherSectionBgSprite = teacherSectionBg,
            bgHeigth = StripHeight,
            posY = StripY,
            teacherHeadUrl = jsonNode.Text("teacher_head_url"),
            sectionHeadImg = sectionHeadImg,
            avatarFrame = avatarFrame,
        };
        Layer.setSectionBgTip(Layer.sectionBgTip);
        SceneObject strips = Layer.GetSectionBgTipContentNode;
        if (strips.Transform.ChildCount == 0) return;
        // Both are fetched before anything is extended, because each copy joins the same parent
        // and would shift what counts as first or last.
        SceneObject first = strips.Transform.Child(0).Object, last = strips.Transform.Child(strips.Transform.ChildCount - 1).Object;
        // Begins at the right edge of the last strip: at x 900 and 300 wide, the extension starts
        // at 1200.
        Extend(last, 1600, last.Rect.AnchoredPosition.x + last.Rect.Size.x);
        // The extension starts at -500. With the first turn at 700 it is 1200 wide and ends just
        // there; with the first turn at 200 the minimum of 1000 makes it overlap, so it is put
        // before that strip among the siblings.
        const float before = 500;
        // A score that begins with rests leaves more room before the first turn.
        Extend(first, MathF.Max(1000, before + first.Rect.AnchoredPosition.x), -before).Transform.SiblingIndex = 0;
        // The strips would hide the staff's lines.
        Layer.GetContentNode.Transform.SiblingIndex = 0;
    }

    /// <summary>The first and the last turn go on beyond the score, to the edges of the screen.</summary>
    static SceneObject Extend(SceneObject strip, float width, float x)
    {
        SceneObject more = Copy(strip, strip.Transform.Parent);
        more.Name = "bgTipObj";
        // The copy brings the strip's children along; without them only the background goes on.
        foreach (SceneObject head in more.getChildren()) DestroyNow(head);
        more.setContentSizeX(width);
        more.setPositionX(x);
        return more;
    }

    /// <summary>
    /// With the list [4, 5], beat 3 is the teacher's and beat 4 the child's; with an empty list no
    /// beat is the teacher's.
    /// </summary>
    bool IsTeachers(int beatIndex) => beatRenderIdList_changeColor.Length > 0 && !beatRenderIdList_changeColor.Contains(beatIndex);

    /// <summary>A mouth organ may sound an octave above what is written, unless the material names the beats where it does.</summary>
    int GetPitchChangeValue(int id)
    {
        // Ranges include both ends: with 8 to 12 named, beat 12 gives 12 semitones and beat 13
        // gives 0. Without ranges each beat gives 12.
        JsonNode[] ranges = [.. jsonNode.At("melodica").Items()];
        return ranges.Length == 0 || ranges.Any(range => id >= range.At(0).AsInt() && id <= range.At(1).AsInt()) ? 12 : 0;
    }

    void OnBeatCollision(PitchInfo note)
    {
        twinkles = 0;
        if (playMode != PlayMode.playFollow && keyborad.Active) keys.Light(note.pitch);
    }

    protected override void OnGameKeyDown(int hand, int beatIndex, int[] pitches)
    {
        if (pitches is not { Length: > 0 } || !keyborad.Active) return;
        if (IsTeachers(beatIndex)) keys.Light(pitches[0]);
    }

    protected override void ChangeBeatColor(int status, SceneObject beatObj, BeatRender beat, int beatIndex, int trackIndex)
    {
        // A teacher's beat glows even when missed, since the child is not meant to play it; a
        // missed beat of the child's hides the face instead.
        if (status > BeatVerdict.Missed || status == BeatVerdict.Missed && IsTeachers(beatIndex)) flash.Glow(beatObj);
        else flash.HideFace();
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        // While the judge waits, reminders fall due at 2, 4 and 6 seconds and so on, because each
        // one raises the next limit by TwinkleEvery. They are counted even when the keyboard is
        // hidden and no key lights.
        if (!judge.isModePause || judge.waitTime <= 0 || judge.SecondsWaited < (twinkles + 1) * TwinkleEvery) return;
        twinkles++;
        if (keyborad.Active) keys.Light(judge.pitchList[^1].pitch);
    }
}
