/*
 * Runs one extraction in the background and lets another thread follow it. Extract calls Count,
 * Reach and Write on the worker's side, which only store numbers; Update, on the reader's side,
 * turns them into a share and calls onZipallBack. The callback therefore runs on the thread that
 * calls Update, and nothing is reported unless Update is called.
 */
using CSUtils;
using ICSharpCode.SharpZipLib.Zip;
using StgUtils;

namespace StgComm;

public sealed partial class ZipManager
{
    /// <summary>Unpacks one archive on a thread of its own and reports when the main thread asks.</summary>
    public sealed class ZipWorker(string zipFilePath, string outDirPath, string passWord, object callbackData,
        OnZipallBack onZipallBack, Func<ZipEntry, bool> onIgnoreFile)
    {
        // Written by the worker, read by the main thread.
        long fileCount = 1, fileCompletedCount, curFileProcessByteCount, curFileTotalByteCount;
        string errorMsg;
        /// <summary>
        /// Set last, after errorMsg. The volatile write makes the message visible to a thread that
        /// has seen isFinish as true.
        /// </summary>
        volatile bool isDone;

        public string zipFilePath { get; } = zipFilePath;
        public bool isFinish => isDone;
        public float percent { get; private set; }

        public void Start() => BackgroundWork.Run(() =>
        {
            Work();
            return Task.CompletedTask;
        });

        public void Work()
        {
            try
            {
                using FileStream file = File.OpenRead(zipFilePath);
                Extract(file, outDirPath, passWord, onIgnoreFile, this);
            }
            catch (Exception e)
            {
                // The exception ends here as a message, which Update passes on later.
                CLog.Ee(tag, "解压失败....." + zipFilePath, e);
                errorMsg = e.Message;
            }
            isDone = true;
        }

        internal void Count(long entries) => Volatile.Write(ref fileCount, entries);

        internal void Reach(ZipEntry entry)
        {
            Volatile.Write(ref curFileTotalByteCount, entry.Size);
            // Counts an entry when it is begun. Only the worker writes this field, so adding one
            // needs no lock.
            Volatile.Write(ref fileCompletedCount, fileCompletedCount + 1);
        }

        internal void Write(long bytes) => Volatile.Write(ref curFileProcessByteCount, bytes);

        /// <summary>An archive of one entry counts its bytes, any other the entries it has reached.</summary>
        float Share()
        {
            // With four entries, the third reached gives 0.75; a single entry with 512 of 2048
            // bytes gives 0.25. Before anything is reached, or when the entry's size is unknown
            // and so -1, the share is 0.
            bool isSingle = Volatile.Read(ref fileCount) == 1;
            long all = isSingle ? Volatile.Read(ref curFileTotalByteCount) : fileCount;
            long done = isSingle ? Volatile.Read(ref curFileProcessByteCount) : Volatile.Read(ref fileCompletedCount);
            return all > 0 ? (float)done / all : 0;
        }

        public void Update(bool isOver)
        {
            // A failure gives one Error call with -1 and no Finish. A success gives a last Running
            // and then Finish with the same share.
            if (isOver && errorMsg != null)
            {
                onZipallBack?.Invoke(zipFilePath, outDirPath, ZipStatusType.Error, -1, callbackData, errorMsg);
                return;
            }
            percent = Share();
            onZipallBack?.Invoke(zipFilePath, outDirPath, ZipStatusType.Running, percent, callbackData, null);
            if (isOver) onZipallBack?.Invoke(zipFilePath, outDirPath, ZipStatusType.Finish, percent, callbackData, null);
        }
    }
}
