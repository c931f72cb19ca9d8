namespace CSNotation;

/// <summary>A chord put together from a root, a kind, altered tones and perhaps an added one.</summary>
public sealed class ChordChoice
{
    static readonly int[] degrees = [5, 9, 11, 13];
    readonly Dictionary<int, int> paramsDict = degrees.ToDictionary(degree => degree, _ => 0);

    public int Root { get; set; }
    public int Rule { get; private set; }
    public bool isAddOn { get; private set; }

    string RuleName => ChordUtil.Instance.chordRuleBuildInArr[Rule].ruleName;
    int[] RuleIntervals => ChordUtil.Instance.chordRuleBuildInArr[Rule].ruleArr;
    bool Ends(string with) => RuleName.EndsWith(with, StringComparison.Ordinal);
    bool Six => Ends("6");
    bool Seven => Ends("7") && !RuleName.Contains("dim");
    bool HasFreeTone => Six || Seven;

    public bool CanAdd => HasFreeTone || Ends("9") || Ends("11") || Ends("13");

    public bool CanAlter(int degree)
    {
        if (degree == 5) return RuleIntervals.Contains(7);
        if (Six) return isAddOn && degree is 9 or 11;
        if (Seven) return isAddOn && degree is 11 or 13;
        int last = Ends("9") ? 9 : Ends("11") ? 11 : Ends("13") ? 13 : 0;
        return isAddOn ? degree == last : degree <= last;
    }

    public int Altered(int degree) => paramsDict[degree];

    public void Choose(int rule)
    {
        Rule = rule;
        Check();
    }

    public void ToggleAdd()
    {
        isAddOn = !isAddOn;
        Check();
    }

    /// <param name="sign">-1 lowers the tone, 1 raises it; the same once more takes that back.</param>
    public void ToggleAltered(int degree, int sign)
    {
        if (!CanAlter(degree)) return;
        paramsDict[degree] = paramsDict[degree] == sign ? 0 : sign;
        // Only one tone is added.
        if (isAddOn && degree != 5) foreach (int other in degrees) if (other != degree && other != 5) paramsDict[other] = 0;
    }

    void Check()
    {
        isAddOn &= CanAdd;
        foreach (int degree in degrees) if (!CanAlter(degree)) paramsDict[degree] = 0;
    }

    IEnumerable<(int Degree, string Sign)> Alterations =>
        degrees.Where(degree => paramsDict[degree] != 0).Select(degree => (degree, paramsDict[degree] > 0 ? "#" : "b"));

    public string Name => ChordUtil.Instance.baseName[Root] + Suffix;

    string Suffix
    {
        get
        {
            string name = RuleName, text = name == "M" ? "" : name;
            if (isAddOn && HasFreeTone) foreach (var (degree, sign) in Alterations) text += degree == 5 ? "" : "add" + sign + degree;
            else if (isAddOn) text = text.Replace(LastDegree, "add" + LastDegree);
            foreach (var (degree, sign) in Alterations)
            {
                if (!isAddOn) text += $"({sign}{degree})";
                else if (degree == 5) text = HasFreeTone ? text.Replace(name, $"{name}({sign}5)") : text.Replace("add", $"({sign}5)add");
                else if (!HasFreeTone) text = text.Replace(LastDegree, sign + LastDegree);
            }
            return text;
        }
    }

    string LastDegree => Ends("9") ? "9" : Ends("11") ? "11" : "13";

    /// <summary>Semitones above the root.</summary>
    public int[] Intervals
    {
        get
        {
            List<int> tones = [.. RuleIntervals];
            // An added tone takes the place of the seventh and what lies between, or comes on top.
            if (isAddOn && !HasFreeTone) tones = [tones[0], tones[1], Within(LastDegree)];
            else if (isAddOn) foreach (var (degree, _) in Alterations) if (degree != 5) tones.Add(Within(degree.ToString()));
            return [.. tones.Select(tone => tone
                + tone switch { 7 => paramsDict[5], 2 => paramsDict[9], 5 => paramsDict[11], 9 => paramsDict[13], _ => 0 })];
        }
    }

    static int Within(string degree) => degree switch { "9" => 2, "11" => 5, _ => 9 };
}
