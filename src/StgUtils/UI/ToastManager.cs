/*
 * Shows toasts on pooled cards. Open places the stack, lets CardFor pick the fixed card, a free
 * one or a fresh copy of the template, and CToastCard.Open then dresses it, starts the motion of
 * its kind and sets a timer. Death ends a toast and gives the card back through Release. Since
 * cards are used again, whatever a toast changes has to be set anew in CToastCard.Open, and a card
 * kept by a caller may later carry another toast.
 */
using CSUtils;
using StageEngine;

namespace StgUtils;

public sealed partial class SystemTipsUI
{
    /// <summary>Short texts on cards that come, move and go by themselves.</summary>
    public sealed class ToastManager
    {
        public static class ToastParamer
        {
            public static float toastArray_deathTime, toastFixed_deathTime;
            public static int toastArray_maxNumber;

            /// <summary>
            /// Without this the settings would start at zero, and a stacked toast would get a
            /// lifetime of zero.
            /// </summary>
            static ToastParamer() => Reset();

            internal static void Reset() => (toastArray_deathTime, toastFixed_deathTime, toastArray_maxNumber) = (4, 2, 10);
        }

        const string tag = "SystemTipsUI.ToastManager";
        static long _toastIndexMax;

        SystemTipsUI tips;
        UiRect toastParent, toastPrefab;
        Vector3 corePos;
        int initFontSize;
        Color color_initBg, color_initFont;
        /// <summary>
        /// The one card for the Fixed kind. Release keeps it out of cardDeathList, or another toast
        /// could take it.
        /// </summary>
        CToastCard fixedToast;
        readonly Stack<CToastCard> cardDeathList = [];
        /// <summary>
        /// Newest first: a card's index times the step is its distance from the stack's origin, and
        /// the last one is the oldest.
        /// </summary>
        readonly List<CToastCard> arrayToastList = [];

        internal void Init(SystemTipsUI owner, Transform toastCardRoot)
        {
            tips = owner;
            toastPrefab = (UiRect)toastCardRoot;
            // The template only serves for copying and stays hidden. Its font size and colours are
            // read below as the defaults to which used cards return.
            toastPrefab.Object.Active = false;
            corePos = toastPrefab.Parent.Position;
            Text content = toastPrefab.Find("content").Get<Text>();
            initFontSize = content.Size;
            color_initFont = content.Color;
            color_initBg = toastPrefab.Get<Image>().Color;
            // A parent of its own lets FindPlace move the cards together. It has to exist before
            // GetNewCard, which puts the copy under it.
            toastParent = StgUI_NewUtils.GetNewUI(toastPrefab.Parent, "toastParent");
            fixedToast = GetNewCard();
        }

        CToastCard GetNewCard()
        {
            if (cardDeathList.TryPop(out CToastCard free)) return free;

            SceneObject copy = EngineObject.Copy(toastPrefab.Object, toastParent);
            // The counter is static and runs on across views, because the name also serves as the
            // key of a stacked card's delay.
            copy.Name = "SySToast_" + _toastIndexMax++;
            copy.Active = false;
            return new CToastCard(this, copy.Rect);
        }

        public CToastCard Open(Vector3 uiPos, string content, EToastType toastType = EToastType.Anim, int fontSize = -1,
            float lerp = 0.5f, float upTime = -1)
        {
            tips.ToFront();
            toastParent.SetLast();
            // Must come before the card is opened, since StepFrom reads the direction of the stack
            // from toastParent's anchors.
            FindPlace();
            (Vector3 start, Vector3 target) =
                toastType == EToastType.Anim ? Way(uiPos, Math.Clamp(lerp, 0, 1)) : (Vector3.zero, Vector3.zero);
            CToastCard card = CardFor(toastType);
            // Kinds other than Array, Anim and Fixed have no card.
            if (card == null) return null;

            CLog.i(tag, $"土司.......{start}.......{target}......{content}", false);
            card.m_root.Object.Active = true;
            card.m_root.SetLast();
            card.Open(start, target, content, toastType, fontSize, upTime);
            return card;
        }

