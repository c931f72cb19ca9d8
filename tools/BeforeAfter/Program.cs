using System.Diagnostics;
using BeforeAfter;

switch (args)
{
    case ["record", string folder, .. string[] kinds]:
        // The program tells its log there.
        Console.SetError(TextWriter.Null);
        foreach (Play play in Plays.Find(kinds)) RecordOnce(play, folder);
        return 0;
    case ["compare", string before, string after]:
        return Compare(before, after) ? 1 : 0;
    default:
        Console.WriteLine("tools/before-after.sh record FOLDER [TYPE ...] or tools/before-after.sh compare BEFORE AFTER");
        return 2;
}

// Whichever process makes the file first plays it.
static void RecordOnce(Play play, string folder)
{
    string file = Path.Combine(folder, play.Name.Replace('/', ' ') + Record.Ending);
    FileStream claimed;
    try { claimed = new FileStream(file, FileMode.CreateNew); }
    catch (IOException) when (File.Exists(file)) { return; }
    var watch = Stopwatch.StartNew();
    Record record = Recorder.Take(play);
    using (claimed) record.Save(claimed);
    Console.WriteLine($"{watch.Elapsed.TotalSeconds,4:0} s  {play.Name}{(record.Stumble == null ? "" : ": " + record.Stumble)}");
}

static bool Compare(string before, string after)
{
    string[] was = NamesIn(before), now = NamesIn(after), both = [.. was.Intersect(now)];
    int different = both.Count(name => new Comparison(Record.Load(before, name), Record.Load(after, name)).Tell(name));
    foreach (string name in was.Except(now)) Console.WriteLine($"only in {before}: {name}");
    foreach (string name in now.Except(was)) Console.WriteLine($"only in {after}: {name}");
    Console.WriteLine($"{both.Length} plays compared, {different} differ.");
    return different > 0;
}

static string[] NamesIn(string folder) =>
[
    .. Directory.GetFiles(folder, "*" + Record.Ending).Select(file => Path.GetFileName(file)[..^Record.Ending.Length])
        .OrderBy(name => name.Split(':')[0].PadLeft(3)).ThenBy(name => name)
];
