namespace CSGames;

/// <summary>An instrument's card. Pulled up it comes along; pushed sideways it scrolls its list.</summary>
public sealed class MusicInstrument : Component, IBeginDrag, IDrag, IEndDrag, IPointerClick
{
    Gwait_EnjoyMusic game;
    bool isMoved;

    [NotCopied] public Gwait_EnjoyMusic.MusicInstrumentData data { get; private set; }
    /// <summary>On the stage it cannot be dragged.</summary>
    [NotCopied] public bool IsInList { get; set; }
    public int id => data.id;
    public string name => data.name;

    public void Fill(Gwait_EnjoyMusic owner, Gwait_EnjoyMusic.MusicInstrumentData instrument) => (game, data) = (owner, instrument);

    public void OnBeginDrag(PointerEvent e)
    {
        isMoved = true;
        if (IsInList) game.OnBeginDrag(Object, e);
    }

    public void OnDrag(PointerEvent e)
    {
        if (IsInList) game.OnDrag(Object, e);
    }

    public void OnEndDrag(PointerEvent e)
    {
        isMoved = false;
        if (IsInList) game.OnEndDrag(Object, e);
    }

    /// <summary>A drag ends with a click too.</summary>
    public void OnPointerClick(PointerEvent e)
    {
        if (!isMoved) game.OnInstrumentClick(Object, IsInList);
    }
}
