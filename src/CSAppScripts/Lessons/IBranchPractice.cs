namespace CSAppScripts;

/// <summary>A view that the branch layer can put over the film until the learner is through with it.</summary>
public interface IBranchPractice : IBITResourceObjectBase
{
    /// <summary>Takes the callbacks it needs and shows itself, standing still until <see cref="BranchPlay"/>.</summary>
    void OpenBranch(BranchVisit visit);
    /// <summary>Runs, or listens.</summary>
    void BranchPlay();
    void BranchPause();
}

/// <summary>A practice for which the player shows its restart button while it is paused.</summary>
public interface IRestartablePractice : IBranchPractice
{
    /// <summary>Back to the beginning; it stays paused.</summary>
    void Reset();
}
