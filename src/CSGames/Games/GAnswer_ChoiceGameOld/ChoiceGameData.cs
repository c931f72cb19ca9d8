namespace CSGames;

/// <summary>The parsed material.</summary>
public sealed class ChoiceGameData
{
    /// <summary>Pass mark in percent.</summary>
    public int Rate;
    public readonly List<Question> Questions = [];

    /// <summary>What the material leaves out is empty.</summary>
    public sealed class Question(JsonNode material)
    {
        public readonly int Answer = material.Int("answer", -1), Direction = material.Int("direction");
        public readonly string[] Options = [.. material.At("options").Items().Select(option => option.AsText())];
        public readonly string Topic_Main = material.Text("topic_main"), Topic_Resqust = material.Text("topic_request");
        public readonly string Topic_Voice = material.Text("topic_voice"), Topic_Main_Voice = material.Text("topic_main_voice");
        public readonly string AClip = material.At("optionAudios").At(0).AsText(), BClip = material.At("optionAudios").At(1).AsText();

        public bool CanBeAnswered => Options.Length is >= 2 and <= 4 && Answer >= 0 && Answer < Options.Length;
    }
}
