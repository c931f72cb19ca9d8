-- The cards of the menu, and the pages that show all of a kind.
local shelf = {}

local colors = { '#FFF0DC', '#E4F6EA', '#FFF4D2', '#E2F0FF', '#FFE9EB', '#EFE9FE' }

-- Those with isHelper are wanted in any lesson, so they come first. Who cannot read yet finds a card by its picture, so no two share one.
local allTools = {
  { name = '节拍器', picture = 'stopwatch', scene = 'MetronomeScene', isHelper = true },
  { name = '调吉他', picture = 'tune-guitar', scene = 'TunerScene', with = { instrument_type = 'guitar' }, isHelper = true },
  { name = '调尤克里里', picture = 'tune-ukulele', scene = 'TunerScene', with = { instrument_type = 'ukulele' }, isHelper = true },
  { name = '调拇指琴', picture = 'tune-kalimba', scene = 'KalimbaTunerScene', with = { alone = '1' }, isHelper = true },
  { name = '连接乐器', picture = 'electric-plug', panel = 'BluePanel', isHelper = true },
  { name = '曲谱练习', picture = 'spiral-notepad', scene = 'LoadResourceScene', with = { redirect = 'MusicalNotationScene', scoreId = 'piano' } },
  { name = '吉他谱', picture = 'guitar-score', scene = 'LoadResourceScene',
    with = { redirect = 'StavePractice', scoreId = 'guitar', isGuitar = '1', scoreLibrary = 'true' } },
  { name = '尤克里里谱', picture = 'ukulele-score', scene = 'LoadResourceScene',
    with = { redirect = 'StavePractice', scoreId = 'ukulele', scoreLibrary = 'true' } },
  { name = '跟小鱼看谱', picture = 'spiral-shell', scene = 'LoadResourceScene', with = { redirect = 'cursorFishGameScene', scoreId = 'littleFish' } },
  { name = '简谱练习', picture = 'input-numbers', scene = 'LoadResourceScene', with = { redirect = 'NumberedScoreScene', scoreId = 'kalimba' } },
  { name = '非洲鼓', picture = 'lion', scene = 'LoadResourceScene',
    with = { redirect = 'DrumDjembePracticeScene', scoreId = 'djembe', show_type = '1' } },
  { name = '非洲鼓作业', picture = 'giraffe', scene = 'LoadResourceScene',
    with = { redirect = 'DrumStaveScene', scoreId = 'djembe', show_type = '7', lessonId = '8', practiceId = '85',
      isCanRecord = 'true', isReplayKit = 'false' } },
  { name = '鼓点小脚印', picture = 'paw-prints', scene = 'LoadResourceScene',
    with = { redirect = 'DrumGameScene', scoreId = 'drumLane', lessonId = '8', practiceId = '86' } },
  { name = '钢琴方块', picture = 'game-die', scene = 'LoadResourceScene', with = { redirect = 'WaterfallFlowScene', scoreId = 'minuet' } },
  { name = '换和弦', picture = 'shuffle-tracks-button', scene = 'ChordPracticeScene', with = { packaged = '1', practiceId = '81', lessonId = '0' } },
  { name = '和弦一分钟', picture = 'chequered-flag', scene = 'ChordGameScene', with = { packaged = '1' } },
  { name = '学弹一首歌', picture = 'cherry-blossom', scene = 'LoadResourceScene', with = { redirect = 'ScorePractice', scoreId = 'ukulele' } },
  { name = '学吉他曲', picture = 'camping', scene = 'LoadResourceScene', with = { redirect = 'ScorePractice', scoreId = 'guitar' } },
  { name = '弹唱排行', picture = 'crown', scene = 'SongStartScene' },
  { name = '和弦', picture = 'green-book', scene = 'ChordLibraryScene', with = { openType = 'ChordLibrary' } },
  { name = '吉他和弦', picture = 'orange-book', scene = 'ChordLibraryScene', with = { openType = 'ChordLibrary', instrument_type = 'guitar' } },
  { name = '模拟指板', picture = 'abacus', scene = 'ChordLibraryScene', with = { openType = 'Virtualfingerboard' } },
}

-- Those that this program has.
function shelf.tools()
  local tools = {}
  for _, tool in ipairs(allTools) do
    if tool.panel or Screen.has(tool.scene) then table.insert(tools, tool) end
  end
  return tools
end

local function addCard(template, parent, item, color, open)
  local card = Node.create(template, parent)
  Node.text(card, 'Name', item.name)
  Node.picture(card, 'Picture', item.picture)
  if color then Node.color(card, '', color) end
  Node.clicked(card, '', function()
    Sound.play('tap')
    Node.hop(card)
    open()
  end)
  return card
