/*
 * Reads a SoundFont 2 file into linked objects and writes such objects back as a new file. Read
 * indexes the chunks, then builds samples, instruments and presets in that order, because each
 * refers to the one before by index. Write goes the other way: it starts from Presets, gathers the
 * instruments and samples they reach, and turns references back into indexes. In the file, a
 * preset or instrument points to its first bag and a bag to its first generator; each range ends
 * where the next record's begins, so every table closes with an extra terminal record.
 */
using System.Buffers.Binary;
using System.Text;

namespace SoundFontCut;

/// <summary>A generator of a zone: what it sets and to which value.</summary>
public record struct Generator(ushort Kind, short Value)
{
    public const ushort CoarseEndOffset = 12, Pan = 17, Instrument = 41, KeyRange = 43, VelocityRange = 44,
        CoarseLoopEnd = 50, Attenuation = 48, SampleId = 53, SampleModes = 54;
}

/// <summary>
/// Compared by reference: zones holding the same object share one stored sample, while equal copies
/// would be stored twice.
/// </summary>
public sealed class Sample
{
    public string Name;
    public short[] Data;
    /// <summary>Relative to the sample's own first value.</summary>
    public int LoopStart, LoopEnd;
    public int Rate;
    public byte Pitch;
    public sbyte Correction;
}

public sealed class Zone
{
    public List<Generator> Generators = [];
    /// <summary>The instrument of a preset's zone or the sample of an instrument's zone; null in a global zone.</summary>
    public object Target;

    /// <summary>
    /// Reading gives the first generator of the kind, or null if the zone has none. Writing
    /// replaces all of that kind, and null just removes them. The new one goes last, which is
    /// harmless because WriteZones sorts.
    /// </summary>
    public short? this[ushort kind]
    {
        get { foreach (var g in Generators) if (g.Kind == kind) return g.Value; return null; }
        set { Generators.RemoveAll(g => g.Kind == kind); if (value is short v) Generators.Add(new(kind, v)); }
    }
}

public sealed class Instrument
{
    public string Name;
    public List<Zone> Zones = [];
}

public sealed class Preset
{
    public string Name;
    public int Bank, Program;
    public List<Zone> Zones = [];
}

/// <summary>A SoundFont 2 file in memory. Modulators are dropped: the synthesiser uses none.</summary>
public sealed class SoundFontFile
{
    public List<Preset> Presets = [];

    public static SoundFontFile Read(string path)
    {
        byte[] file = File.ReadAllBytes(path);
        var chunks = new Dictionary<string, (int At, int Length)>();
        // The first 12 bytes are the RIFF id, the size and the form type.
        Collect(12, file.Length);

        void Collect(int at, int end)
        {
            while (at + 8 <= end)
            {
                string id = Encoding.ASCII.GetString(file, at, 4);
                int length = BitConverter.ToInt32(file, at + 4);
                // A list has 12 bytes of its own before its chunks. Its contents go into the same
                // flat dictionary, so chunks are found by id alone and a repeated id keeps the
                // last.
                if (id == "LIST") Collect(at + 12, at + 8 + length);
                else chunks[id] = (at + 8, length);
                // Chunks start at even positions; an odd length is followed by one byte that it
                // doesn't count.
                at += 8 + length + (length & 1);
            }
        }

        // Includes the terminal record, which is why the callers take one off.
        int Count(string id, int size) => chunks[id].Length / size;
        int At(string id, int size, int index) => chunks[id].At + index * size;
        int U16(int at) => BitConverter.ToUInt16(file, at);
        int I32(int at) => BitConverter.ToInt32(file, at);
        string Name(int at) => Encoding.ASCII.GetString(file, at, 20).Split('\0')[0].Trim();

        var samples = new Sample[Count("shdr", 46) - 1];
        for (int i = 0; i < samples.Length; i++)
        {
            // Start, end and loop positions count 16-bit values from the beginning of the shared
            // sound data, hence the doubling for bytes below and the subtraction that makes the
            // loop relative.
            int at = At("shdr", 46, i), start = I32(at + 20), end = I32(at + 24);
            var data = new short[Math.Max(0, end - start)];
            Buffer.BlockCopy(file, chunks["smpl"].At + start * 2, data, 0, data.Length * 2);
            samples[i] = new()
            {
                Name = Name(at),
                Data = data,
                LoopStart = I32(at + 28) - start,
                LoopEnd = I32(at + 32) - start,
                Rate = I32(at + 36),
                Pitch = file[at + 40],
                Correction = (sbyte)file[at + 41],
            };
        }

        // Builds the zones for bags from up to but not including to. The target's generator
        // becomes an object reference and isn't kept in the list, so a zone without one ends with
        // a null Target.
        List<Zone> Zones(string bags, string generators, int from, int to, ushort targetKind, IReadOnlyList<object> targets)
        {
            var zones = new List<Zone>();
            for (int b = from; b < to; b++)
            {
                var zone = new Zone();
                // Looking at bag b + 1 is valid even for the last zone, thanks to the terminal
                // bag.
                for (int g = U16(At(bags, 4, b)); g < U16(At(bags, 4, b + 1)); g++)
                {
                    var generator = new Generator((ushort)U16(At(generators, 4, g)), (short)U16(At(generators, 4, g) + 2));
                    if (generator.Kind == targetKind) zone.Target = targets[generator.Value];
                    else zone.Generators.Add(generator);
                }
                zones.Add(zone);
            }
            return zones;
        }

        var instruments = new Instrument[Count("inst", 22) - 1];
        for (int i = 0; i < instruments.Length; i++)
            instruments[i] = new()
            {
                Name = Name(At("inst", 22, i)),
                Zones = Zones("ibag", "igen", U16(At("inst", 22, i) + 20), U16(At("inst", 22, i + 1) + 20), Generator.SampleId, samples),
            };

        var font = new SoundFontFile();
        // The zones of preset i end where those of i + 1 begin; for the last one, that is the
        // terminal record.
        for (int i = 0; i < Count("phdr", 38) - 1; i++)
        {
            int at = At("phdr", 38, i);
            font.Presets.Add(new()
            {
                Name = Name(at),
                Program = U16(at + 20),
                Bank = U16(at + 22),
                Zones = Zones("pbag", "pgen", U16(at + 24), U16(At("phdr", 38, i + 1) + 24), Generator.Instrument, instruments),
            });
        }
        return font;
    }

