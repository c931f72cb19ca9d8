-- The end of a game or lesson. The program gives most of the data under numbers.
local names = {
  stars = 1, -- -1 for none
  title = 2, goOnText = 3, againText = 4,
  chosen = 5, -- hears the choice; 2 is "again"
  passedPicture = 8, failedPicture = 9, -- of the homework's own
  allCoins = 10, coinsWon = 11,
  countUp = 14, -- counts the coins up in a label
  tip = 17,
  practice = 18, -- 0 at the end of a lesson
  hasNext = 20, goToNext = 21, -- the next question
  extras = 23, extra = 24, extraText = 25, -- above 0 there is one more thing to do, which is to share unless a text names it
  recording = 26, -- to listen to
  marks = 27, -- of a singing: pitch, rhythm and completeness out of five
  opened = 28, -- hears that the panel is open
  staff = 29, -- given to extra and opened
}
-- Others have names of their own. With second_try, goToNext leads to another attempt at the same question. leave and askToLeave are for the back arrow.
-- passed is false for who has failed, not for who is on the way to the next question. With held the lesson waits for a pass.
-- OnShowResultComplete hears that the panel is there, too: then the game shows its coloured notes below the panel.
-- A lesson that offers no second round gives back_click, which leaves it, and pass.
local result = { template = 'Prefabs/Panels/Result' }

function result.named(data)
  return setmetatable({}, { __index = function(_, name) return data[names[name] or name] end })
end

-- In the mascot's place, once it has come.
function result.showPicture(node, data, isFailed)
  local picture = data[isFailed and 'failedPicture' or 'passedPicture'] or ''
  if picture ~= '' then Lesson.exchange(Node.find(node, 'View/Zaze'), picture) end
end

-- Words, face and the sound that the panel opens with; rays go with the fanfare alone.
local looks = {
  [0] = { '再来一次，你可以的！', 'thinking', 'lose' },
  { '继续努力呦！', 'thinking' },
  { '真不错！', 'happy', 'win' },
  { '太棒了！', 'cheer', 'win' },
}
local done = { '完成啦！', 'happy', 'win', prize = 'party-popper' }
local learned = { '这节课学完啦！', 'cheer', 'win', prize = 'party-popper' }
local notDone = { '没关系，再试一次！', 'thinking', 'lose', prize = 'flexed-biceps', isFailed = true }
local nearlyDone = { '差一点，再试一次！', 'thinking', isFailed = true }
local unfinished = { '还有练习没通过哦', 'thinking', 'lose', prize = 'flexed-biceps' }

local function lookFor(data, stars)
  if data.back_click then return data.pass and learned or unfinished end
  if data.passed == false then return stars > 1 and nearlyDone or notDone end
  if data.practice == 0 then return learned end
  return stars < 0 and done or looks[math.min(stars, 3)]
end

local function showStars(node, stars, prize)
  Node.show(node, 'View/Stars', stars >= 0)
  Node.picture(node, 'View/Prize', stars < 0 and prize or '')
  if stars < 0 then Node.arrive(node, 'View/Prize', 0.3) end
  for i = 1, math.min(stars, 3) do
    local star = 'View/Stars/Star' .. i .. '/Full'
    Node.show(node, star, true)
    Node.arrive(node, star, 0.3 + i * 0.2)
    App.after(0.3 + i * 0.2, function()
      if Node.isAlive(node) then Sound.play('star') end
    end)
  end
end

local function showCoins(node, data)
  local won = data.coinsWon or 0
  Node.show(node, 'View/Coins', won > 0)
  Node.text(node, 'View/Coins/Award', '+' .. won)
  Node.text(node, 'View/Coins/Total', math.max(0, (data.allCoins or 0) - (data.countUp and won or 0)))
  -- The totals are brought up to date after the panel was opened.
  if won > 0 and data.countUp then
    App.after(0.5, function()
      if Node.isAlive(node) then data.countUp(Node.find(node, 'View/Coins/Total')) end
    end)
  end
end