        /// <summary>Toasts stack up from there. A panel's place counts before that of the screen below it.</summary>
        internal void FindPlace()
        {
            // Searched anew at each toast. The last ToastPlace found wins; with none, the
            // template's own anchors and position serve.
            UiRect place = SceneObject.FindComponents<ToastPlace>().LastOrDefault() is { } special ? special.Object.Rect : toastPrefab;
            (toastParent.AnchorMin, toastParent.AnchorMax) = (place.AnchorMin, place.AnchorMax);
            toastParent.AnchoredPosition = place.AnchoredPosition;
            // A new place can turn the stack's direction, so the cards already up glide to their
            // new spots.
            if (arrayToastList.Count > 0) StackUp(StepFrom(arrayToastList[0].m_root));
        }

        /// <summary>Upwards, but down from a place at the upper edge, where the older toasts would leave the screen.</summary>
        Vector3 StepFrom(UiRect newest) => new(0, newest.SizeDelta.y * (toastParent.AnchorMin.y > 0.5f ? -1 : 1));

        /// <summary>
        /// With a step of 46 the newest card goes to 0, the next to 46 and the third to 92. The old
        /// move is stopped first, or two would pull at the same card; the fade runs on the image
        /// and goes on.
        /// </summary>
        void StackUp(Vector3 step)
        {
            for (int i = 0; i < arrayToastList.Count; i++)
            {
                UiRect card = arrayToastList[i].m_root;
                Tween.Kill(card);
                Tween.MoveLocal(card, step * i, 0.3f);
            }
        }

        /// <summary>
        /// The object's position on the screen is then treated like any other uiPos, so it matters
        /// for Anim only.
        /// </summary>
        public CToastCard Open3d(
            Vector3 objPos, string content, EToastType toastType = EToastType.Anim, int fontSize = -1, float lerp = 0.5f,
            float upTime = -1) =>
            Open(Camera.Main.WorldToScreen(objPos), content, toastType, fontSize, lerp, upTime);

        CToastCard CardFor(EToastType toastType)
        {
            if (toastType == EToastType.Fixed) return fixedToast;
            if (toastType is not (EToastType.Array or EToastType.Anim)) return null;

            CToastCard card = GetNewCard();
            if (toastType == EToastType.Array)
            {
                // The new card goes to the front, and the loop ends the oldest ones, which leave
                // the list through Death and Release. A limit below 1 counts as 1: the new card is
                // not live yet, its Death would do nothing, and the loop would not end.
                arrayToastList.Insert(0, card);
                while (arrayToastList.Count > Math.Max(1, ToastParamer.toastArray_maxNumber)) arrayToastList[^1].Death();
            }
            return card;
        }

        /// <summary>Without a place of its own a toast rises from the lower middle. The layer's units are UI units.</summary>
        (Vector3 Start, Vector3 Target) Way(Vector3 uiPos, float lerp)
        {
            Vector2 screen = CCanvas.m_currUIScreenSize;
            // A position less than 10 from the origin counts as not given. Otherwise the toast
            // covers the share lerp of the way to corePos.
            if (uiPos.Length >= 10) return (uiPos, uiPos + (corePos - uiPos) * lerp);
            var start = new Vector3(0.5f * screen.x, 0.15f * screen.y);
            // On a screen of 1920 by 1080 with lerp 0.5 the toast starts at 960, 162 and stops at
            // 960, 351, halfway to the middle.
            return (start, start + (new Vector3(0.5f * screen.x, 0.5f * screen.y) - start) * lerp);
        }

        /// <summary>
        /// The cards that remain are not moved here; a gap closes with the next StackUp. Removing a
        /// card that was not stacked has no effect.
        /// </summary>
        void Release(CToastCard card)
        {
            card.m_root.Object.Active = false;
            arrayToastList.Remove(card);
            if (card != fixedToast) cardDeathList.Push(card);
        }

