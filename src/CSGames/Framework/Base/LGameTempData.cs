using System.Reflection;

namespace CSGames;

/// <summary>A field that a game starts over with, also when it is played again.</summary>
[AttributeUsage(AttributeTargets.Field)]
sealed class NotCarriedAttribute : Attribute;

/// <summary>What a game that is built anew takes over from the old one: all that the base keeps for it.</summary>
sealed class LGameTempData(LittleGameBase game)
{
    static readonly FieldInfo[] carried =
    [
        .. typeof(LittleGameBase)
            .GetFields(BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly)
            .Where(field => field.GetCustomAttribute<NotCarriedAttribute>() == null),
    ];

    readonly object[] values = [.. carried.Select(field => field.GetValue(game))];

    public int GameType { get; } = game.baseData.game_Type;

    public void WriteTo(LittleGameBase other)
    {
        for (int i = 0; i < carried.Length; i++) carried[i].SetValue(other, values[i]);
    }
}
