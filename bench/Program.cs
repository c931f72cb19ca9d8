using Bench;

// Prints a table of figures. An argument picks those whose name contains it.
Table table = new(args.FirstOrDefault() ?? "");
foreach (Type type in typeof(Table).Assembly.GetTypes().Where(t => t.IsAssignableTo(typeof(IFigures)) && !t.IsInterface).OrderBy(t => t.Name))
    ((IFigures)Activator.CreateInstance(type)).Measure(table);
return 0;
