/*
 * Runs the content build from the command line: finds the source tree, builds, then writes a
 * contact sheet or a single sound if asked. A BuildException is handed to the workshop's report,
 * so the lists of missing things and problems are still printed at the end.
 */
using ContentBuild;

// Null when the option is absent, stands last or is followed by another option. Offset 2 reads the
// second word, such as the folder after the sheet's file.
string Value(string option, int offset = 1) =>
    Array.IndexOf(args, option) is >= 0 and var i && i + offset < args.Length && !args[i + offset].StartsWith("--")
        ? args[i + offset]
        : null;

if (args.Contains("--help"))
{
    Console.WriteLine("""
        Builds content/ and the games' folders into out/content/ and reports what is missing.
          --all                        also when nothing has changed
          --complete                   fails when a picture or sound is missing
          --sheet FILE [FOLDER]        all shared pictures on one page, or those of one folder, larger
          --sound NAME FILE            a sound as a WAV file
        """);
    return 0;
}

var shop = new Workshop(Value("--root") ?? Paths.FindRoot());
try
{
    string sheet = Value("--sheet"), sound = Value("--sound");
    if (!shop.Build(args.Contains("--all") || sheet != null)) Console.WriteLine("content is up to date");
    if (sheet != null) new ContactSheet(shop, Value("--sheet", 2)).Save(sheet);
    if (sound != null) Recorded.Save(shop, sound, Value("--sound", 2) ?? "sound.wav");
}
catch (BuildException e) { shop.Report(e.Message); }

foreach (string missing in shop.Missing) Console.WriteLine("missing in " + missing);
foreach (string problem in shop.Problems) Console.Error.WriteLine("error: " + problem);
// Missing content alone fails the run only with --complete; a problem fails it in either case.
return shop.Problems.Count == 0 && (shop.Missing.Length == 0 || !args.Contains("--complete")) ? 0 : 1;
