namespace CSGames;

/// <summary>
/// The parsed material: in each list one element for each question that is played. What the material leaves out is empty.
/// </summary>
public sealed class ChoiceGameData
{
    /// <summary>Pass mark in percent.</summary>
    public int Rate;
    public readonly List<int> OptionCount = [], Direction = [];
    /// <summary>The index of the right option, as text.</summary>
    public readonly List<string> Answer = [];
    public readonly List<string> OptionA = [], OptionB = [], OptionC = [], OptionD = [];
    public readonly List<string> Topic_Main = [], Topic_Resqust = [], Topic_Voice = [], Topic_Main_Voice = [];
    /// <summary>The sounds of the options A and B.</summary>
    public readonly List<string> AClip = [], BClip = [];
    /// <summary>The question's place in the material.</summary>
    public readonly List<int> Entry = [];

    /// <summary>False, and nothing is added, when no option could be the right one.</summary>
    public bool Add(JsonNode material, int entry)
    {
        JsonNode options = material.At("options"), sounds = material.At("optionAudios");
        int count = options.Items().Count(), answer = material.Int("answer", -1);
        if (count is < 2 or > 4 || answer < 0 || answer >= count) return false;
        Entry.Add(entry);
        OptionCount.Add(count);
        Answer.Add(answer.ToString(System.Globalization.CultureInfo.InvariantCulture));
        List<string>[] letters = [OptionA, OptionB, OptionC, OptionD];
        for (int i = 0; i < letters.Length; i++) letters[i].Add(options.At(i).AsText());
        Topic_Main.Add(material.Text("topic_main"));
        Topic_Resqust.Add(material.Text("topic_request"));
        Topic_Voice.Add(material.Text("topic_voice"));
        Topic_Main_Voice.Add(material.Text("topic_main_voice"));
        AClip.Add(sounds.At(0).AsText());
        BClip.Add(sounds.At(1).AsText());
        Direction.Add(material.Int("direction"));
        return true;
    }
}
