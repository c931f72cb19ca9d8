namespace CSUtils;

public partial class AssetsUpdateTools
{
    /// <summary>One run: version, list, comparison, question, transfers, commit.</summary>
    public sealed class UpdatePart(UpdatePart.CParameter parameter)
    {
        public sealed class CParameter
        {
            /// <summary>No title, no question.</summary>
            public static string updateTipsTitle;
            public static string updateTipsContent = "{0}\n是否下载新资源 ?";
            public static string updateTitle;

            public string m_localSaveDir;
            public string m_url;
            public byte allowloadMaxNumber = 5;
            public Action<float, string> onDownLoadProgressEvent;
            public Action onDownLoadStartEvent;
            public Action<EState, bool, string> onDownLoadEndEvent;
        }

        const string tag = "UpdatePart";
        /// <summary>Bytes a second that must come on average: 1 MiB in 30 s.</summary>
        const float perSecondSizeKB = 34952.535f;
        /// <summary>With no more files left than these, each is named in the log.</summary>
        const int FewLeft = 9;

        public readonly CParameter parameter = parameter;
        public readonly Dictionary<string, DownFileData> currDownLoadDic = [];
        public readonly string m_localSaveDirTemp = FolderCommit.TempOf(parameter.m_localSaveDir);
        public List<Md5File> waitDownLoadMd5List = [];
        public Dictionary<string, Md5File> m_networkMd5Dic;
        public string m_networkMd5ListStr;
        public string m_networkVersionStr;
        public bool m_isDownloading;
        public int downloadCompleteNumber, downloadFailNumber, downloadTotal;
        public long downloadTotalSizeBit, currDownloadTotalSizeBit;
        public double realtimeSinceStartup, last_realtimeSinceStartup;
        /// <summary>Bytes that came over the line, also in attempts that broke off. The totals above take those back.</summary>
        long received;
        bool isEnded;

        string Local => parameter.m_localSaveDir;

        public void CheckVersion()
        {
            m_isDownloading = false;
            string address = parameter.m_url + FileMd5Util.cVersionName;
            AssetsUpdateTools.CParameter.onHttpGet(address, 2, (isSuccess, code, text, bytes) =>
            {
                if (isEnded) return;
                if (isSuccess) m_networkVersionStr = Decode(text, bytes)?.Trim();
                CLog.E(tag, isSuccess ? "网络版本号_" + m_networkVersionStr : $"远程版本获取失败...{code}......{address}");
                if (!IsLocalVersion(m_networkVersionStr))
                {
                    FetchList();
                    return;
                }
                // Parts of an update that was broken off and has been overtaken since.
                CFile.DeleteDir(m_localSaveDirTemp, null);
                UpdateCompleteSaveVersion(EState.noNeedUpdate, true, "版本相同.不用更新...." + m_networkVersionStr);
            });
        }

        static string Decode(string text, byte[] bytes) => text ?? (bytes == null ? null : System.Text.Encoding.UTF8.GetString(bytes));

        bool IsLocalVersion(string version)
        {
            if (string.IsNullOrEmpty(version))
            {
                CLog.E(tag, "远程版本==null........需要更新");
                return false;
            }
            string path = Local + FileMd5Util.cVersionName;
            if (!File.Exists(path))
            {
                CLog.E(tag, "本地版本==null........需要更新......" + path);
                return false;
            }
            string local = CFile.ReadAllText(path, null).Trim();
            CLog.E(tag, "3,版本号比较...." + version + "_____" + local);
            if (version != local) CLog.E(tag, "版本不相同_______networkVersion==" + version + "..........locadVersion==" + local);
            return version == local;
        }

        void FetchList()
        {
            string address = parameter.m_url + FileMd5Util.cMd5ListName;
            AssetsUpdateTools.CParameter.onHttpGet(address, 2, (isSuccess, _, text, bytes) =>
            {
                if (isEnded) return;
                m_networkMd5ListStr = bytes == null ? text : System.Text.Encoding.UTF8.GetString(bytes);
                // A list that stops early or is empty would have good files deleted.
                if (!isSuccess || !FileMd5Util.TryReadTxt(m_networkMd5ListStr, out m_networkMd5Dic) || m_networkMd5Dic.Count == 0)
                    Fail("获取文件md5信息失败...." + address);
                else _DownCheck();
            });
        }

