/*
 * Times writing and reading one large MsgTest, then feeds its parser damaged copies for about a
 * minute. Measure fills and writes the message once into a memory stream, and both timed runs go
 * over that same stream. This works because a write puts the same message back over itself.
 * ReadDamaged gets its own array of the bytes and reports counts and worst cases instead of a
 * speed.
 */
using System.Diagnostics;
using common.proto2;
using WireCheck;

namespace Bench;

sealed class WireFigures : IFigures
{
    public void Measure(Table table)
    {
        const string Writing = "wire format: writing the largest test message", Reading = "wire format: reading the largest test message";
        const string Damaged = "wire format: a minute of damaged messages";
        if (!table.Wants(Writing) && !table.Wants(Reading) && !table.Wants(Damaged)) return;

        MsgTest message = SampleFill.SetMsgTest(new(), 3);
        ulong size = message.ByteSize();
        MemoryStream stream = new();
        message.SerializeToStream(stream, size);

        void Rate(string name, Func<bool> run)
        {
            if (!table.Wants(name)) return;
            double milliseconds = table.Time(name, () =>
            {
                // Without the rewind each write would lengthen the stream, and each read after the
                // first would start at its end.
                stream.Position = 0;
                if (!run()) throw new InvalidOperationException(name + " failed.");
            }, runs: 4000);
            // Bytes per millisecond over 1000 are megabytes per second: 500,000 bytes in 2 ms give
            // 250.
            table.Add("  speed", size / milliseconds / 1000, "MB/s");
        }

        Rate(Writing, () => message.SerializeToStream(stream, message.ByteSize()));
        Rate(Reading, () => new MsgTest().ParseFromStream(stream, size));
        if (table.Wants(Damaged)) ReadDamaged(table, Damaged, stream.ToArray());
    }

    static void ReadDamaged(Table table, string name, byte[] whole)
    {
        // The fixed seed repeats the same damage in the same order; only how far a run gets
        // depends on the machine.
        Random random = new(1);
        long count = 0, refused = 0, mostBytes = 0;
        double longest = 0;
        for (Stopwatch minute = Stopwatch.StartNew(); minute.Elapsed.TotalSeconds < 60; count++)
        {
            // Every fourth message, from the first on, also loses its tail. The range copies the
            // array, so the damage never reaches the whole message.
            byte[] bytes = whole[..(count % 4 == 0 ? random.Next(1, whole.Length) : whole.Length)];
            int place = random.Next(bytes.Length);
            // One to nine bytes, clipped at the end: 7 drawn at 3 bytes before the end damage only
            // 3.
            Span<byte> damage = bytes.AsSpan(place, Math.Min(random.Next(1, 10), bytes.Length - place));
            // A run of set high bits makes a huge length.
            if (count % 3 == 0) damage.Fill(0xFF); else random.NextBytes(damage);

            long allocated = GC.GetAllocatedBytesForCurrentThread(), start = Stopwatch.GetTimestamp();
            // The size given is that of the whole message even when the bytes were cut short, so
            // the parser also meets a stream that ends too early.
            if (!new MsgTest().ParseFromStream(new MemoryStream(bytes), (ulong)whole.Length)) refused++;
            longest = Math.Max(longest, Stopwatch.GetElapsedTime(start).TotalMilliseconds);
            mostBytes = Math.Max(mostBytes, GC.GetAllocatedBytesForCurrentThread() - allocated);
        }
        table.Add(name, count, "messages");
        table.Add("  refused", refused, "messages");
        table.Add("  longest read", longest, "ms", "no hang");
        table.Add("  most allocated by one", mostBytes, "bytes", "a few megabytes at most");
    }
}
