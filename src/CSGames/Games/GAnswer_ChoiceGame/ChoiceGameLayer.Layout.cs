/*
 * Lays out the page for one question, in steps that each read what earlier ones left in the scene
 * or in fields. Show resets the page, measures the options, places title and options beside or
 * below each other, picks the kind of option and its cell, then fits the grid into the room that
 * is left. Only then are the options created, since they need the kind and the wrapping. maxItemW,
 * wrapsOptions and titleLimit carry results from step to step.
 */
namespace CSGames;

// Where everything lies: worked out from the real sizes of texts and pictures, as parts of the page's width and height.
public sealed partial class ChoiceGameLayer
{
    const int TitleSize = 38, LongTitleSize = 32;
    const float Square = 1.15f;
    /// <summary>Of a card of words: its height in one line, and what it has beside them.</summary>
    const float WordsHeight = 112, BesideWords = 152;
    const float LineHeight = 50, Margin = 20;
    /// <summary>
    /// The width last given to FitTitle, kept so that DealTitleText can fit its changed text to the
    /// same limit.
    /// </summary>
    float titleLimit;
    bool wrapsOptions;

    void Show()
    {
        Clear(false);
        stopNextTimer = isClickNextBtn = false;
        (itemType, currentSelect) = (0, -1);

        audioImgObj2.setVisible(choiceQuestion.hasTitleAudio && choiceQuestion.hasTitleImage);
        titleErjiObj.setVisible(false);
        tagText.Value = choiceQuestion.typeStr;
        tagText.Transform.Parent.Object.Active = choiceQuestion.typeStr != "";
        (titleText.Value, titleText.Size) = (choiceQuestion.titleText, TitleSize);
        grid.Spacing = new Vector2(50, 20);

        Sprite picture = choiceQuestion.hasTitleImage ? choiceQuestion.Picture(choiceQuestion.titleImgUrl) : null;
        titleImg.Sprite = picture;
        titleimgPratentTrans.Object.setVisible(picture != null);
        audioImgObj.setVisible(!choiceQuestion.hasTitleImage && choiceQuestion.hasTitleAudio);

        bool isSquare = MeasureOptions();
        bool isTitleSquare = picture != null ? IsSquare(picture.Texture.Width, picture.Texture.Height) : choiceQuestion.hasTitleAudio;
        bool isBeside = !choiceQuestion.isAudioItem && isTitleSquare;
        if (isBeside) LayBeside(isSquare); else LayBelow(picture != null, isSquare && choiceQuestion.choiceItems.Length > 4);
        if (picture != null) titleimgPratentAsp.Ratio = (float)picture.Texture.Width / picture.Texture.Height;

        // Large pictures need a place beside the title or a title of mere text; below a sound or
        // picture the same options become small.
        itemType = choiceQuestion.isAudioItem ? Sound
            : !choiceQuestion.isImageItem ? Words
            : isSquare && (isBeside || !choiceQuestion.hasTitleAudio && !choiceQuestion.hasTitleImage) ? SquarePicture : SmallPicture;
        grid.CellSize = itemType switch
        {
            Words => new(maxItemW + 160, WordsHeight),
            SmallPicture => new(maxItemW + 30, 110),
            SquarePicture => new(220, 265),
            _ => new(320, 136),
        };
        FitOptions(isBeside ? 0 : BottomOfTitle(picture != null));
        LayOptions();
        DealTitleText();
    }

    /// <summary>
    /// With the factor 1.15, 220 by 200 is square and 240 by 200 is not. 0 by 0 is not either, as
    /// the comparison is strict.
    /// </summary>
    static bool IsSquare(float width, float height) => MathF.Max(width, height) < Square * MathF.Min(width, height);