        void _DownCheck()
        {
            Dictionary<string, Md5File> needed = FileMd5Util.GetLocalFileChenge(Local, m_networkMd5Dic, false);
            // What an interrupted run has already brought need not come again.
            needed = FileMd5Util.GetLocalFileChenge(m_localSaveDirTemp, needed, true);
            FileMd5Util.ShowLog(needed, "__需要下载的");
            if (needed.Count == 0)
            {
                UpdateCompleteSaveVersion(EState.UpdateSuccess, true, "没有需要更新的资源1");
                return;
            }
            CLog.i(tag, $"检测完成________本地与远程的文件___{needed.Count}/{m_networkMd5Dic.Count}个不同", true, "ff5500");
            waitDownLoadMd5List = [.. needed.Values];
            downloadTotal = needed.Count;
            downloadTotalSizeBit = needed.Values.Sum(f => f.m_fileSizeBit);

            if (string.IsNullOrEmpty(CParameter.updateTipsTitle)) StartDownLoad();
            else AskUser();
            if (!isEnded) SetDownLoadProgress(0);
        }

        void AskUser()
        {
            CParameter.updateTipsContent = CParameter.updateTipsContent.Replace("%n", "\n");
            string question = CParameter.updateTipsContent.Replace("{0}", CString.GetFileSizeStr(downloadTotalSizeBit));
            CTips.TipsView2(CParameter.updateTipsTitle, question, "确定", "拒绝", isYes =>
            {
                if (isYes) StartDownLoad();
                else UpdateCompleteSaveVersion(EState.userRefuse, true, "用户拒绝更新");
            });
        }

        void StartDownLoad()
        {
            parameter.onDownLoadStartEvent?.Invoke();
            downloadCompleteNumber = downloadFailNumber = 0;
            SetDownLoadProgress(0);
            m_isDownloading = true;
        }

        public void IUpdate(double realtime)
        {
            realtimeSinceStartup = realtime;
            if (!m_isDownloading || _DownErrorTimeoutCheck()) return;
            if (waitDownLoadMd5List.Count == 0 || currDownLoadDic.Count >= parameter.allowloadMaxNumber) return;

            Md5File file = waitDownLoadMd5List[0];
            waitDownLoadMd5List.RemoveAt(0);
            Begin(GetDowmFile(file));
        }

        void Begin(DownFileData down)
        {
            currDownloadTotalSizeBit -= down.alreadyDownloadSize;
            down.receivedBefore = received;
            down.StartDownload(realtimeSinceStartup);
        }

        DownFileData GetDowmFile(Md5File file)
        {
            string savePath = m_localSaveDirTemp + "/" + file.m_path;
            CFile.DeleteFile(savePath, null);
            string address =
                parameter.m_url
                + "/"
                + (parameter.m_url.StartsWith("http", StringComparison.Ordinal) ? Escape(file.m_path) : file.m_path);
            var down = new DownFileData(address, savePath, 10, file.m_path);
            down.onProgressEvent = (bytes, size, call) => OnProgress(down, bytes, size, call);
            down.onEndEvent = (isSuccess, call) => OnEnd(down, file, isSuccess, call);
            return currDownLoadDic[savePath] = down;
        }

        static string Escape(string path) => string.Join('/', path.Split('/').Select(Uri.EscapeDataString));

        void OnProgress(DownFileData down, long bytes, long size, string call)
        {
            if (!m_isDownloading || !down.isDownloading)
            {
                if (down.errorCallCount++ == 0) LogLate("下载进度", down, call);
                return;
            }
            if (size > 0) down.fileSize = size;
            down.alreadyDownloadSize += bytes;
            currDownloadTotalSizeBit += bytes;
            received += Math.Max(bytes, 0);
            SetDownLoadProgress(0);
        }

        void OnEnd(DownFileData down, Md5File file, bool isSuccess, string call)
        {
            if (!m_isDownloading || !down.isDownloading)
            {
                LogLate("下载结束", down, call);
                return;
            }
            down.isDownloading = false;
            currDownLoadDic.Remove(down.fileSavePath);
            string compared = "";
            if (isSuccess && FileMd5Util.CompareFileMd5(down.fileSavePath, file, out compared))
            {
                SetDownLoadProgress(1);
                return;
            }
            if (isSuccess) CLog.Ee(tag, $"文件下载成功但是有错误......{down}.....{compared}");
            CLog.E(tag, $"下载失败了-------------.{down}..");
            downloadFailNumber++;
            Fail("下载失败");
        }

        void LogLate(string what, DownFileData down, string call) =>
            CLog.Ee(
                tag,
                $"{what}...但已停止下载.......downloadCompleteNumber={downloadCompleteNumber}/downloadTotal={downloadTotal}/..."
                    + $"m_isDownloading={m_isDownloading}/..down.isDownloading={down.isDownloading}....{down}.....{call}");

