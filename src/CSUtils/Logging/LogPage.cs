/*
 * Builds the opening of a page in Start and writes entries behind it with Append, to whatever
 * writer the caller passes. An entry is two neighbouring font elements: the message, then its time
 * and stack with class st. The script in Head relies on that order, because it hides the st
 * elements on load and a click on a message toggles those directly after it. Class names tie the
 * arrays, the style and the script together, so a change to one has to be made in all three.
 * Nothing is locked here; that is left to the caller.
 */
namespace CSUtils;

/// <summary>The HTML of the log pages: one line an entry, coloured by kind, with the stack folded under it.</summary>
static class LogPage
{
    /// <summary>
    /// Indexed by the entry's kind in the order of CLogType, so 2 is war and 4 is ex.
    /// </summary>
    static readonly string[] classes = ["err", "ass", "war", "log", "ex", "ee"];
    /// <summary>
    /// Read only for entries with a colour of their own; null means no background. Must stay as
    /// long as classes, the one length that Append checks.
    /// </summary>
    static readonly string[] backgrounds = ["220000", null, "444400", null, "990099", "770088"];

    public static string Start(string title, string threadName, string day, uint file, string time) =>
        $"<html lang='en'>\r\n<title>{title}.{time}{threadName}-{file}</title>\r\n{Head}" +
        $"\t\t<font size = '3' color = '#00bb88' > {day}..{threadName}</font><br/>\r\n" +
        "\t\t<font class='st'> 0> <br/></font>\r\n\r\n";

    public static void Append(TextWriter page, byte kind, string time, string text, uint index, string moreLines, LogStack stack,
        string color)
    {
        // A kind above 5 has no class, so its message is left out and only the stack line is
        // written.
        if (kind < classes.Length)
        {
            page.Write("\t\t<font class='");
            page.Write(string.IsNullOrEmpty(color) ? classes[kind] + "'> " : Coloured(kind, color));
            page.Write(index);
            page.Write(">--");
            page.Write(text);
            page.Write("<br/></font>\r\n");
        }
        page.Write("\t\t<font class='st'> ");
        page.Write(time);
        page.Write("===>");
        // moreLines begins with the line break at which the message was cut, so it starts on a new
        // row below the time; null writes nothing.
        page.Write(Folded(moreLines));
        stack.WriteFolded(page);
        page.Write("</font>\r\n");
    }

    /// <summary>
    /// Head has no style for the class with the underscore, so the colours given inline apply. Kind
    /// 0 with ff0000 becomes class _err, colour #ff0000 on background #220000.
    /// </summary>
    static string Coloured(byte kind, string color)
    {
        string background = backgrounds[kind] is { } shade ? $" style='background-color:#{shade}'" : "";
        return $"_{classes[kind]}' size = '1' color = '#{color}'{background} > ";
    }

    /// <summary>A text as it stands in the folded line under an entry.</summary>
    public static string Folded(string text) => text?.Replace('<', '(').Replace("\n", "<br>");

    // The error statistics take the first hundred lines of a page for its head, so entries must begin on line 101.
    public static readonly string Head = ("\n    " + """
        <head>
            <meta charset='utf-8'/>
            <style>
                body {
                    margin: 0 auto;
                    width: 10000px;
                    height: 1000px;
                    background: #002222;
                }

                .log {
                    font-size: 15px;
                    color: #609940;
                }

                .err {
                    font-size: 15px;
                    color: #880022;
                    background: #221111;
                }

                .ass {
                    font-size: 15px;
                    color: #9999bb;
                }

                .war {
                    font-size: 15px;
                    color: #777700;
                    background: #222211;
                }

                .ex {
                    font-size: 15px;
                    color: #ff77ff;
                    background: #990077;
                }

                .ee {
                    font-size: 15px;
                    color: #777700;
                    background: #771155;
                }

                font.st {
                    font-size: 15px;
                    color: #006060;
                }

                a.st {
                    font-size: 15px;
                    color: #999920;
                }

                .btn {
                    z-index: 999;
                    position: fixed;
                    top: 0;
                }
            </style>
            <script>
                const isStack = line => line.className == 'st';
                const show = (line, shown) => line.style.display = shown ? '' : 'none';

                function toggleStack(line) {
                    let next = line.nextElementSibling;
                    while (next && isStack(next)) {
                        show(next, next.style.display == 'none');
                        next = next.nextElementSibling;
                    }
                }

                window.onload = () => {
                    const lines = [...document.querySelectorAll('font, a')];
                    for (const line of lines) {
                        show(line, !isStack(line));
                        if (!isStack(line)) line.onclick = () => toggleStack(line);
                    }

                    const button = document.getElementById('exBtn');
                    if (!button) return;
                    const exceptions = ['ex', '_ex', 'ee', '_ee'];
                    let onlyExceptions = false;
                    button.onclick = () => {
                        onlyExceptions = !onlyExceptions;
                        button.innerText = onlyExceptions ? '显示全部log' : '只显示异常log';
                        for (const line of lines)
                            show(line, onlyExceptions
                                ? exceptions.includes(line.className)
                                : !isStack(line));
                    };
                };
            </script>
        </head>
        """.ReplaceLineEndings("\n    ") + "\n    ").ReplaceLineEndings("\r\n");
}
