using System.Diagnostics;

namespace MusicEngine.Audio;

/// <summary>Takes sound at the pace of a real card and throws it away, so that all that follows the sound goes on without one.</summary>
public sealed class SilentDevice : IAudioDevice
{
    volatile bool isOver;
    Thread playing;

    public double OutputLatency => 0.02;
    public double InputLatency => 0;

    public void OpenOutput(int rate, AudioRender render)
    {
        playing = new Thread(() => Play(rate, render)) { IsBackground = true, Name = "Silence" };
        playing.Start();
    }

    void Play(int rate, AudioRender render)
    {
        var block = new float[Mixer.BlockSize * 2];
        long start = Stopwatch.GetTimestamp(), played = 0;
        while (!isOver)
        {
            double due = Stopwatch.GetElapsedTime(start).TotalSeconds * rate;
            // After a sleep of the whole machine it goes on from there.
            if (due - played > rate) (start, played, due) = (Stopwatch.GetTimestamp(), 0, 0);
            for (; played < due; played += Mixer.BlockSize)
            {
                block.AsSpan().Clear();
                render(block);
            }
            // Until the next block is due.
            Thread.Sleep((int)Math.Ceiling((played - due) * 1000 / rate));
        }
    }

    public void OpenInput(int rate, AudioCapture capture) { }
    public void CloseInput() { }
    public bool HasMicrophone => false;

    /// <summary>Nothing is asked for afterwards, so a card that has come may go on with the same sound.</summary>
    public void Dispose()
    {
        isOver = true;
        playing?.Join();
    }
}
