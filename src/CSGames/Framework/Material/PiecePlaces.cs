namespace CSGames;

/// <summary>
/// Pieces with a place for each. Where some look the same, a piece is right wherever the material has such a piece with such a place, as
/// long as all others still find one.
/// </summary>
/// <param name="largest">As for <see cref="LookAlikes.Group"/>.</param>
public sealed class PiecePlaces(IEnumerable<string> pieces, IEnumerable<string> places, int largest = int.MaxValue)
{
    readonly int[] pieceLooks = LookAlikes.Group(pieces, largest), placeLooks = LookAlikes.Group(places, largest);
    /// <summary>The place of each piece when all lie right.</summary>
    int[] plan = [.. pieces.Select((_, piece) => piece)];
    readonly HashSet<int> laid = [];

    public bool Fits(int piece, int place) => PlanWith(piece, place) != null;

    public void Lay(int piece, int place)
    {
        plan = PlanWith(piece, place);
        laid.Add(piece);
    }

    int[] PlanWith(int piece, int place)
    {
        if (plan[piece] == place) return plan;
        if (!IsPair(piece, place)) return null;
        int[] changed = [.. plan];
        changed[piece] = place;
        return FindPlace(Array.IndexOf(plan, place), changed, plan[piece], [piece]) ? changed : null;
    }

    /// <summary>For a piece that has to make room: the free place, or that of another one which finds a place in turn.</summary>
    bool FindPlace(int piece, int[] changed, int free, HashSet<int> asked)
    {
        if (laid.Contains(piece) || !asked.Add(piece)) return false;
        changed[piece] = free;
        if (IsPair(piece, free)) return true;
        for (int other = 0; other < plan.Length; other++)
        {
            changed[piece] = plan[other];
            if (IsPair(piece, plan[other]) && FindPlace(other, changed, free, asked)) return true;
        }
        changed[piece] = plan[piece];
        return false;
    }

    bool IsPair(int piece, int place)
    {
        for (int i = 0; i < plan.Length; i++)
            if (pieceLooks[i] == pieceLooks[piece] && placeLooks[i] == placeLooks[place]) return true;
        return false;
    }
}
