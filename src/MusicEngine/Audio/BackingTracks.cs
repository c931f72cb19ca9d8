namespace MusicEngine.Audio;

/// <summary>
/// Plays accompaniments beside the score: each track is one recording or several in a row. Speed changes the time and keeps the pitch.
/// </summary>
public sealed class BackingTracks : ISampleSource, IDisposable
{
    public const int MostTracks = 64;
    /// <summary>Tracks that are started within this time belong together and run in step.</summary>
    const int SameMoment = Mixer.Rate / 20;

    enum Act { Place, Play, Stop, Mute, Speed, Volume, Clear, Enable }
    readonly record struct Order(Act Act, Track Track, double Number);

    readonly CommandQueue<Order> orders = new();
    readonly List<Track> tracks = [];
    volatile bool isClosed;
    // Sound thread only.
    readonly Track[] playing = new Track[MostTracks];
    int playingCount;
    long now, lastStart = long.MinValue / 2;
    bool isEnabled;

    public BackingTracks()
    {
        AudioSystem.Mixer.Add(this);
        AudioSystem.Pumped += ReportEnds;
    }

    public int Count => tracks.Count;
    /// <summary>All files are decoded.</summary>
    public bool IsLoaded => tracks.TrueForAll(t => t.IsLoaded);
    /// <summary>Told about files that can't be read; from any thread.</summary>
    public Action<string> Failed { get; set; } = _ => { };

    /// <param name="startsMs">Where each file begins, in milliseconds; null puts them one after another.</param>
    /// <param name="onEnd">Index of the track and the seconds it has played, on the main thread.</param>
    public void Add(IReadOnlyList<string> files, IReadOnlyList<int> startsMs, Action<int, float> onEnd)
    {
        if (tracks.Count == MostTracks) Clear();
        var track = new Track(tracks.Count, onEnd);
        tracks.Add(track);
        Task.Run(() => track.Load(files, startsMs, Failed));
    }

    Track Find(int track) => track >= 0 && track < tracks.Count ? tracks[track] : null;
    void Send(Act act, int track, double number = 0) { if (Find(track) is { } found) orders.Add(new(act, found, number)); }

    /// <summary>Where the next <see cref="Play"/> begins, in seconds of the recording.</summary>
    public void SetStart(int track, double seconds) => Send(Act.Place, track, Math.Max(0, seconds));
    /// <summary>From the start that was set, or on from where it was stopped.</summary>
    public void Play(int track) => Send(Act.Play, track);
    public void Stop(int track) => Send(Act.Stop, track);
    /// <summary>A muted track runs on unheard.</summary>
    public void Mute(int track, bool mute) => Send(Act.Mute, track, mute ? 1 : 0);
    public void SetSpeed(int track, double speed) => Send(Act.Speed, track, Math.Clamp(speed, 0.25, 2));
    public void Enable(bool enable) => orders.Add(new(Act.Enable, null, enable ? 1 : 0));
    /// <summary>The second of the recording that is heard now; null while the track is silent.</summary>
    public float? TimeOf(int track) => Find(track) is { IsHeard: true } found ? found.Heard - (float)AudioSystem.OutputLatency : null;

    public void Clear()
    {
        orders.Add(new(Act.Clear, null, 0));
        foreach (var track in tracks) track.Abandon();
        tracks.Clear();
    }

    public void Dispose()
    {
        Clear();
        // The mixer drops it when its last sound has faded.
        isClosed = true;
        AudioSystem.Pumped -= ReportEnds;
    }

    void ReportEnds()
    {
        for (int i = 0; i < tracks.Count; i++) if (tracks[i].TakeEnd()) tracks[i].OnEnd?.Invoke(i, tracks[i].Heard);
    }

    bool ISampleSource.Mix(Span<float> left, Span<float> right)
    {
        while (orders.Take(out var order)) Obey(order);
        for (int i = 0; i < playingCount; i++)
            if (!playing[i].Mix(left, right, isEnabled)) Drop(i--);
        now += left.Length;
        return !isClosed || playingCount > 0;
    }

    void Obey(in Order order)
    {
        switch (order.Act)
        {
            case Act.Place: order.Track.Place(order.Number); break;
            case Act.Play:
                // The first of a group sets the pace, however many blocks lie between the orders.
                long late = now - lastStart;
                if (late > SameMoment) (lastStart, late) = (now, 0);
                order.Track.Begin(late);
                if (Array.IndexOf(playing, order.Track, 0, playingCount) < 0 && playingCount < MostTracks)
                    playing[playingCount++] = order.Track;
                break;
            case Act.Stop: order.Track.IsStopping = true; break;
            case Act.Mute: order.Track.IsMuted = order.Number > 0; break;
            case Act.Speed: order.Track.Speed = order.Number; break;
            case Act.Enable: isEnabled = order.Number > 0; break;
            case Act.Clear: foreach (var track in playing.AsSpan(0, playingCount)) track.IsStopping = true; break;
        }
    }

