/*
 * Checks that the message code can write and read its own output, in memory first and then through
 * files. Main fills two messages of different sizes, serializes each to both targets and parses
 * every result into one shared outputMsg. Only the success flags are checked; the parsed content
 * is not compared with the input.
 */
using common.proto2;

namespace WireCheck;

/// <summary>Writes two filled messages into memory and into files of the current folder, and reads them back.</summary>
static class Program
{
    static int Main()
    {
        MsgTest[] inputs = [SampleFill.SetMsgTest(new(), 3), SampleFill.SetMsgTest(new(), 2)];
        string[] files = ["./output1Stream.txt", "./output2Stream.txt"];
        MemoryStream[] streams = [new(), new()];
        MsgTest outputMsg = new();
        bool hasFailed = false;

        // A failure is printed and remembered but stops nothing, so the later steps still run and
        // one failure is enough for exit code 1.
        void Check(bool isDone, string failure)
        {
            if (!isDone) Console.Write(failure);
            hasFailed |= !isDone;
        }

        void Read(Stream stream)
        {
            // Writing leaves a memory stream at its end, so parsing must start by going back to
            // the beginning.
            stream.Position = 0;
            Check(outputMsg.ParseFromStream(stream, (ulong)stream.Length), "outputMsg ParseFromStream error.");
        }

        Check(inputs[0].SerializeToStream(streams[0], inputs[0].ByteSize()), "input1Msg SerializeToStream error.");
        Check(inputs[1].SerializeToStream(streams[1], inputs[1].ByteSize()), "input2Msg SerializeToStream error.");
        foreach (MemoryStream stream in streams) Read(stream);
        foreach ((MsgTest input, string path) in inputs.Zip(files))
        {
            using FileStream file = File.OpenWrite(path);
            Check(input.SerializeToStream(file, input.ByteSize()), "outputMsg SerializeToStream error.");
        }
        foreach (string path in files)
        {
            using FileStream file = File.OpenRead(path);
            Read(file);
        }

        Console.WriteLine("按任意键退出...");
        // ReadKey throws when input is redirected, so scripted runs skip the wait.
        if (!Console.IsInputRedirected) Console.ReadKey();
        return hasFailed ? 1 : 0;
    }
}
