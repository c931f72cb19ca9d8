namespace CSGames;

/// <summary>How one fireworm is doing.</summary>
public sealed class FirewormDataModel : Component
{
    /// <summary>SuXing is waking, ZhengZha is caught in a web, Freeze is ready to fly.</summary>
    public enum FirewormState { Sleep, SuXing, WeakUp, RoundTwoSuccess, ZhengZha, Sad, RoundThreeSuccess, Moving, Freeze }

    public FirewormState firewormState;
}
