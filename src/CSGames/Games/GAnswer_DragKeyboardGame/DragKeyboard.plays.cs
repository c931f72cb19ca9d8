namespace Games;

sealed class DragKeyboard : IGamePlays
{
    public IEnumerable<GamePlay> Plays =>
    [
        new(74, "mends the piano", child => Mend(child, false), "completed=0 getStar=3"),
        new(74, "begins anew after the first group", child =>
        {
            Carry(child, gaps[0][0]);
            StageEngine.SceneObject.FindComponent<CSGames.GameHost>().replay();
            Mend(child, false);
            Xunit.Assert.False(Classroom.HasPosted("getStar=2"));
        }, "completed=0 getStar=3"),
        new(74, "takes a group that is too large", child => Mend(child, true), "completed=0 getStar=2"),
        new(74, "finds nothing to mend in the second piano", child =>
        {
            Carry(child, ("TopKey0", "BottomKey0", 1));
            child.GoOn();
        }, "completed=0 getStar=3", "完好的钢琴"),
    ];

    /// <summary>Where the gaps are, counted by the groups beside them.</summary>
    static readonly (string Key, string Neighbour, int Side)[][] gaps =
    [
        [("TopKey0", "BottomKey0", 1), ("TopKey1", "BottomKey2", 1), ("TopKey2", "BottomKey4", 1)],
        [("TopKey0", "BottomKey1", -1), ("TopKey1", "BottomKey4", 1), ("TopKey2", "BottomKey1", 1)],
        [("TopKey0", "BottomKey3", -1), ("TopKey1", "BottomKey0", 1), ("TopKey2", "BottomKey3", 1)],
    ];

    static void Mend(Child child, bool errs)
    {
        for (int i = 0; i < gaps.Length; i++)
        {
            child.Wait(0.5f);
            if (errs && i == gaps.Length - 1) Carry(child, ("TopKey1", gaps[i][0].Neighbour, gaps[i][0].Side));
            foreach (var gap in gaps[i]) Carry(child, gap);
            if (i < gaps.Length - 1) child.GoOn();
        }
    }

    static void Carry(Child child, (string Key, string Neighbour, int Side) gap)
    {
        child.Drag(child.Find(gap.Key), Child.PlaceOf(child.Find(gap.Neighbour)) + new StageEngine.Vector2(167 * gap.Side, 0));
        child.Wait(0.6f);
    }
}