    void Drop(int at)
    {
        playing[at] = playing[--playingCount];
        playing[playingCount] = null;
    }

    sealed class Track(int index, Action<int, float> onEnd) : IStereoReader
    {
        struct Piece { public PcmSound Sound; public double From; }

        readonly TimeStretch stretch = new();
        readonly float[] ownLeft = new float[Mixer.BlockSize], ownRight = new float[Mixer.BlockSize];
        Piece[] pieces = [];
        volatile bool isLoaded, hasEnded, isAbandoned, isHeard;
        public bool IsLoaded => isLoaded;
        public bool IsHeard => isHeard;
        double position, start;
        float heard, current;
        bool isOver;

        public readonly int Index = index;
        public readonly Action<int, float> OnEnd = onEnd;
        public double Speed = 1;
        public bool IsMuted, IsStopping;
        public float Heard => Volatile.Read(ref heard);

        public void Abandon() => isAbandoned = true;

        public void Load(IReadOnlyList<string> files, IReadOnlyList<int> startsMs, Action<string> failed)
        {
            double from = 0;
            for (int i = 0; i < files.Count && !isAbandoned; i++)
            {
                try
                {
                    var sound = SoundFile.Open(files[i], out var fill);
                    if (startsMs != null && i < startsMs.Count) from = startsMs[i] / 1000.0;
                    // A file is heard while it is still being decoded.
                    Volatile.Write(ref pieces, [.. pieces, new() { Sound = sound, From = from }]);
                    fill();
                    from += sound.Seconds;
                }
                catch (Exception e) when (e is IOException or InvalidDataException or UnauthorizedAccessException) { failed(e.Message); }
            }
            isLoaded = true;
        }

        public bool TakeEnd()
        {
            if (!hasEnded) return false;
            hasEnded = false;
            return true;
        }

        public void Place(double seconds) => position = start = seconds * Mixer.Rate;

        public void Begin(long lateBy)
        {
            if (isOver) position = start;
            isOver = false;
            position += lateBy * Speed;
            (current, hasEnded, IsStopping) = (0, false, false);
            stretch.Reset();
        }

        /// <param name="isRunning">False holds the track where it is.</param>
        public bool Mix(Span<float> left, Span<float> right, bool isRunning)
        {
            if (isLoaded && position >= End() * Mixer.Rate)
            {
                isOver = true;
                hasEnded = !IsStopping;
                isHeard = false;
                return false;
            }
            // Starts, stops and mutes fade over a block, so that they do not click.
            float target = IsMuted || IsStopping || !isRunning ? 0 : 1;
            if (target != 0 || current != 0) Render(left, right, target);
            else
            {
                if (isRunning && !IsStopping) position += left.Length * Speed;
                stretch.Reset();
            }
            Volatile.Write(ref heard, (float)(position / Mixer.Rate));
            isHeard = isRunning && !IsStopping;
            return !IsStopping;
        }

        void Render(Span<float> left, Span<float> right, float target)
        {
            Span<float> l = ownLeft.AsSpan(0, left.Length), r = ownRight.AsSpan(0, right.Length);
            if (Speed == 1)
            {
                Read(position, l, r);
                position += left.Length;
            }
            else
            {
                l.Clear();
                r.Clear();
                position = stretch.Mix(this, position, Speed, l, r);
            }
            Mixer.AddFading(left, right, l, r, ref current, target);
        }

        double End()
        {
            double end = 0;
            foreach (ref readonly var piece in Volatile.Read(ref pieces).AsSpan()) end = Math.Max(end, piece.From + piece.Sound.Seconds);
            return end;
        }

        public void Read(double position, Span<float> left, Span<float> right)
        {
            left.Clear();
            right.Clear();
            foreach (ref readonly var piece in Volatile.Read(ref pieces).AsSpan()) AddPiece(piece, position, left, right);
        }

        static void AddPiece(in Piece piece, double position, Span<float> left, Span<float> right)
        {
            var sound = piece.Sound;
            int ready = sound.Ready - 1, other = sound.Channels - 1;
            short[] samples = Volatile.Read(ref sound.Samples);
            double step = sound.Rate / (double)Mixer.Rate, at = (position - piece.From * Mixer.Rate) * step;
            for (int i = at < 0 ? (int)Math.Min(left.Length, Math.Ceiling(-at / step)) : 0; i < left.Length; i++)
            {
                double place = at + i * step;
                int frame = (int)place;
                if (frame >= ready) break;
                float between = (float)(place - frame) / 32768, whole = 1 / 32768f - between;
                int here = frame * sound.Channels, there = here + sound.Channels;
                left[i] += samples[here] * whole + samples[there] * between;
                right[i] += samples[here + other] * whole + samples[there + other] * between;
            }
        }
    }
}