end

function shelf.addGame(parent, game, index, width, height)
  local card = addCard('Prefabs/Panels/GameCard', parent, game, colors[(index - 1) % #colors + 1], function() Catalog.playGame(game.type, game.name) end)
  Node.size(card, width, height)
  if height < 200 then Node.size(Node.find(card, 'Picture'), 88, 88) end
  return card
end

local function openTool(tool)
  if tool.panel then PanelManager.ShowPanel(tool.panel) else Screen.open(tool.scene, tool.with) end
end

function shelf.addTool(parent, tool)
  return addCard('Prefabs/Panels/ToolCard', parent, tool, nil, function() openTool(tool) end)
end

-- As large as a game's.
function shelf.addToolCard(parent, tool, index, width, height)
  local card = addCard('Prefabs/Panels/GameCard', parent, tool, colors[(index - 1) % #colors + 1], function() openTool(tool) end)
  Node.size(card, width, height)
  return card
end

-- The list in view, and how to lay it out.
local list

-- Headings with their cards below, as many side by side as the screen has room for.
local function layOut(page, groups, add)
  local content = Node.find(page, 'Scroll/Viewport/Content')
  local columns = Screen.isUpright() and 3 or 5
  local width, height, gap = 212, 218, 17
  local left, y = -((columns - 1) * (width + gap)) / 2, -10
  local count = 0
  Node.clear(content)
  for _, group in ipairs(groups) do
    local heading = Node.copy(Node.find(page, 'Heading'), content)
    Node.text(heading, '', group.name)
    Node.placeTop(heading, left - width / 2 + 200, y)
    y = y - 70
    for i, item in ipairs(group) do
      local column, row = (i - 1) % columns, (i - 1) // columns
      count = count + 1
      Node.placeTop(add(content, item, count, width, height), left + column * (width + gap), y - row * (height + gap))
    end
    y = y - ((#group - 1) // columns + 1) * (height + gap) - 20
  end
  Node.size(content, 1200, -y + 40)
  list.isUpright = Screen.isUpright()
end

local function fillList(page, title, groups, add, close)
  list = { page = page, layOut = function() layOut(page, groups, add) end }
  Node.text(page, 'Title', title)
  Node.clicked(page, 'Back', function()
    Sound.play('close')
    close(page)
  end)
  list.layOut()
end

-- After the window has turned. A list behind a game keeps its shape.
function shelf.turn()
  if list and Node.isShown(list.page) and list.isUpright ~= Screen.isUpright() then list.layOut() end
end

function shelf.addLesson(parent, lesson, index, width, height)
  local card = addCard('Prefabs/Panels/GameCard', parent, lesson, colors[(index - 1) % #colors + 1], function() Catalog.playLesson(lesson.id) end)
  Node.size(card, width, height)
  Node.show(card, 'Done', lesson.progress >= 1)
  lesson.card = card
  return card
end

-- The lessons, what helps in any of them, then the games by subject.
function shelf.openAll()
  local lessons, byName = Catalog.lessons(), {}
  lessons.name = '课程'
  local groups = #lessons > 0 and { lessons } or {}
  local helpers = { name = '小工具' }
  for _, tool in ipairs(shelf.tools()) do
    if tool.isHelper then table.insert(helpers, tool) end
  end
  if #helpers > 0 then table.insert(groups, helpers) end
  for _, game in ipairs(Catalog.games()) do
    local group = byName[game.subject]
    if not group then
      group = { name = game.subject }
      byName[game.subject] = group
      table.insert(groups, group)
    end
    table.insert(group, game)
  end
  local page = Node.create('Prefabs/Panels/List', Screen.canvas())
  fillList(page, '全部', groups, function(parent, item, ...)
    return (item.id and shelf.addLesson or item.isHelper and shelf.addToolCard or shelf.addGame)(parent, item, ...)
  end, Node.destroy)
  -- A lesson that gives the screen back may be done now.
  Behaviour.add(page, {
    OnEnable = function()
      for i, lesson in ipairs(Catalog.lessons()) do
        lessons[i].progress = lesson.progress
        Node.show(lessons[i].card, 'Done', lesson.progress >= 1)
      end
    end
  })
end

function shelf.fillWithTools(page, close)
  local tools = shelf.tools()
  tools.name = '选一样来练'
  fillList(page, '练习', { tools }, shelf.addToolCard, close)
end

return shelf
