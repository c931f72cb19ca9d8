// Cuts a General MIDI SoundFont down to the instruments of a list:
//   SoundFontCut <source.sf2> <list.txt> <result.sf2>
// A line of the list reads "bank:program = bank:program  rate=22050 seconds=4": the new number, the source's, and how far to thin it.
using SoundFontCut;

if (args.Length != 3) { Console.Error.WriteLine("SoundFontCut <source.sf2> <list.txt> <result.sf2>"); return 2; }

var source = SoundFontFile.Read(args[0]);
var cut = new SoundFontFile();
// Keyed by the source's number, so several new numbers taken from one source preset share its
// thinned zones.
var made = new Dictionary<(int, int), Preset>();
// Shared by all instruments: a sample thinned twice in the same way becomes one object, which the
// writer stores once.
var samples = new Dictionary<(Sample, int, bool, double), Sample>();

// Text after # is dropped, and blanks and equals signs both separate, so "rate=22050" becomes the
// two words "rate" and "22050".
var lines = File.ReadLines(args[1])
    .Select(l => l.Split('#')[0].Split([' ', '='], StringSplitOptions.RemoveEmptyEntries))
    .Where(w => w.Length > 0)
    .ToList();
// Lines with more words go first because the first line for a source preset decides how it is
// thinned; a later one reuses the result and its own options have no effect.
foreach (string[] words in lines.OrderByDescending(w => w.Length))
{
    var (bank, program) = Number(words[0]);
    var origin = Number(words[1]);
    if (!made.TryGetValue(origin, out var preset))
    {
        var found = source.Presets.Find(p => (p.Bank, p.Program) == origin)
            ?? throw new InvalidDataException($"The source has no preset {words[1]}.");
        preset = made[origin] = Thin(found, words);
    }
    cut.Presets.Add(new() { Name = preset.Name, Bank = bank, Program = program, Zones = preset.Zones });
}

cut.Write(args[2], "Classroom instruments", "Fluid R3 by Frank Wen and contributors, MIT licence");
foreach (var preset in made.Values)
{
    var instruments = preset.Zones.Select(z => z.Target).OfType<Instrument>();
    var sounds = instruments.SelectMany(i => i.Zones).Select(z => z.Target).OfType<Sample>().Distinct();
    Console.WriteLine($"{sounds.Sum(s => s.Data.Length) * 2 / 1e6,7:F2} MB  {preset.Name}");
}
Console.WriteLine($"{new FileInfo(args[2]).Length / 1e6,7:F2} MB  {args[2]}");
return 0;

static (int, int) Number(string text) { int colon = text.IndexOf(':'); return (int.Parse(text[..colon]), int.Parse(text[(colon + 1)..])); }

// The value is the word after the name; without the name the default holds.
static double Option(string[] words, string name, double otherwise)
{
    int at = Array.IndexOf(words, name);
    return at < 0 ? otherwise : double.Parse(words[at + 1], System.Globalization.CultureInfo.InvariantCulture);
}

Preset Thin(Preset from, string[] options)
{
    int rate = (int)Option(options, "rate", 32000), low = (int)Option(options, "low", 0), high = (int)Option(options, "high", 127);
    double seconds = Option(options, "seconds", 6);
    var instruments = new Dictionary<Instrument, Instrument>();
    var preset = new Preset { Name = from.Name };
    foreach (var zone in from.Zones)
    {
        // Zones of a preset may share an instrument; it is thinned once and stays shared.
        if (zone.Target is Instrument i && !instruments.ContainsKey(i)) instruments[i] = ThinInstrument(i, rate, seconds, low, high);
        preset.Zones.Add(new() { Generators = zone.Generators, Target = zone.Target is Instrument t ? instruments[t] : null });
    }
    return preset;
}

