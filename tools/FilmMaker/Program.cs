using ContentBuild;
using FilmMaker;

// Makes films for lessons from their scripts; they are committed beside them, because filming takes minutes.
//   FilmMaker SCRIPT.film                     writes SCRIPT.mp4
//   FilmMaker SCRIPT.film SECONDS FILE.png    shows one moment of it
if (args.Length is not (1 or 3)) { Console.WriteLine("Which film? For example: FilmMaker content/packaged/lessons/1/film.film"); return 1; }

var shop = new Workshop(Paths.FindRoot());
var studio = new Studio(shop, Path.GetFullPath(args[0]));
try
{
    if (args.Length == 3) studio.Show(double.Parse(args[1], System.Globalization.CultureInfo.InvariantCulture), args[2]);
    else File.WriteAllBytes(Path.ChangeExtension(args[0], ".mp4"), studio.Film());
    return 0;
}
catch (FilmException e)
{
    Console.Error.WriteLine($"{args[0]}: {e.Message}");
    return 1;
}
catch (BuildException e)
{
    Console.Error.WriteLine(e.Message);
    return 1;
}