        bool _DownErrorTimeoutCheck()
        {
            if (realtimeSinceStartup - last_realtimeSinceStartup < 1) return false;
            last_realtimeSinceStartup = realtimeSinceStartup;
            bool isNearEnd = downloadTotal - downloadCompleteNumber <= FewLeft;
            if (isNearEnd) LogWaiting();
            foreach (var (place, down) in currDownLoadDic.Values.ToArray().Index())
            {
                float elapsed = (float)(realtimeSinceStartup - down.downStartTime);
                string detail = $"{place}.....耗时={elapsed:0.00}/timeout={down.timeout}......{SizesOf(down)}.......{down}";
                // The files share the line, so what has come of all of them counts. For one that
                // stands still the transport has a time of its own.
                if (elapsed <= down.timeout || elapsed * perSecondSizeKB <= received - down.receivedBefore)
                {
                    if (isNearEnd) CLog.E(tag, "test-log..当前正在下载的...." + detail);
                    continue;
                }
                CLog.E(tag, "下载太慢了需要重新下载....." + detail);
                down.CanceDownload();
                if (down.reStartCount > 1)
                {
                    Fail($"下载了两次依然失败..{down}");
                    return true;
                }
                Begin(down);
            }
            return false;
        }

        void LogWaiting()
        {
            CLog.i(tag, $"test-log..热更新.下载进度.............downloadCompleteNumber={downloadCompleteNumber}/downloadTotal={downloadTotal}");
            foreach (var (place, file) in waitDownLoadMd5List.Index()) CLog.E(tag, $"test-log.......当前准备下载的.....{place}.....{file}");
        }

        static string SizesOf(DownFileData down)
        {
            (long received, long size) = (down.alreadyDownloadSize, down.fileSize);
            return $"{(float)received / size:0.0000}//{CString.GetFileSizeStr(received)}/{CString.GetFileSizeStr(size)}//{received}/{size}";
        }

        void SetDownLoadProgress(int finished)
        {
            downloadCompleteNumber += finished;
            string sizes = CString.GetFileSizeStr(currDownloadTotalSizeBit) + "/" + CString.GetFileSizeStr(downloadTotalSizeBit);
            parameter.onDownLoadProgressEvent?.Invoke(
                downloadTotalSizeBit == 0 ? 1 : (float)currDownloadTotalSizeBit / downloadTotalSizeBit,
                CParameter.updateTitle + sizes);
            if (finished == 1 && downloadCompleteNumber >= downloadTotal)
                UpdateCompleteSaveVersion(EState.UpdateSuccess, true, $"全部列表.下载完成----失败数量=={downloadFailNumber}");
        }

        /// <summary>The update does not wait for its archives. One that fails to unpack is fetched again by the next start.</summary>
        /// <param name="path">Below the folder in which the file lies.</param>
        public static void CheckUnZipFile(string path, string savedFile)
        {
            if (!path.EndsWith(".zip", StringComparison.Ordinal) || AssetsUpdateTools.CParameter.onUnZip == null) return;
            void Ended(bool isSuccess)
            {
                CLog.E(tag, $"解压文件结束........isSuccess={isSuccess}....{path}");
                if (isSuccess) return;
                DelectVersion(savedFile[..^(path.Length + 1)]);
                CFile.DeleteFile(savedFile, null);
            }
            try
            {
                AssetsUpdateTools.CParameter.onUnZip(savedFile,
                    AssetsUpdateTools.CParameter.unZipDir + "/" + path[..^".zip".Length], Ended);
            }
            catch (Exception e)
            {
                CLog.Ex(tag, "解压文件错误", e);
                Ended(false);
            }
        }

        public void Fail(string text) => UpdateCompleteSaveVersion(EState.updateFail, false, text);

        void UpdateCompleteSaveVersion(EState state, bool isSuccess, string text)
        {
            if (isEnded) return;
            isEnded = true;
            m_isDownloading = false;
            string versionPath = Local + FileMd5Util.cVersionName;
            if (state == EState.updateFail)
            {
                CLog.E(tag, $"更新失败..删除本地失败的数据...<{text}>...{m_networkVersionStr}...{versionPath}");
                DelectVersion(Local);
                foreach (DownFileData down in currDownLoadDic.Values) Stop(down);
            }
            else
            {
                CLog.E(tag, $"更新成功..保存版本信息......<{text}>....{m_networkVersionStr}...{versionPath}");
                bool isSaved = state != EState.UpdateSuccess || FolderCommit.Start(Local, m_networkMd5ListStr, m_networkVersionStr);
                if (!isSaved) (state, isSuccess, text) = (EState.updateFail, false, "保存失败");
            }
            parameter.onDownLoadEndEvent?.Invoke(state, isSuccess, text);
        }

        static void Stop(DownFileData down)
        {
            try
            {
                down.onStopDownLoad?.Invoke();
                down.CanceDownload();
            }
            catch (Exception e) { CLog.Ee(tag, "终止下载出错...." + down.fileSavePath, e); }
        }
    }
}
