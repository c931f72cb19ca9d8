namespace StgComm;

/// <summary>Tells how far packing or unpacking has come.</summary>
public sealed class CodeProgress(CodeProgress.ProgressDelegate del)
{
    public delegate void ProgressDelegate(long fileSize, long processSize);

    public ProgressDelegate m_ProgressDelegate = del;

    public void SetProgressPercent(long fileSize, long processSize) => m_ProgressDelegate?.Invoke(fileSize, processSize);
}
