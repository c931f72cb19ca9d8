using Bench;

// "hear FILE..." tells which pitches the program hears in recordings.
if (args is ["hear", .. var files])
{
    Recordings.Read(files);
    return 0;
}

// Prints a table of figures. An argument picks those whose name contains it.
Table table = new(args.FirstOrDefault() ?? "");
foreach (Type type in typeof(Table).Assembly.GetTypes()
    .Where(t => t.IsAssignableTo(typeof(IFigures)) && !t.IsInterface)
    .OrderBy(t => t.Name))
    ((IFigures)Activator.CreateInstance(type)).Measure(table);
return 0;
