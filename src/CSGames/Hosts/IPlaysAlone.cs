namespace CSGames;

/// <summary>A game that brings a demonstration of its own, for when it is shown without a host.</summary>
public interface IPlaysAlone
{
    bool isAlone { get; set; }
}