local function showExtras(node, data)
  local isOffered = data.extra ~= nil and (tonumber(data.extras) or 0) > 0
  local isNamed = (data.extraText or '') ~= ''
  -- A named step takes the main button's place, and leaving moves to the corner.
  local isStep = isOffered and isNamed and data.hasNext ~= true
  if isNamed then Node.text(node, isStep and 'View/Step/Text' or 'View/Next/Text', data.extraText) end
  if isStep then Node.show(node, 'View/Continue', false) end
  Node.show(node, 'View/Step', isStep)
  Node.show(node, 'View/Close', isStep)
  Node.show(node, 'View/Share', isOffered and not isStep)
  Node.clicked(node, 'View/Share', function() data.extra(data.staff) end)
  Node.show(node, 'View/Listen', (data.recording or '') ~= '')
  Node.clicked(node, 'View/Listen', function() Sound.playFile(data.recording) end)
  if data.marks then
    local marks = {}
    for _, mark in ipairs(data.marks) do table.insert(marks, string.format('%.0f', mark)) end
    Node.text(node, 'View/Content', table.concat(marks, '  ·  '))
  end
  if data.opened then data.opened(data.staff) end
end

-- The upper part of the screen is enough, and there only the panel can be touched.
local function leaveNotesFree(node)
  Node.show(node, 'Shine', false)
  Node.show(node, 'View/Zaze', false)
  local shade, view = Node.find(node, 'Shade'), Node.find(node, 'View')
  Node.color(node, 'Shade', '#FFFFFF00')
  Node.size(view, 640, 440)
  Node.placeTop(view, 0, -16)
  Node.placeTop(Node.find(view, 'Title'), 0, -36)
  Node.place(Node.find(view, 'Stars'), 0, 62)
  Node.place(Node.find(view, 'Coins'), 0, -44)
  local width = Node.sizeOf(node)
  Node.placeTop(shade, 0, 0)
  Node.size(shade, width, 460)
end

function result.open(node, given)
  local data = result.named(given)
  -- Who tells the end in words only says there whether it was passed.
  local stars = data.title and -1 or tonumber(data.stars) or -1
  local look = lookFor(data, stars)
  local hasNext = data.hasNext == true or data.second_try == true
  Node.text(node, 'View/Title', data.title or look[1])
  Node.picture(node, 'View/Zaze', 'mascot-' .. look[2])
  result.showPicture(node, data, stars == 0 or look.isFailed)
  Node.text(node, 'View/Content', data.tip or '')
  if data.tip then
    Node.place(Node.find(node, 'View/Prize'), 0, 70)
    Node.size(Node.find(node, 'View/Prize'), 110, 110)
  end
  Node.text(node, 'View/Continue/Text', data.goOnText or data.practice == 0 and '好了' or '继续学习')
  Node.text(node, 'View/Again/Text', data.againText or data.practice == 0 and '再看一遍' or '再来一次')
  if data.second_try then
    Node.text(node, 'View/Next/Text', '再试一次')
    Node.text(node, 'View/Again/Text', '从头开始')
  end
  Node.show(node, 'View/Continue', not hasNext)
  Node.show(node, 'View/Next', hasNext)
  if data.held then Node.color(node, 'View/Continue', '#B8C2D4') end
  Node.show(node, 'Shine', look[3] == 'win')
  showStars(node, stars, look.prize)
  showCoins(node, data)
  showExtras(node, data)
  -- A line of words stands above the coins, but not on the wide card of a score.
  if not Node.find(node, 'View/Ratings') then
    if data.tip or data.marks then Node.place(Node.find(node, 'View/Coins'), 0, -82)
    elseif (data.coinsWon or 0) <= 0 then Node.place(Node.find(node, 'View/Stars'), 0, 16) end
  end
  if look[3] then Sound.play(look[3]) end

  local isChosen = false
  local function leave(go)
    if isChosen then return end
    isChosen = true
    -- Else the next question is heard under the fanfare.
    Sound.stop()
    Sound.play('tap')
    -- The next round may be listening already.
    if (data.recording or '') ~= '' then Sound.stopFile() end
    if go then go() end
    require('UI.Panels').close(node)
  end
  local function choose(index) leave(function() if data.chosen then data.chosen(index) end end) end
  local clicked = require('UI.Panels').patient(node)
  clicked('Continue', function() choose(1) end)
  clicked('Again', function() choose(2) end)
  clicked('Next', function() leave(data.goToNext) end)
  clicked('Step', function() data.extra(data.staff) end)
  Node.clicked(node, 'View/Close', function() choose(1) end)
  if data.back_click and not data.chosen then
    Node.show(node, 'View/Again', false)
    Node.show(node, 'View/Continue', false)
    Node.show(node, 'View/Back', true)
    Node.clicked(node, 'View/Back', function() leave(data.back_click) end)
  end
  require('UI.Panels').arrow(node, data, leave)
  if data.OnShowResultComplete then leaveNotesFree(node) end
  Node.arrive(node, 'View')
  if data.OnShowResultComplete then data.OnShowResultComplete() end
end

return result
