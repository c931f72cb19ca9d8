/*
 * Turns the words of the command line into one checked Options object. Read takes them from a
 * queue in order, and an option pulls the words that follow it as its values. What it can't accept
 * ends in a FormatException whose message is written for the user. The setters are private, so the
 * other classes only read the result; an option that wasn't given leaves null, false, infinity or,
 * for Shots, an empty list.
 */
using System.Globalization;
using CSAppScripts;

namespace Desktop;

/// <summary>What the command line asks for.</summary>
public sealed class Options
{
    /// <summary>
    /// Read's switch knows nothing of this text, so a new option has to be entered in both.
    /// </summary>
    public const string Help = """
        Music classroom. Without options it opens as a learner sees it.

          --game TYPE        start this mini-game with its sample material
          --card NAME        start the sample with this name on its card: a game, or a session of several.
                             The cards in the menu's row 练一练 are no samples
          --edition NAME     be that edition, for example InstitutionEdition
          --lesson ID        start this lesson
          --teacher          and see it as an institution's teacher does
          --scene NAME       start with this scene
          --taps FILE        play pointer input, a line each: SECONDS X Y down|move|up [FINGER]
          --shot SECONDS FILE.png
                             save the picture at that time; may be given several times
          --seconds N        end the program then; exit code 1 if an exception was logged
          --fast             don't wait for the clock, show no window and make no sound
          --data DIR         keep the user's files there
          --journal FILE     write each request that reaches the sample service, a JSON line each
          --cmd NAME KEY=VALUE...
                             run a developer command in place of the app; all that follows is its own.
                             See docs/developer-tools.md
          --help             show this text

        Times are seconds of game time. Positions are pixels of the picture, 1334 x 750 or
        750 x 1334 when upright, from its upper left corner.
        """;

    /// <summary>
    /// Kept as typed. Launch.OpenSample parses the number, so "--game abc" passes here and is
    /// reported only there.
    /// </summary>
    public string Game { get; private set; }
    public string Card { get; private set; }
    /// <summary>
    /// Null unless asked for; Launch passes over it when IsTeacher is set.
    /// </summary>
    public Appersion? Edition { get; private set; }
    public string Lesson { get; private set; }
    public bool IsTeacher { get; private set; }
    public string Scene { get; private set; }
    public string Taps { get; private set; }
    /// <summary>
    /// In order of time once Read has come to its end, whatever the order on the command line.
    /// </summary>
    public List<(float At, string File)> Shots { get; } = [];
    /// <summary>
    /// Infinity stands for no limit. Program also shows its error window only in that case.
    /// </summary>
    public float Seconds { get; private set; } = float.PositiveInfinity;
    public bool Fast { get; private set; }
    public string Data { get; private set; }
    public string Journal { get; private set; }
    /// <summary>A developer command's name and arguments.</summary>
    public string[] Command { get; private set; }
    public bool WantsHelp { get; private set; }

    /// <summary>
    /// An option given twice keeps its last value, while each --shot adds one.
    /// </summary>
    public static Options Read(string[] arguments)
    {
        Options o = new();
        Queue<string> rest = new(arguments);
        while (rest.TryDequeue(out string option))
        {
            // Takes the next word whatever it looks like: "--game --fast" makes Game "--fast" and
            // leaves Fast false.
            string Next(string what) => rest.TryDequeue(out string value) ? value : throw new FormatException($"{option} needs {what}.");
            // The invariant culture reads 2.5 alike on systems that write 2,5. NaN fails the
            // comparison and is refused like a negative number.
            float NextSeconds() =>
                float.TryParse(Next("a time in seconds"), NumberStyles.Float, CultureInfo.InvariantCulture, out float s) && s >= 0
                ? s : throw new FormatException($"{option} needs a time in seconds, such as 2.5.");
            switch (option)
            {
                case "--game": o.Game = Next("the number of a game type"); break;
                case "--card": o.Card = Next("the name of a sample"); break;
                case "--edition": o.Edition = EditionOf(Next("the name of an edition")); break;
                case "--lesson": o.Lesson = Next("the number of a lesson"); break;
                case "--teacher": o.IsTeacher = true; break;
                case "--scene": o.Scene = Next("the name of a scene"); break;
                case "--taps": o.Taps = Next("a file"); break;
                // The tuple is filled from left to right, so the time is taken from the queue
                // before the file.
                case "--shot": o.Shots.Add((NextSeconds(), Next("a time and a file"))); break;
                case "--seconds": o.Seconds = NextSeconds(); break;
                case "--fast": o.Fast = true; break;
                case "--data": o.Data = Next("a folder"); break;
                case "--journal": o.Journal = Next("a file"); break;
                case "--cmd":
                    // Empties the rest into the command unread, so even a --help there belongs to
                    // it. Returning here skips the checks below.
                    o.Command = [Next("the name of a command"), .. rest];
                    return o;
                // Reading goes on, so a wrong option after --help is still an error.
                case "--help" or "-h": o.WantsHelp = true; break;
                default: throw new FormatException($"'{option}' is not an option; --help lists them.");
            }
        }
        // Waits until all words are read, since --seconds may come after --fast.
        if (o.Fast && float.IsInfinity(o.Seconds)) throw new FormatException("--fast needs --seconds, else it would never end.");
        o.Shots.Sort((a, b) => a.At.CompareTo(b.At));
        return o;
    }

    /// <summary>
    /// Case is ignored: institutionedition gives InstitutionEdition.
    /// </summary>
    static Appersion EditionOf(string name) => Enum.TryParse(name, true, out Appersion edition)
        ? edition
        : throw new FormatException($"--edition needs one of {string.Join(", ", Enum.GetNames<Appersion>())}.");
}
