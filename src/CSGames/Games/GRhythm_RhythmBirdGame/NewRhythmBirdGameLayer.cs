using com.quorble.BGT.structs;

namespace CSGames;

/// <summary>One score, and something to pick up on each beat after the first four.</summary>
public sealed class NewRhythmBirdGameLayer : RunnerGame
{
    const int Failed = 3, Points = 3;

    protected override int restNumber => 4;
    protected override float WindowOf(in BeatRender beat) => 0.4f;

    protected override void _InitData(JsonNode node)
    {
        JsonNode material = node.At("game_data").At(0).At("material_data").At(0);
        passPercentage = (float)node.Number("passRate") / 100;
        LoadScore(material.Text("bgt"), material.Text("bgMusic"), material.Text("bg"), material.Int("picture_type", 3) - 1, 120, 390);
    }

    protected override void EndRound() => _onResultCallback(Rate < passPercentage ? Failed : 0, 0, 0, 0, 0, 0, "", "", -1, Points);
}