    public void Write(string path, string name, string copyright)
    {
        // Only what the presets reach is written, each object once, so anything left out while
        // thinning vanishes from the file. The order of these lists gives the indexes used below.
        var instruments = Presets.SelectMany(p => p.Zones).Select(z => z.Target).OfType<Instrument>().Distinct().ToList();
        var samples = instruments.SelectMany(i => i.Zones).Select(z => z.Target).OfType<Sample>().Distinct().ToList();

        var pcm = new MemoryStream();
        var headers = new Records();
        foreach (var sample in samples)
        {
            // Counted in values, not bytes. It must be taken before the sample is appended.
            int start = (int)pcm.Length / 2;
            pcm.Write(System.Runtime.InteropServices.MemoryMarshal.AsBytes(sample.Data.AsSpan()));
            // The format wants at least 46 zero values after each sample, so that interpolation
            // past its end doesn't run into the next one.
            pcm.Write(new byte[46 * 2]);
            // Loop points become absolute again, the reverse of what Read does. The last two
            // fields say that there is no linked sample and that this one is mono.
            headers.Name(sample.Name).I32(start).I32(start + sample.Data.Length).I32(start + sample.LoopStart).I32(start + sample.LoopEnd)
                .I32(sample.Rate).U8(sample.Pitch).U8((byte)sample.Correction).U16(0).U16(1);
        }
        headers.Name("EOS").Zeros(26);

        var (presetHeaders, presetBags, presetGenerators) = (new Records(), new Records(), new Records());
        // The sort is by bank, then program, so the order in which presets were added doesn't
        // matter.
        foreach (var preset in Presets.OrderBy(p => p.Bank).ThenBy(p => p.Program))
        {
            // The bag count is noted before WriteZones adds to it, so it is the index of this
            // preset's first bag. The zeros fill the record to 38 bytes.
            presetHeaders.Name(preset.Name).U16(preset.Program).U16(preset.Bank).U16(presetBags.Length / 4).Zeros(12);
            WriteZones(preset.Zones, presetBags, presetGenerators, Generator.Instrument, o => instruments.IndexOf((Instrument)o));
        }
        // Its bag index marks the end of the last preset's zones, and the terminal bag after it
        // the end of the last zone's generators. Both must be written after all presets.
        presetHeaders.Name("EOP").U16(0).U16(0).U16(presetBags.Length / 4).Zeros(12);
        presetBags.U16(presetGenerators.Length / 4).U16(0);
        presetGenerators.Zeros(4);

        var (instrumentHeaders, instrumentBags, instrumentGenerators) = (new Records(), new Records(), new Records());
        foreach (var instrument in instruments)
        {
            instrumentHeaders.Name(instrument.Name).U16(instrumentBags.Length / 4);
            WriteZones(instrument.Zones, instrumentBags, instrumentGenerators, Generator.SampleId, o => samples.IndexOf((Sample)o));
        }
        instrumentHeaders.Name("EOI").U16(instrumentBags.Length / 4);
        instrumentBags.U16(instrumentGenerators.Length / 4).U16(0);
        instrumentGenerators.Zeros(4);

        // One empty terminal record of 10 bytes; with no modulators, each bag's second index stays
        // 0.
        byte[] modulatorEnd = new byte[10];
        byte[] info = List("INFO", Chunk("ifil", [2, 0, 1, 0]), Chunk("isng", Text("EMU8000")), Chunk("INAM", Text(name)),
            Chunk("ICOP", Text(copyright)));
        byte[] data = List("sdta", Chunk("smpl", pcm.ToArray()));
        byte[] tables = List("pdta",
            Chunk("phdr", presetHeaders.Bytes),
            Chunk("pbag", presetBags.Bytes),
            Chunk("pmod", modulatorEnd),
            Chunk("pgen", presetGenerators.Bytes),
            Chunk("inst", instrumentHeaders.Bytes),
            Chunk("ibag", instrumentBags.Bytes),
            Chunk("imod", modulatorEnd),
            Chunk("igen", instrumentGenerators.Bytes),
            Chunk("shdr", headers.Bytes));
        // The form type is part of the content, so the size in the header covers it too.
        File.WriteAllBytes(path, Chunk("RIFF", [.. "sfbk"u8, .. info, .. data, .. tables]));
    }

