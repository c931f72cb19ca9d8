using MusicEngine.Audio;

namespace MusicEngine.Synth;

/// <summary>Sounds single notes, chords and broken chords at once, on tracks with an instrument each.</summary>
public sealed class NotePlayer : ISampleSource
{
    const int MostTracks = 30, MostPending = 2048;
    enum Act : byte { On, Off, Preset, Free }
    /// <summary>Frames from now; for Off the strike that it ends.</summary>
    struct Order { public long Due; public Act Act; public byte Track, Key, Velocity, Bank; public int Length, Strike; }

    readonly CommandQueue<Order> orders = new(MostPending);
    readonly Instruments instruments;
    readonly Synthesiser synthesiser;
    readonly Order[] pending = new Order[MostPending];
    readonly int[] strikes = new int[MostTracks * 128];
    int pendingCount;
    bool isFree;
    long now;
    readonly List<(int Bank, int Program)> tracks = [];

    public NotePlayer(Instruments instruments)
    {
        this.instruments = instruments;
        synthesiser = new(instruments, MostTracks);
        AudioSystem.Mixer.Add(this);
    }

    public void AddTrack(int bank, int program)
    {
        if (tracks.Count == MostTracks) return;
        tracks.Add((bank, program));
        SendPreset(tracks.Count - 1);
    }

    /// <summary>The tracks after it move down by one.</summary>
    public void RemoveTrack(int track)
    {
        if (track < 0 || track >= tracks.Count) return;
        tracks.RemoveAt(track);
        for (int i = track; i < tracks.Count; i++) SendPreset(i);
    }

    public void SetPreset(int track, int bank, int program)
    {
        if (track < 0 || track >= tracks.Count) return;
        tracks[track] = (bank, program);
        SendPreset(track);
    }

    void SendPreset(int track)
    {
        var (bank, program) = instruments.Find(tracks[track].Bank, tracks[track].Program);
        orders.Add(new() { Act = Act.Preset, Track = (byte)track, Bank = (byte)bank, Key = (byte)program });
    }

    /// <param name="interval">Seconds from one note to the next; 0 for all together.</param>
    /// <param name="duration">Seconds until a note ends; 0 leaves it to <see cref="Stop"/> or to die away.</param>
    public void Play(int track, ReadOnlySpan<byte> pitches, ReadOnlySpan<byte> velocities, double interval, double duration)
    {
        if (track < 0 || track >= tracks.Count) return;
        for (int i = 0; i < pitches.Length; i++)
            orders.Add(new()
            {
                Due = (long)(i * interval * Mixer.Rate),
                Act = Act.On,
                Track = (byte)track,
                Key = (byte)(pitches[i] & 127),
                Velocity = Math.Min((byte)127, i < velocities.Length ? velocities[i] : (byte)127),
                Length = (int)(duration * Mixer.Rate),
            });
    }

    public void Stop(int track, ReadOnlySpan<byte> pitches)
    {
        if (track < 0 || track >= tracks.Count) return;
        foreach (byte pitch in pitches) orders.Add(new() { Act = Act.Off, Track = (byte)track, Key = (byte)(pitch & 127), Strike = -1 });
    }

    /// <summary>It leaves the mixer when its last notes have faded.</summary>
    public void Free() => orders.Add(new() { Act = Act.Free });

    bool ISampleSource.Mix(Span<float> left, Span<float> right)
    {
        while (orders.Take(out var order))
        {
            order.Due += now;
            if (order.Due <= now) Do(order);
            else Keep(order);
        }
        for (int from = 0; from < left.Length;)
        {
            long until = now + left.Length - from;
            for (int i = pendingCount - 1; i >= 0; i--)
            {
                if (pending[i].Due > now) { until = Math.Min(until, pending[i].Due); continue; }
                var due = pending[i];
                pending[i] = pending[--pendingCount];
                Do(due);
                // What it set in motion may be due before the end of this block.
                i = pendingCount;
                until = now + left.Length - from;
            }
            int count = (int)(until - now);
            synthesiser.Mix(left.Slice(from, count), right.Slice(from, count));
            from += count;
            now = until;
        }
        return !isFree || synthesiser.IsFading;
    }

    void Keep(in Order order) { if (pendingCount < pending.Length) pending[pendingCount++] = order; }

    void Do(in Order order)
    {
        ref int strike = ref strikes[order.Track * 128 + order.Key];
        switch (order.Act)
        {
            case Act.On:
                synthesiser.NoteOff(order.Track, order.Key);
                synthesiser.NoteOn(order.Track, order.Key, order.Velocity);
                strike++;
                if (order.Length > 0)
                    Keep(
                        new()
                        {
                            Due = now + order.Length,
                            Act = Act.Off,
                            Track = order.Track,
                            Key = order.Key,
                            Strike = strike,
                        });
                break;
            case Act.Off:
                if (order.Strike == -1 || order.Strike == strike) synthesiser.NoteOff(order.Track, order.Key);
                break;
            case Act.Free:
                synthesiser.Silence();
                (isFree, pendingCount) = (true, 0);
                break;
            case Act.Preset: synthesiser.SetPreset(order.Track, order.Bank, order.Key); break;
        }
    }
}