        public sealed class CToastCard(ToastManager emplayer, UiRect root)
        {
            public readonly UiRect m_root = root;
            readonly Image m_rootImg = root.Get<Image>();
            readonly Text m_content = root.Find("content").Get<Text>();
            public string indexKey => m_root.Name;
            public EToastType toastType;
            /// <summary>Told once, when the card goes.</summary>
            public Action<bool> onEndEvent;
            /// <summary>
            /// True from Open to Death. The timer, the end of the motion, the stack limit and
            /// outside callers can each call Death; without this flag a card could enter the pool
            /// twice and be given to two toasts.
            /// </summary>
            bool isLive;
            CDelay lifeDelay;

            public CToastCard Open(Vector3 startPos, Vector3 targetPos, string content, EToastType kind = EToastType.Anim,
                int fontSize = -1, float upTime = -1)
            {
                if (fontSize < 0) fontSize = emplayer.initFontSize;
                if (upTime < 0) upTime = 2;
                isLive = true;
                toastType = kind;
                // The image and the rectangle are separate targets, so both need their old tweens
                // stopped before colour, size and position are set.
                Tween.Kill(m_rootImg);
                Tween.Kill(m_root);
                m_content.Value = content;
                m_content.Color = emplayer.color_initFont;
                m_content.Size = fontSize;
                m_rootImg.Color = emplayer.color_initBg;
                // One font size of room on each side: at font size 20 a text 100 long gives a card
                // of 140 by 46. JoinStack needs this height for its step, so the size is set
                // before the switch.
                m_root.SizeDelta = new Vector2(CText.GetTextStringLength(m_content, content) + 2 * fontSize, 2.3f * fontSize);
                m_root.Position = startPos;

                float life = kind switch
                {
                    EToastType.Array => JoinStack(),
                    EToastType.Fixed => StandStill(),
                    _ => Rise(targetPos, upTime),
                };
                string key = kind switch { EToastType.Array => indexKey, EToastType.Fixed => "CToastCard_delayKey", _ => null };
                lifeDelay = CDelay.Delay(life, false, key);
                lifeDelay.onDelayCallback = _ => Death();
                return this;
            }

            /// <summary>
            /// The card starts one step outside the stack, and StackUp then slides it into place
            /// along with the older ones; CardFor has already put it at index 0. Only the
            /// background image fades over the lifetime, not the text.
            /// </summary>
            float JoinStack()
            {
                m_root.LocalScale = Vector3.one;
                Vector3 step = emplayer.StepFrom(m_root);
                m_root.LocalPosition = -step;
                emplayer.StackUp(step);
                Tween.Fade(m_rootImg, 0.3f, ToastParamer.toastArray_deathTime);
                return ToastParamer.toastArray_deathTime;
            }

            float StandStill()
            {
                m_root.LocalScale = Vector3.one;
                m_root.LocalPosition = Vector3.zero;
                return ToastParamer.toastFixed_deathTime;
            }

            /// <summary>
            /// Grows and moves to the target in 1.4 s, then drifts on by 0.3 of the screen height
            /// while it shrinks, and ends itself.
            /// </summary>
            float Rise(Vector3 target, float upTime)
            {
                m_root.LocalScale = new Vector3(0.4f, 0.4f, 0.4f);
                Tween.Move(m_root, target, 1.4f).SetEase(Ease.OutBack);
                Tween.Scale(m_root, 1, 1.4f).OnEnd(() =>
                {
                    Tween.Move(m_root, target + new Vector3(0, 0.3f * CCanvas.m_currUIScreenSize.y), upTime);
                    Tween.Scale(m_root, 0.7f, upTime).SetEase(Ease.InBack).OnEnd(Death);
                });
                // One second longer than both motions together, so the end of the motion normally
                // calls Death first: with upTime 2 that is at 3.4 s, the timer at 4.4 s.
                return upTime + 1.4f + 1;
            }

            public void SetFontColor(Color color) => m_content.Color = color;

            public void Death()
            {
                if (!isLive) return;
                isLive = false;
                // It would end the next toast on this card.
                lifeDelay.isStopDelay = true;
                // Cleared before the call, so that the handler is not told again when the card
                // serves a later toast. The card goes back to the pool only after the handler has
                // returned.
                Action<bool> told = onEndEvent;
                onEndEvent = null;
                told?.Invoke(true);
                emplayer.Release(this);
            }
        }
    }
}
