using System.Collections.Concurrent;
using MeltySynth;

namespace MusicEngine.Synth;

/// <summary>The instruments of a SoundFont file. Each file is read once and kept.</summary>
public sealed class Instruments
{
    static readonly ConcurrentDictionary<string, Lazy<Instruments>> loaded = new();

    internal readonly SoundFont Font;
    readonly HashSet<(int, int)> presets;

    Instruments(string path)
    {
        Font = new(path);
        presets = Font.Presets.Select(p => (p.BankNumber, p.PatchNumber)).ToHashSet();
    }

    /// <exception cref="IOException">The file is missing or no SoundFont.</exception>
    public static Instruments Load(string path)
    {
        path = Path.GetFullPath(path);
        try { return loaded.GetOrAdd(path, p => new(() => new Instruments(p))).Value; }
        catch (Exception e)
        {
            loaded.TryRemove(path, out _);
            throw e is IOException ? e : new IOException($"{path} is no SoundFont: {e.Message}", e);
        }
    }

    /// <summary>The asked-for sound, else the same program of bank 0, else the first of all.</summary>
    public (int Bank, int Program) Find(int bank, int program) =>
        presets.Contains((bank, program)) ? (bank, program) : presets.Contains((0, program)) ? (0, program) : (0, 0);
}
