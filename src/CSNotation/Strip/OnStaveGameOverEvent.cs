using com.quorble.BGT;
using StageEngine;

namespace CSNotation;

/// <summary>Raised with the points so far whenever a strip has judged a beat or begins anew.</summary>
public sealed class OnStaveGameScoreChangedEvent : UiEvent<GameScore>;

/// <summary>Raised with the points of a run when a strip has reached its end.</summary>
public sealed class OnStaveGameOverEvent : UiEvent<GameScore>;
