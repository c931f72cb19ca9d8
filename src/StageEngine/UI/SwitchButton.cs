namespace StageEngine;

/// <summary>For what each click changes into the other, such as play and pause: a double click is one click.</summary>
public sealed class SwitchButton : Button
{
    public override void OnPointerClick(PointerEvent e)
    {
        if (CanBeUsed && !IsSecondClick()) Clicked.Raise();
    }
}