    /// <summary>Finds the width that the cells are made for. True for large square pictures.</summary>
    bool MeasureOptions()
    {
        float width = 0, height = 0;
        if (choiceQuestion.isAudioItem) (width, height) = (500, 136);
        else if (choiceQuestion.isImageItem)
            foreach (ChoiceGameMain.ChoiceItem option in choiceQuestion.choiceItems)
            {
                // Width and height are taken separately, so 300 by 160 and 160 by 300 together
                // give 300 by 300. Pictures that did not load are left out.
                if (choiceQuestion.Picture(option.url) is not Sprite picture) continue;
                (width, height) = (MathF.Max(width, picture.Texture.Width), MathF.Max(height, picture.Texture.Height));
            }
        else
        {
            Text label = textItemPrefab.getChildByName("indexbg/Text").Get<Text>();
            (width, height) = (choiceQuestion.choiceItems.Max(option => UtilTools.GetTextLength(option.innderText, label)), 112);
        }

        // Large squares must be higher than 150. Other pictures are reckoned at a height of 110:
        // 400 by 200 gives a width of 220, while 1000 by 200, wider than 4.5 times its height,
        // gets 500. With no picture loaded, height is 0 and the division is skipped.
        bool isSquare = height > 150 && IsSquare(width, height);
        if (isSquare) width = 220;
        else if (choiceQuestion.isImageItem && height > 0) width = width / height > 4.5f ? 500 : width * 110 / height;
        maxItemW = width;
        return isSquare;
    }

    /// <summary>From the middle of the page's upper edge.</summary>
    Vector2 At(float x, float y) => new(x * parentRectTrans.Size.x, -y * parentRectTrans.Size.y);

    void LayBeside(bool isSquare)
    {
        float width = parentRectTrans.Size.x;
        titleimgPratentTrans.AnchoredPosition = At(-0.22f, 0.55f);
        titleimgPratentTrans.SizeDelta = new(0.5f * width, 0.55f * parentRectTrans.Size.y);
        audioImgObj.Rect.AnchoredPosition = At(-0.23f, 0.55f);
        grid.Columns = isSquare ? 2 : 1;
        titleText.Rect.AnchoredPosition = At(-0.23f, audioImgObj.Active ? 0.3f : 0.16f);
        FitTitle(0.5f * width - 150);
        // Several lines stay clear of the tag.
        if (titleText.Size == LongTitleSize && !audioImgObj.Active) titleText.Rect.AnchoredPosition = At(-0.23f, 0.175f);
        optionsParent.AnchoredPosition = At(0.22f, 0.5f);
    }

    void LayBelow(bool hasPicture, bool hasManySquares)
    {
        float width = parentRectTrans.Size.x, height = parentRectTrans.Size.y;
        titleText.Rect.AnchoredPosition = At(0, 0.13f);
        FitTitle(width - 300);
        // Wide options stand in two columns, but many square pictures would be too small there.
        bool isWide = hasPicture && choiceQuestion.isAudioItem
            ? maxItemW > 0.25f * width
            : width < (maxItemW + (choiceQuestion.isImageItem || choiceQuestion.isAudioItem ? 65 : 180)) * 4;
        // Four columns stay if four padded options fit. On a page 1600 wide, words of 200 need
        // (200 + 180) * 4 = 1520 and stay; words of 240 need 1680 and go into two columns.
        grid.Columns = isWide && !hasManySquares ? 2 : 4;
        if (hasPicture)
        {
            bool isHeard = choiceQuestion.isAudioItem;
            titleimgPratentTrans.AnchoredPosition = At(0, !isWide ? 0.45f : isHeard ? 0.33f : 0.38f);
            titleimgPratentTrans.SizeDelta = new(width - 200, (!isWide ? 0.4f : isHeard ? 0.3f : 0.38f) * height);
            optionsParent.AnchoredPosition = At(0, !isWide ? 0.85f : isHeard ? 0.7f : 0.79f);
            if (!isWide) return;
            titleText.Rect.AnchoredPosition = At(0, 0.1f);
            grid.Spacing = new(isHeard ? 160 : 60, 20);
            return;
        }
        if (isWide)
        {
            titleText.Rect.AnchoredPosition = At(0, 0.2f);
            grid.Spacing = new(60, 20);
        }
        bool isAnswerToSound = choiceQuestion.isAudioItem && choiceQuestion.hasTitleAudio;
        // Sound options move to the right, to leave the speaker of the title its place on the
        // left.
        optionsParent.AnchoredPosition = At(isAnswerToSound ? 0.15f : 0, 0.6f);
        audioImgObj.Rect.AnchoredPosition = At(-0.35f, 0.6f);
    }

