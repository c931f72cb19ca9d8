using MusicEngine.Audio;
using MusicEngine.Scores;

namespace MusicEngine.Synth;

/// <summary>Plays a score with all its tracks and a metronome, whose track number is the count of the others.</summary>
public sealed class ScorePlayer : ISampleSource
{
    enum Act { Start, Stop, Free, Mute, Preset, Volume, Speed }
    readonly record struct Order(Act Act, int Track, int Voice, int Value, int Bank, double Number);

    const int Voices = 4, UsualVolume = 100;
    readonly CommandQueue<Order> orders = new();
    readonly Instruments instruments;
    readonly Synthesiser synthesiser;
    readonly NoteEvent[] events;
    readonly double length;
    // Written on the sound thread only.
    readonly bool[] isMuted;
    readonly int[] volumes;
    readonly List<NoteEvent> held = new(128);
    int next;
    double position, rate = 1;
    bool isRunning, isFree;
    /// <summary>Which start it plays.</summary>
    int run;
    // For the other threads.
    double startedAt, heardPosition, speed = 1;
    /// <summary>The starts so far, the one that the heard position is of, and the last one that has come to the end of the score.</summary>
    volatile int starts, heard, ended;
    volatile bool isStopped = true;
    bool isIn;

    /// <param name="stops">Sounds (bank, program) whose notes end with their beat.</param>
    public ScorePlayer(PlayedScore score, Instruments instruments, IReadOnlyCollection<(int Bank, int Program)> stops = null)
    {
        this.instruments = instruments;
        var tracks = score.Document.Tracks;
        events = ScoreEvents.Of(score, stops == null ? null : tracks.Select(t => stops.Contains((t.Bank, t.Program))).ToArray());
        length = score.Seconds;
        synthesiser = new(instruments, tracks.Count + 3);
        isMuted = new bool[(tracks.Count + 3) * Voices];
        volumes = new int[tracks.Count + 3];
        Array.Fill(volumes, UsualVolume);
        for (int i = 0; i < tracks.Count; i++)
        {
            Choose(i, tracks[i].Bank, tracks[i].Program);
            SetTrackVolume(i, tracks[i].Volume);
        }
        Choose(ScoreEvents.Metronome(score), 0, 115);
        Choose(ScoreEvents.DeadNotes(score), 125, 0);
        Choose(ScoreEvents.Harmonics(score), 125, 1);

        void Choose(int track, int bank, int program)
        {
            var found = instruments.Find(bank, program);
            synthesiser.SetPreset(track, found.Bank, found.Program);
        }
    }

    /// <summary>Where the listener is, in seconds of the score.</summary>
    public double Position
    {
        get
        {
            double rendered = heard == starts ? Volatile.Read(ref heardPosition) : startedAt;
            return Math.Max(0, rendered - (IsPlaying ? AudioSystem.OutputLatency * speed : 0));
        }
    }
    public bool IsPlaying => !isStopped && ended != starts;

    /// <summary>Scales the time and leaves the pitch.</summary>
    public double Speed
    {
        get => speed;
        set { speed = Math.Clamp(value, 0.1, 4); orders.Add(new(Act.Speed, 0, 0, 0, 0, speed)); }
    }

    public void Start(double at = 0)
    {
        startedAt = Math.Max(0, at);
        starts++;
        isStopped = false;
        orders.Add(new(Act.Start, 0, 0, starts, 0, startedAt));
        if (!isIn) AudioSystem.Mixer.Add(this);
        isIn = true;
    }

    public void Stop()
    {
        orders.Add(new(Act.Stop, 0, 0, 0, 0, 0));
        isStopped = true;
    }

    /// <param name="voice">0 to 3, or -1 for the whole track.</param>
    public void Mute(int track, int voice, bool mute) => orders.Add(new(Act.Mute, track, voice, mute ? 1 : 0, 0, 0));
    public void SetVolume(int track, int volume) => orders.Add(new(Act.Volume, track, 0, volume, 0, 0));
    public void SetPreset(int track, int bank, int program)
    {
        var found = instruments.Find(bank, program);
        orders.Add(new(Act.Preset, track, 0, found.Program, found.Bank, 0));
    }

    public void Free()
    {
        Stop();
        // It leaves the mixer when its last notes have faded.
        orders.Add(new(Act.Free, 0, 0, 0, 0, 0));
        isIn = false;
    }