// Two zones that differ only in the side they play on are one stereo sample: its left half is kept, in the middle and 3 dB louder.
Instrument ThinInstrument(Instrument from, int rate, double seconds, int low, int high)
{
    var instrument = new Instrument { Name = from.Name };
    // A first zone without a sample holds defaults for the others; Of asks the zone, then these,
    // then the given fallback.
    Zone common = from.Zones.Count > 0 && from.Zones[0].Target == null ? from.Zones[0] : new Zone();
    short Of(Zone zone, ushort kind, short otherwise) => zone[kind] ?? common[kind] ?? otherwise;
    (short, short) Range(Zone z) => (Of(z, Generator.KeyRange, 0x7F00), Of(z, Generator.VelocityRange, 0x7F00));

    foreach (var zone in from.Zones)
    {
        if (zone.Target is not Sample sample) { instrument.Zones.Add(zone); continue; }

        // The low byte is the lowest key and the high byte the highest, so 0x7F00 means keys 0 to
        // 127.
        int keys = (ushort)Of(zone, Generator.KeyRange, 0x7F00);
        // Only zones wholly outside the wanted keys go: with low 36 and high 96, a zone of 90 to
        // 100 stays with its full range.
        if ((keys & 0xFF) > high || keys >> 8 < low) continue;

        short pan = Of(zone, Generator.Pan, 0);
        bool HasTwin(int sign) =>
            from.Zones.Exists(z => z != zone && z.Target is Sample && Math.Sign(Of(z, Generator.Pan, 0)) == sign
                && Range(z) == Range(zone));
        // Tested against the untouched source zones, so the left twin is found whether it comes
        // earlier or later.
        if (pan > 100 && HasTwin(-1)) continue;

        // The generators are copied because pan, attenuation and key range change below, while the
        // source's zones are still being compared.
        var copy = new Zone { Generators = [.. zone.Generators] };
        if (pan < -100 && HasTwin(1))
        {
            copy[Generator.Pan] = 0;
            // An attenuation of 100 becomes 25, and one of 50 stops at 0.
            copy[Generator.Attenuation] = (short)Math.Max(0, Of(zone, Generator.Attenuation, 0) - 75);
        }
        // These generators shift start, end or loop by counts of the sample's values. Such counts
        // would be wrong at another rate, so the sample is kept whole.
        bool hasOffsets = zone.Generators.Concat(common.Generators).Any(g => g.Value != 0 && (g.Kind is >= 0 and <= 4 or 12 or 45 or 50));
        bool isLooped = (Of(zone, Generator.SampleModes, 0) & 1) != 0;
        // Whole samples get a fixed rate and length in the key, so they are shared whatever the
        // options say.
        var key = (sample, hasOffsets ? int.MaxValue : rate, isLooped, hasOffsets ? 1000 : seconds);
        if (!samples.TryGetValue(key, out var thin))
            thin = samples[key] = hasOffsets ? sample : Resampler.Convert(sample, rate, isLooped, seconds);
        copy.Target = thin;
        instrument.Zones.Add(copy);
    }
    if (high == 127) ReachAllKeys(instrument);
    return instrument;
}

// A child may press any key: the outermost samples answer for those beyond them.
static void ReachAllKeys(Instrument instrument)
{
    var ranges = instrument.Zones.Where(z => z.Target is Sample && z[Generator.KeyRange] != null).ToList();
    // A zone without a range of its own takes the common one or all keys, so nothing is widened
    // unless every sample zone has one.
    if (ranges.Count == 0 || ranges.Count != instrument.Zones.Count(z => z.Target is Sample)) return;

    int lowest = ranges.Min(z => (ushort)z[Generator.KeyRange] & 0xFF), highest = ranges.Max(z => (ushort)z[Generator.KeyRange] >> 8);
    foreach (var zone in ranges)
    {
        int from = (ushort)zone[Generator.KeyRange] & 0xFF, to = (ushort)zone[Generator.KeyRange] >> 8;
        // Zones of 21 to 50 and 51 to 108 become 0 to 50 and 51 to 127. All zones that share the
        // outermost key are widened, so velocity layers stay together.
        zone[Generator.KeyRange] = (short)((from == lowest ? 0 : from) | (to == highest ? 127 : to) << 8);
    }
}
