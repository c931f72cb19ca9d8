/*
 * Finds questions in the texts attached to a score's beats and plays the passages they refer to.
 * Set trackIndex, then call parseBgt, then setTopicIndex for each block; only after that can
 * getTopicInfor and the play methods find anything. Questions and answers keep just measure and
 * beat indices, which point into the arrays of the current track. The score engine is shared, so
 * free must be called at the end to give back both the sound and the claim made in parseBgt.
 */
using System.Globalization;
using com.quorble.BGT;
using com.quorble.BGT.structs;
using com.quorble.common;
using com.quorble.Midi;
using CSAppScripts;
using CSUtils;
using StageEngine;

namespace CSNotation;

/// <summary>
/// Reads questions and answers from the texts of a score's beats, and shows or plays them. It does not know which answer is right.
/// </summary>
/// <param name="parent">The screen that asks them.</param>
public sealed class StaveMultipleChoiceManager(SceneObject parent)
{
    const string tag = nameof(StaveMultipleChoiceManager);

    public readonly SceneObject parentObj = parent;
    public readonly RenderInfor renderInfor = new() { spaceHeight = 25, baseNoteWidth = 30 };
    public readonly List<TopicInfor> topicInforArr = [];
    public readonly Dictionary<int, TopicInfor> topicInforDict = [];
    public MusicScoreRender msRender;
    /// <summary>To be set before the score is read.</summary>
    public int trackIndex;
    public bool isPlaying;

    readonly StripSound sound = new(new StripClock());

    /// <summary>
    /// A reference into msRender, looked up anew on each access. It needs a parsed score, and
    /// changing trackIndex later makes stored topics point into another track.
    /// </summary>
    public ref TrackRender Track => ref msRender.trackRenderArr[trackIndex];
    public BeatRender[] beatRenderArr => Track.beatRenderArr;
    public MeasureRender[] measureRenderArr => Track.measureRenderArr;
    /// <summary>
    /// A track without chords yields an empty array, so callers can count and filter without a null
    /// check.
    /// </summary>
    public ChordRender[] chordRenderArr => Track.chordRenderArr ?? [];
    public int curStringNum => Track.stringNum;

    public static string getParam(string text, string key) => BeatText.ValueOf(text, key);

    /// <exception cref="IOException">The file is missing or no score.</exception>
    public void parseBgt(string bgtPath)
    {
        // The score is claimed before it is laid out, and LoadMidi then takes whatever score the
        // parser holds as current. Laying out another score between these steps would load the
        // wrong sound.
        SharedEngine.Scores.Claim(this);
        msRender = MusicScoreUtil.LayOut(bgtPath, renderInfor, 0);
        sound.LoadMidi(BGTParse.currentMSRenderPtr(), msRender.trackNum);
        _turnOnTrack(trackIndex);
    }

    public void free()
    {
        sound.Release();
        SharedEngine.Scores.Release(this);
    }

    // Questions

    /// <summary>Reads a block of measures. Throws when its numbers make no sense or the index is taken.</summary>
    public void setTopicIndex(int topicIndex, int measureIndex, int measureLength)
    {
        ArgumentOutOfRangeException.ThrowIfGreaterThan(measureIndex + measureLength, measureRenderArr.Length);
        int firstBeat = measureRenderArr[measureIndex].beatOffsetLength;
        // The description of a question stands on the first beat of its block; text on later beats
        // of the question is not looked at.
        string text = beatRenderArr[firstBeat].text ?? "";
        if (text != "") CLog.i(tag, $"beatOffsetIndex={firstBeat} ,beatRender.text={text}");
        TopicType type = text.Contains(';') ? TypeOf(getParam(text, "T")) : TopicType.Unknow;
        // A block without a usable type is logged and left out, not thrown, so getTopicInfor will
        // fail for its index.
        if (type == TopicType.Unknow)
        {
            CLog.E(tag, "题目位置不正确！");
            return;
        }
        // Q is the number of measures the question takes. In a block of 6 measures from measure
        // 10, a Q of 2 gives measures 10 and 11 to the question and 12 to 15 to the answers.
        // Without Q the length is 0 and answers are sought from the first measure.
        int length = getParam(text, "Q") is { Length: > 0 } written ? int.Parse(written, CultureInfo.InvariantCulture) : 0;
        var topic = new TopicInfor
        {
            index = topicIndex,
            measureIndex = measureIndex,
            measureLength = measureLength,
            topicLength = length,
            beatIndex = firstBeat,
            beatLength = BeatsIn(measureIndex, length),
            type = type,
            anserType = TypeOf(getParam(text, "AT")),
            text = getParam(text, "TEXT"),
            ansers = length < measureLength ? ReadAnswers(measureIndex + length, measureIndex + measureLength) : null,
        };
        CLog.i(tag, $"这是题目，长度：{length}");
        CLog.i(tag, $"类型是：{type}");
        CLog.i(tag, $"答案类型是：{topic.anserType}");
        CLog.i(tag, $"标题是：{topic.text}");
        topicInforArr.Add(topic);
        topicInforDict.Add(topicIndex, topic);
        CLog.i(tag, "题目解析完成");
    }