    bool ISampleSource.Mix(Span<float> left, Span<float> right)
    {
        while (orders.Take(out var order)) Obey(order);
        if (!isRunning)
        {
            synthesiser.Mix(left, right);
            return !isFree || synthesiser.IsFading;
        }

        // Up to each event what sounds so far, then the event.
        double perSample = rate / Mixer.Rate;
        for (int from = 0; from < left.Length;)
        {
            while (next < events.Length && events[next].Time <= position + perSample / 2) Play(events[next++]);
            double gap = next < events.Length ? (events[next].Time - position) / perSample : double.MaxValue;
            int count = (int)Math.Min(left.Length - from, Math.Max(1, Math.Round(gap)));
            synthesiser.Mix(left.Slice(from, count), right.Slice(from, count));
            position += count * perSample;
            from += count;
        }
        if (next == events.Length && position > length)
        {
            isRunning = false;
            ended = run;
            position = length;
        }
        Volatile.Write(ref heardPosition, position);
        heard = run;
        return true;
    }

    void Obey(in Order order)
    {
        switch (order.Act)
        {
            case Act.Start:
                Hush();
                (position, next, isRunning, run) = (order.Number, FirstAt(order.Number), true, order.Value);
                isFree = false;
                break;
            case Act.Stop: Hush(); isRunning = false; break;
            case Act.Free: isFree = true; break;
            case Act.Speed: rate = order.Number; break;
            case Act.Volume: SetTrackVolume(order.Track, order.Value); break;
            case Act.Preset: synthesiser.SetPreset(order.Track, order.Bank, order.Value); break;
            case Act.Mute: SetMute(order.Track, order.Voice, order.Value == 1); break;
        }
    }

    void Hush()
    {
        synthesiser.Silence();
        held.Clear();
    }

    int FirstAt(double time)
    {
        int low = 0, high = events.Length;
        while (low < high)
        {
            int middle = (low + high) / 2;
            if (events[middle].Time < time - 1e-4) low = middle + 1;
            else high = middle;
        }
        return low;
    }

    void SetMute(int track, int voice, bool mute)
    {
        if (track < 0 || track >= isMuted.Length / Voices || voice >= Voices) return;
        for (int v = Math.Max(0, voice); v < (voice < 0 ? Voices : voice + 1); v++) isMuted[track * Voices + v] = mute;
        if (!mute) return;
        if (voice < 0) synthesiser.Silence(track);
        for (int i = held.Count - 1; i >= 0; i--)
            if (held[i].Track == track && (voice < 0 || held[i].Voice == voice)) LetGo(i);
    }

    void SetTrackVolume(int track, int volume)
    {
        if (track >= 0 && track < volumes.Length) volumes[track] = volume;
        synthesiser.SetVolume(track, volume);
    }

    void Play(in NoteEvent note)
    {
        if (note.Kind == NoteEventKind.Off)
        {
            LetGo(IndexOf(note, isSameVoice: true));
            return;
        }
        if (isMuted[note.Track * Voices + note.Voice]) return;

        int velocity = note.Velocity;
        // Muted strings and harmonics of all tracks share a channel, whose volume is not theirs.
        if (note.Channel != note.Track) velocity = Math.Min(127, velocity * volumes[note.Track] / UsualVolume);
        if (velocity == 0) return;
        if (note.Kind == NoteEventKind.On)
        {
            if (IndexOf(note, isSameVoice: false) >= 0) synthesiser.NoteOff(note.Channel, note.Key);
            held.Add(note);
        }
        synthesiser.NoteOn(note.Channel, note.Key, velocity);
    }

    int IndexOf(in NoteEvent note, bool isSameVoice)
    {
        for (int i = 0; i < held.Count; i++)
        {
            NoteEvent other = held[i];
            if (other.Channel != note.Channel || other.Key != note.Key) continue;
            if (!isSameVoice || other.Track == note.Track && other.Voice == note.Voice) return i;
        }
        return -1;
    }

    /// <summary>Two tracks or voices may hold the same key; the last one lets it go.</summary>
    void LetGo(int index)
    {
        if (index < 0) return;
        NoteEvent note = held[index];
        held.RemoveAt(index);
        if (IndexOf(note, isSameVoice: false) < 0) synthesiser.NoteOff(note.Channel, note.Key);
    }
}