    void FitTitle(float limit)
    {
        titleLimit = limit;
        // Measured at the size the text has on entry, so Show sets TitleSize first. LongTitleSize
        // afterwards marks a title that reached the limit; LayBeside and BottomOfTitle take it as
        // the sign of several lines.
        float width = MathF.Ceiling(titleText.PreferredWidth);
        if (width < limit) titleText.Rect.SizeDelta = new(width, 100);
        else (titleText.Rect.SizeDelta, titleText.Size) = (new(limit, 100), LongTitleSize);
        (titleText.BestFit, titleText.MaxSize) = (true, titleText.Size);
    }

    float BottomOfTitle(bool hasPicture)
    {
        UiRect lowest = hasPicture ? titleimgPratentTrans : titleText.Rect;
        // Several lines fill their place down to its edge.
        float gap = !hasPicture && titleText.Size == LongTitleSize ? Margin / 2 : 0;
        // Positions below the upper edge are negative, so this is the way down to the lower edge:
        // a title 100 high at -130 gives 50 + 130 = 180, or 190 in several lines.
        return lowest.Size.y / 2 - lowest.AnchoredPosition.y + gap;
    }

    /// <summary>
    /// Words that would leave the page go on in further lines, unless a little smaller they fit. Other options that would, or cover the
    /// title, become smaller.
    /// </summary>
    void FitOptions(float top)
    {
        // Rows are rounded up: 5 options in 2 columns take (5 + 1) / 2 = 3. There must be at least
        // one option, or this divides by zero.
        int count = choiceQuestion.choiceItems.Length, columns = Math.Min(grid.Columns, count), rows = (count + columns - 1) / columns;
        Vector2 cell = grid.CellSize, gap = grid.Spacing, at = optionsParent.AnchoredPosition, page = parentRectTrans.Size;
        // The grid reaches equally far to both sides of its middle, so the nearer edge counts
        // twice. With the middle at -600 on a page 1000 high and the title ending at 180, 2 *
        // min(420, 400) gives 800.
        Vector2 room = new(page.x - 2 * MathF.Abs(at.x), 2 * MathF.Min(-at.y - top, page.y + at.y));
        // Rows that have to shrink leave their words more width.
        float widest = room.x * MathF.Max(1, (rows * (cell.y + gap.y) - gap.y) / room.y);
        wrapsOptions = itemType == Words && columns * (cell.x + gap.x) - gap.x > 1.1f * widest;
        if (wrapsOptions)
        {
            // With widest 1000, 2 columns and a gap of 60, a cell is (1000 - 40 + 60) / 2 - 60 =
            // 450 wide. Words of 700 then take 700 / 298, rounded up to 3 lines, and the cell may
            // grow to 112 + 2 * 50 = 212.
            float width = (widest - 2 * Margin + gap.x) / columns - gap.x, height = (room.y - 2 * Margin + gap.y) / rows - gap.y;
            float lines = MathF.Ceiling(maxItemW / (width - BesideWords));
            grid.CellSize = cell = new(width, Math.Clamp(height, WordsHeight, WordsHeight + (lines - 1) * LineHeight));
        }
        Vector2 size = new(columns * (cell.x + gap.x) - gap.x, rows * (cell.y + gap.y) - gap.y);
        optionsParent.SizeDelta = size;
        Layout.Shrink(optionsParent, MathF.Max(size.x / room.x, size.y / room.y), 1);
    }

    /// <summary>A picture of headphones stands in the title where the word for it was.</summary>
    void DealTitleText()
    {
        string[] parts = titleText.Value.Split(HeadphoneMark);
        // Goes on only with exactly one mark. The picture is placed by the width of the words
        // before it, as if they stood in one line, so these must leave room in the title's box.
        if (parts.Length != 2 || titleText.Rect.Size.x <= UtilTools.GetTextLength(parts[0], titleText) + 60) return;
        titleText.Value = parts[0] + "　　图标" + parts[1];
        FitTitle(titleLimit);
        // As the text itself does, so that its size is known.
        while (titleText.PreferredHeight > titleText.Rect.Size.y) titleText.Size--;
        // Measured after the loop, as the size may have changed. The offsets shrink with the text:
        // at size 32 the picture stands 32 past the words instead of 38.
        float before = UtilTools.GetTextLength(parts[0], titleText), scale = titleText.Size / (float)TitleSize;
        titleErjiObj.Rect.AnchoredPosition = new(before + scale * 38, titleText.PreferredHeight - scale * 20);
        titleErjiObj.setVisible(true);
    }
}