    AnserInfor[] ReadAnswers(int fromMeasure, int endMeasure)
    {
        List<AnserInfor> answers = [];
        for (int measure = fromMeasure; measure < endMeasure; measure++)
        {
            int firstBeat = measureRenderArr[measure].beatOffsetLength;
            string text = beatRenderArr[firstBeat].text;
            // An answer begins only where the first beat's text starts with A:, so the further
            // measures of a longer answer are passed over here.
            if (text?.StartsWith("A:", StringComparison.Ordinal) != true) continue;
            int length = int.Parse(getParam(text, "A"), CultureInfo.InvariantCulture), beats = BeatsIn(measure, length);
            CLog.i(tag, $"measureIndex={measure} ,beatOffsetIndex={firstBeat} ,beatRender.text={text}");
            CLog.i(tag, $"这是答案，小节长度：{length} ,beatCount={beats}");
            // Count is read before the answer is added, so answers are numbered 0, 1, 2 in score
            // order, whatever measures they begin in.
            answers.Add(new AnserInfor
            {
                index = answers.Count,
                measureIndex = measure,
                measureLength = length,
                beatIndex = firstBeat,
                beatLength = beats,
                text = BeatText.Items(text).FirstOrDefault(item => item.Key == "TEXT").Value,
            });
        }
        return [.. answers];
    }

    /// <summary>
    /// The end of the range is exclusive, so a count of 0 gives 0 beats; a range beyond the last
    /// measure throws.
    /// </summary>
    int BeatsIn(int measure, int count) => measureRenderArr[measure..(measure + count)].Sum(m => m.length);

    /// <summary>
    /// Upper and lower case matter. An unknown word is refused for the question itself but kept as
    /// Unknow for the type of its answers.
    /// </summary>
    static TopicType TypeOf(string word) => word switch
    {
        "TEXT" => TopicType.Text,
        "CHORD" => TopicType.Chord,
        "STAVE" => TopicType.Stave,
        "MIDI" => TopicType.Midi,
        _ => TopicType.Unknow,
    };

    /// <summary>
    /// Throws for an index that setTopicIndex has not stored.
    /// </summary>
    public TopicInfor getTopicInfor(int topicIndex) => topicInforDict[topicIndex];

    public ChordNodeInfor getChordNodeInfor(TopicInfor topic) => getChordNodeInfor(topic.beatIndex);
    public ChordNodeInfor getChordNodeInfor(AnserInfor answer) => getChordNodeInfor(answer.beatIndex);

    /// <summary>Empty for a beat without a diagram.</summary>
    public ChordNodeInfor getChordNodeInfor(int beatIndex) =>
        ChordAlertPanel.InforOf(chordRenderArr.LastOrDefault(chord => chord.fretArr != null && chord.beatRenderIndex == beatIndex));

    // Sound

    public float playMidi(TopicInfor topic) => playAtBeatIndex(topic.beatIndex, topic.beatLength);
    public float playMidi(AnserInfor answer) => playAtBeatIndex(answer.beatIndex, answer.beatLength);

    /// <summary>Returns the seconds after which the caller stops it, just short of the beat that follows.</summary>
    public float playAtBeatIndex(int beatIndex, int beatLength)
    {
        int after = beatIndex + beatLength;
        float start = beatRenderArr[beatIndex].beatOffsetTime - 0.01f;
        // Beats 4 to 7 end where beat 8 begins; a passage that reaches the last beat ends with the
        // score.
        float end = after < beatRenderArr.Length ? beatRenderArr[after].beatOffsetTime : msRender.totalTime;
        isPlaying = true;
        MidiPlayer.startAtTime(start);
        CLog.i(tag, "play midi at time " + start);
        // For a passage from 2.00 to 4.00 seconds, play starts at 1.99 and the result is 1.96, so
        // the caller stops at 3.95, before the next note sounds. Nothing here stops the player
        // itself, and isPlaying stays true until stopMIDI.
        return end - 0.05f - start;
    }

    public void stopMIDI()
    {
        // The time is logged before the player is stopped, so it shows how far the passage got.
        CLog.i(tag, "stop midi at time " + getCurPlayTime());
        isPlaying = false;
        sound.StopMidi();
    }

    public float getCurPlayTime() => MidiPlayer.curTime;
    public void _turnOnTrack(int track) => sound.TurnTrack(track, true);
    public void _turnOffTrack(int track) => sound.TurnTrack(track, false);
    public void _turnOnAllTrack() => sound.TurnAllTracks(true);
    public void _turnOffAllTrack() => sound.TurnAllTracks(false);
    public void _turnOnMetronome() => sound.TurnMetronome(true);
    public void _turnOffMetronome() => sound.TurnMetronome(false);
}
