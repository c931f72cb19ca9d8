using com.quorble.BGT.structs;

namespace DravikMusical;

/// <summary>Keys named by their MIDI numbers. Those of the tune's next beat are outlined; all others may be played too.</summary>
public abstract class GuidedMusical(EMusicalType kind, int preset) : Musical(kind, 0, preset)
{
    readonly List<Transform> listRightPitchKeys = [];
    protected BeatRender[][] curBeatRenderArrArr = [];
    /// <summary>The outlined beat, and the key last touched.</summary>
    int[] bgtPitchArr = [], curPitchArr = [];
    /// <summary>What has been struck in that frame.</summary>
    int[] pressed = [];
    int pressFrame;
    /// <summary>The beat after the outlined one.</summary>
    int curBeatRenderIndex;
    /// <summary>From where the outlined beat was looked for. It is outlined again after another screen.</summary>
    int outlinedFrom;
    string outlinedScore;
    bool isRight;
    string curTransName;

    protected override void StartUp()
    {
        curBeatRenderArrArr = [.. musicScoreRender.trackRenderArr.Select(StruckBeats).Where(beats => beats.Length > 0)];
        isRight = false;
        foreach (Transform key in Keys) SetHightLighting(key, false);
        // The same tune goes on where it stopped.
        curBeatRenderIndex = outlinedScore == Score ? outlinedFrom : 0;
        outlinedScore = Score;
        OutlineNextBeat();
    }

    /// <summary>Nothing is pressed for a rest, nor for a note that is only held on.</summary>
    static BeatRender[] StruckBeats(TrackRender track) => [.. Stroke.Of(track).Select(stroke => track.beatRenderArr[stroke.Beat])];

    void OutlineNextBeat()
    {
        outlinedFrom = curBeatRenderIndex;
        foreach (Transform key in listRightPitchKeys) SetHightLighting(key, false);
        listRightPitchKeys.Clear();
        foreach (BeatRender[] beats in curBeatRenderArrArr)
        {
            // A beat without a key here could never be answered.
            for (int tries = 0; tries < beats.Length && !HasKey(beats); tries++) StepOn(beats);
            bgtPitchArr = HasKey(beats) ? beats[curBeatRenderIndex % beats.Length].pitchArr : [];
            listRightPitchKeys.AddRange(Keys.Where(key => PitchOf(key) is int pitch && bgtPitchArr.Contains(pitch)));
            StepOn(beats);
        }
        foreach (Transform key in listRightPitchKeys) SetHightLighting(key, true, Yellow);
    }

    bool HasKey(BeatRender[] beats) =>
        beats[curBeatRenderIndex % beats.Length].pitchArr.Any(pitch => Keys.Any(key => PitchOf(key) == pitch));
    void StepOn(BeatRender[] beats) => curBeatRenderIndex = (curBeatRenderIndex + 1) % beats.Length;

    protected static int? PitchOf(Transform key) => int.TryParse(key.Name, out int pitch) ? pitch : null;

    protected override void Press(Transform part, TouchFinger finger)
    {
        if (PitchOf(part) is not int pitch) return;
        // Without a tune the slide sounds the key.
        curTransName = null;
        bool isOutlined = listRightPitchKeys.Contains(part);
        if (isOutlined) SilenceLast();
        if (curBeatRenderArrArr.Length == 0) return;
        isRight = isOutlined;
        (curPitchArr, curTransName) = ([pitch], part.Name);
        Strike(isRight ? bgtPitchArr : curPitchArr);
    }

    /// <summary>Damps the outlined beat. A wrong key rings on, at most until the right one is pressed.</summary>
    protected override void Lift(Transform part, TouchFinger finger)
    {
        // Another finger, or the next one, may slide there.
        curTransName = null;
        if (bgtPitchArr.Length == 0) return;
        Silence(bgtPitchArr);
        if (isRight) OutlineNextBeat();
        isRight = false;
    }

    /// <summary>Sounds the key that a finger has reached in place of the one it has left; false while it stays on one.</summary>
    protected bool SlideTo(Transform key, TouchFinger[] fingers)
    {
        if (key.Name == curTransName || PitchOf(key) is not int pitch || Array.TrueForAll(fingers, finger => finger.IsUp)) return false;
        SilenceLast();
        curTransName = key.Name;
        Strike(curPitchArr = [pitch]);
        return true;
    }

    /// <summary>The key last touched, unless it has been struck in this very frame: several fingers may come down at once.</summary>
    void SilenceLast()
    {
        if (pressFrame != Time.Frame) Silence(curPitchArr);
    }

    /// <summary>A press and the slide of the same frame sound a key once between them.</summary>
    protected void Strike(int[] pitches)
    {
        if (pressFrame != Time.Frame) (pressFrame, pressed) = (Time.Frame, []);
        int[] fresh = [.. pitches.Except(pressed)];
        if (fresh.Length == 0) return;
        pressed = [.. pressed, .. fresh];
        Sound(fresh);
    }
}