    /// <summary>
    /// Appends one bag for each zone and its generators. A zone without a target, holding defaults,
    /// simply gets no closing target generator.
    /// </summary>
    static void WriteZones(List<Zone> zones, Records bags, Records generators, ushort targetKind, Func<object, int> indexOf)
    {
        foreach (var zone in zones)
        {
            // Taken before the generators are added, so the bag points to the first of its own; a
            // generator record has 4 bytes.
            bags.U16(generators.Length / 4).U16(0);
            // Ranges must come first and the target last.
            foreach (var g in zone.Generators.OrderBy(g => g.Kind switch { Generator.KeyRange => 0, Generator.VelocityRange => 1, _ => 2 }))
                generators.U16(g.Kind).U16((ushort)g.Value);
            if (zone.Target != null) generators.U16(targetKind).U16(indexOf(zone.Target));
        }
    }

    /// <summary>
    /// Adds one zero to an odd length and two to an even one: "EMU8000" takes 8 bytes. The text so
    /// ends in a zero and has an even size.
    /// </summary>
    static byte[] Text(string text) => [.. Encoding.ASCII.GetBytes(text), .. new byte[2 - text.Length % 2]];
    static byte[] List(string kind, params byte[][] chunks) =>
        Chunk("LIST", [.. Encoding.ASCII.GetBytes(kind), .. chunks.SelectMany(c => c)]);

    /// <summary>
    /// The stored length leaves out the padding byte, as Collect expects.
    /// </summary>
    static byte[] Chunk(string id, byte[] content)
    {
        var chunk = new byte[8 + content.Length + (content.Length & 1)];
        Encoding.ASCII.GetBytes(id, chunk);
        BinaryPrimitives.WriteInt32LittleEndian(chunk.AsSpan(4), content.Length);
        content.CopyTo(chunk, 8);
        return chunk;
    }

    /// <summary>
    /// Builds a table in memory, field by field, in little-endian order on the usual machines.
    /// Length is in bytes, so callers divide by the record size to get an index.
    /// </summary>
    sealed class Records
    {
        readonly MemoryStream stream = new();
        public int Length => (int)stream.Length;
        public byte[] Bytes => stream.ToArray();
        public Records U8(byte v) { stream.WriteByte(v); return this; }
        /// <summary>
        /// Only the low 16 bits are kept, so indexes and counts must stay below 65536.
        /// </summary>
        public Records U16(int v) { stream.Write(BitConverter.GetBytes((ushort)v)); return this; }
        public Records I32(int v) { stream.Write(BitConverter.GetBytes(v)); return this; }
        public Records Zeros(int count) { stream.Write(new byte[count]); return this; }
        /// <summary>
        /// Names fill exactly 20 bytes. At most 19 characters are kept, so at least one zero ends
        /// them.
        /// </summary>
        public Records Name(string name)
        {
            var bytes = new byte[20];
            Encoding.ASCII.GetBytes(name.Length > 19 ? name[..19] : name, bytes);
            stream.Write(bytes);
            return this;
        }
    }
}
