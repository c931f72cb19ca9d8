/*
 * Lays out a packaged score on the first frame, logs its tracks, beats and pitches, and makes a
 * MIDI player for it. parseBGTFile has to come first, for it fills the score and the pointer that
 * DebugTrack, InitMidi and the title read. After that each frame shows the player's time, and a
 * number typed into the input field sets the speed.
 */
using com.quorble.BGT.structs;
using com.quorble.Midi;
using StageEngine;
using StgComm;
using static StageEngine.DevLog;

namespace AppScripts;

/// <summary>Lays out one score, prints what came of it and plays it.</summary>
public sealed class BgtTest : ScoreTestPlayer
{
    public InputField inputFile;
    public Text text, name;

    /// <summary>
    /// MidiPlayerTest reads this and the pointer below from its own first frame, so both must be
    /// filled by then.
    /// </summary>
    public MusicScoreRender Score => musicScoreRender;
    public IntPtr musicScorePtr => musicScoreRenderPtr;

    protected override void OnFirstFrame()
    {
        parseBGTFile("/bgt/W5-M1-H4.bgt");
        DebugTrack();
        InitMidi();
        inputFile.EditEnded.Add(_ => WithNumber<int>(inputFile.Value, speed => SetMidiSpeed(speed)));
        name.Value = Score.title;
    }

    protected override void OnFrame() => text.Value = getCurrtTime().ToString();

    public MusicScoreRender parseBGTFile(string path) =>
        Lay(path, 0, new RenderInfor { baseNoteWidth = MusicNotationConfig.baseNoteWidth, type = 1 }, null);

    public void DebugTrack()
    {
        Log("Sb" + Score.key);
        for (int i = 0; i < Score.trackNum; i++)
        {
            TrackRender track = Score.trackRenderArr[i];
            // A track may come without beats; the empty array lets the loop below pass over it.
            BeatRender[] beats = track.beatRenderArr ?? [];
            float? start = i < beats.Length ? beats[i].startY : null, end = i < beats.Length ? beats[i].endY : null;
            Log($"trackIndex={i}, trackName={track.name},宽度={track.totalWidth},开始位置={start},结束位置={end},轨道音量={track.volume}");
            for (int j = 0; j < beats.Length; j++)
            {
                Log($"Beat数组:{j}   {typeof(BeatRender).FullName}");
                foreach (int pitch in beats[j].pitchArr ?? []) Log("Beat的音高数组" + pitch);
            }
        }
        text.Value = Score.lyrics + Score.lyricsTrackIndex;
    }

    public void BGTInfo()
    {
        // Needs at least one track, and in it at least one measure, from which the time signature
        // is read.
        TrackRender first = Score.trackRenderArr[0];
        Log("标题：" + Score.title);
        Log("作者：" + Score.author);
        Log("乐器：" + first.instrument);
        Log("轨道数：" + Score.trackNum);
        Log("速度：" + Score.tempo);
        Log($"拍号：{first.measureRenderArr[0].numerator}/{first.measureRenderArr[0].denominator}");
        Log("乐器：" + first.instrument);
        Log("渲染宽度：" + first.totalWidth);
        Log("谱子时间：" + Score.totalTime);
    }

    public void InitMidi() => CreatePlayer(musicScorePtr);
    public float getMidiSpeed() => MidiPlayer.getSpeed();
    public float getCurrtTime() => MidiPlayer.curTime;

    /// <summary>
    /// Overrides the base method so that a speed is logged once the player has been given it.
    /// </summary>
    public override void SetMidiSpeed(float speed)
    {
        base.SetMidiSpeed(speed);
        Log(speed);
    }

    public void MidiBox()
    {
        // This needs no score: the synthesiser is separate from the score player and is created
        // anew on each call.
        CreateSynthesiser();
        MidiToolbox.addTrack(2, 40);
        Sound([60, 62, 64], 0, 1);
    }

    public void MidiboxFree() => MidiToolbox.midiToolbox_free();
}
