using System.Runtime.ExceptionServices;
using CSAppScripts;
using Microsoft.Data.Sqlite;

namespace Desktop;

/// <summary>Notices that the disk is full, wherever a write finds that out: the code that was writing knows only that it failed.</summary>
sealed class FullDiskWatch : IDisposable
{
    public FullDiskWatch() => AppDomain.CurrentDomain.FirstChanceException += Hear;

    /// <summary>No space or no quota left, on Linux and macOS; the two codes of Windows; the database's own on all of them.</summary>
    static bool IsFull(Exception fault) =>
        fault is IOException && (uint)fault.HResult is 28 or 122 or 69 or 0x80070070 or 0x80070027
        || fault is SqliteException { SqliteErrorCode: 13 };

    static void Hear(object sender, FirstChanceExceptionEventArgs thrown)
    {
        if (IsFull(thrown.Exception)) DiskWarning.WriteFailed();
    }

    public void Dispose() => AppDomain.CurrentDomain.FirstChanceException -= Hear;
}
