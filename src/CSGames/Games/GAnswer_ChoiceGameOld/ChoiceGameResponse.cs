namespace CSGames;

/// <summary>Where the answer is dropped.</summary>
public sealed class ChoiceGameResponse : Component
{
    /// <summary>What the finger must be over.</summary>
    [TemplateField] Image target;
    [TemplateField] Image slot;
    [TemplateField] Text hint;
    [TemplateField] Sprite resting, wrong, right;

    ChoiceGameDrag lying;
    bool isGrown;

    public bool IsUnder(PointerEvent e) => e.Under == target.Object;

    public void Open(bool isOpen)
    {
        target.CatchesPointer = isOpen;
        if (!isOpen) Grow(false);
    }

    public void Grow(bool isWanted)
    {
        if (isGrown == isWanted) return;
        isGrown = isWanted;
        Tween.Scale(target.Transform, isWanted ? 1.1f : 1, 0.1f);
    }

    public void Take(ChoiceGameDrag option, bool isRight)
    {
        lying = option;
        option.Transform.SetParent(slot.Transform, true);
        Tween.MoveLocal(option.Transform, Vector3.zero, 0.2f);
        Tween.Fade(hint, 0, 0.5f);
        slot.Sprite = isRight ? right : wrong;
    }

    /// <summary>The option returns to its question.</summary>
    public void GiveBack(ChoiceGameState question)
    {
        if (lying != null) lying.GoHome(0.3f);
        foreach (SceneObject left in ChoiceGameCtrl.instance.BGImg.Object.getChildren())
            if (left.Get<ChoiceGameDrag>() is ChoiceGameDrag option) option.GoHome(0.3f);
        foreach (SceneObject place in question.Slots)
            if (place.getChildrenCount() > 0) place.getChildren()[0].Get<ChoiceGameDrag>().Reveal(false);
        Rest();
    }

    public void Rest()
    {
        lying = null;
        slot.Sprite = resting;
        Tween.Kill(hint);
        Tween.Fade(hint, 1, 0.1f);
    }
}
