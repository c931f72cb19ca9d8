using System.Globalization;

namespace CSGames;

/// <summary>Drum strokes come along on paper lanterns. A few of them ask for two drums at once.</summary>
public sealed class TaikoExpert : StrokeGame
{
    const string Bass = "Bass", Tone = "Tone", Slap = "Slap";
    static readonly int[] bassPitches = [35, 41], tonePitches = [43, 45], slapPitches = [38, 47];

    [TemplateField] SceneObject parts;
    [TemplateField] Sprite spriteBass, spriteTone, spriteSlap, spriteBassTone, spriteBassSlap, spriteToneSlap;
    [TemplateField] AudioClip audioClipBass, audioClipTone, audioClipSlap;
    readonly List<string> held = [];

    protected override void OnCreated()
    {
        base.OnCreated();
        foreach (SceneObject part in parts.GetChilds())
        {
            StrokePad pad = part.Get<StrokePad>();
            (pad.Down, pad.Up) = (OnDown, OnUp);
        }
    }

    // The parts are named after their strokes, "BassPart".
    static string StrokeOf(StrokePad part) => part.Name[..^4];

    void OnDown(StrokePad part)
    {
        string stroke = StrokeOf(part);
        held.Add(stroke);
        strokeSource.PlayOnce(stroke switch { Bass => audioClipBass, Tone => audioClipTone, _ => audioClipSlap });
        Strike(stroke, held);
    }

    void OnUp(StrokePad part) => held.Remove(StrokeOf(part));

    protected override (float, string[])[] ReadNotes() =>
    [
        .. Beats.Where(beat => beat.isEmpty != 1).Select(beat => (beat.beatOffsetTime, StrokesOf(beat.pitchArr)))
    ];

    static string[] StrokesOf(int[] pitches)
    {
        if (pitches.Length < 2) return [bassPitches.Contains(pitches.FirstOrDefault()) ? Bass : tonePitches.Contains(pitches.FirstOrDefault()) ? Tone : Slap];
        bool Has(int[] some) => pitches.Length == 2 && pitches.Any(some.Contains);
        return Has(bassPitches) && Has(tonePitches) ? [Bass, Tone] : Has(bassPitches) && Has(slapPitches) ? [Bass, Slap] : [Tone, Slap];
    }

    protected override void Dress(SceneObject note, string[] strokes)
    {
        note.Get<Image>().Sprite = string.Concat(strokes) switch
        {
            Bass => spriteBass,
            Tone => spriteTone,
            Slap => spriteSlap,
            Bass + Tone => spriteBassTone,
            Bass + Slap => spriteBassSlap,
            _ => spriteToneSlap,
        };
        Text word = note.GetInChildren<Text>();
        word.Value = string.Concat(strokes.Select(stroke => stroke switch { Bass => "咚", Tone => "嗒", _ => "啪" }));
        word.Size = strokes.Length > 1 ? 34 : 46;
    }

    protected override void HandOver() => HandOver(new JsonObject
    {
        ["goodCount"] = counts[1],
        ["missCount"] = counts[0],
        ["comboCount"] = maxComboCount,
        ["greatCount"] = counts[2],
        ["replayTimes"] = playRound - 1,
        ["perfectCount"] = counts[3],
        ["percentage"] = (100 - MissRate).ToString(CultureInfo.InvariantCulture),
        ["goodPercentage"] = Share(StrokeJudgement.Good),
        ["missPercentage"] = Share(StrokeJudgement.Miss),
        ["greatPercentage"] = Share(StrokeJudgement.Great),
        ["perfectPercentage"] = Share(StrokeJudgement.Perfect),
    }, 0, 0);
}
