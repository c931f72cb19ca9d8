-- Asks the questions that the loading screen left in QuestionBankScene.questionString. Of a question's "data": topic_main and the
-- options are words, pictures or sounds, music_img and music_img1 pictures, music_file or topic_voice a sound, answer the right option from 0.
local bank = { template = 'Prefabs/Panels/QuestionBank' }

local usualOptions, gap = 4, 14

local function given(text) return text ~= nil and text ~= '' and text or nil end
local function isAddress(text) return require('Lesson.Quiz').isAddress(text) end
local function sound(text) return isAddress(text) and require('Lesson.Quiz').isSound(text) and text or nil end
local function picture(text) return isAddress(text) and not sound(text) and text or nil end
local function soundOf(question) return sound(question.topic_main) or given(question.music_file) or given(question.topic_voice) end

local function showPicture(node, path, url)
  Node.show(node, path, url ~= nil)
  if url then QuestionFiles.show(Node.find(node, path), url) end
end

-- Many options stand in two columns. They and pictures get the room of a picture that the question lacks; its words get the rest,
-- clear of the speaker.
local function makeRoom(node, options, hasPicture, hasSound)
  local hasPictures, isMany = false, #options > usualOptions
  for _, option in ipairs(options) do hasPictures = hasPictures or picture(option) ~= nil end
  local more = (hasPictures or isMany) and not hasPicture and 200 or 0
  Node.size(Node.find(node, 'Question'), 690, 440 - more)
  local isNarrow = hasSound and not hasPicture
  Node.size(Node.find(node, 'Question/Topic'), isNarrow and 490 or 600, hasPicture and 110 or 368 - more)
  Node.place(Node.find(node, 'Question/Topic'), isNarrow and -55 or 0, -36)
  Node.size(Node.find(node, 'Options'), 660, 500 + more)
  Node.place(Node.find(node, 'Options'), 0, more - 596)
  local rows = isMany and math.ceil(#options / 2) or #options
  local height = (500 + more - gap * (rows - 1)) / math.max(1, rows)
  Node.cells(node, 'Options', isMany and 323 or 620, math.min(hasPictures and 170 or 110, height))
end

-- Several pictures stand side by side, and all clear of the speaker.
local function showPictures(node, question)
  local pictures = {}
  for _, url in ipairs({ picture(question.topic_main) or false, given(question.music_img) or false, given(question.music_img1) or false }) do
    if url then table.insert(pictures, url) end
  end
  local count = #pictures
  local width = count < 2 and 420 or ((soundOf(question) and 532 or 628) - 12 * (count - 1)) / count
  for i, path in ipairs({ 'Question/Picture', 'Question/Picture1', 'Question/Picture2' }) do
    showPicture(node, path, pictures[i])
    Node.size(Node.find(node, path), width, 220)
    Node.place(Node.find(node, path), count > 1 and (i - 0.5) * width + (i - 1) * 12 - 314 or 0, -50)
  end
  return #pictures > 0
end

local function showQuestion(node, question, choose)
  local topic, options = question.topic_main, question.options or {}
  Node.text(node, 'Question/Topic', isAddress(topic) and '' or topic)
  Node.show(node, 'Question/Listen', soundOf(question) ~= nil)
  Node.text(node, 'Detail', '')
  Node.show(node, 'Next', false)
  makeRoom(node, options, showPictures(node, question), soundOf(question) ~= nil)
  for i, option in ipairs(options) do
    local path = 'Options/Option' .. i
    if not Node.find(node, path) then Node.rename(Node.copy(Node.find(node, 'Options/Option1')), 'Option' .. i) end
    Node.color(node, path, '#FFFFFF')
    Node.text(node, path .. '/Text', not isAddress(option) and tostring(option) or sound(option) and tostring(i) or '')
    showPicture(node, path .. '/Picture', picture(option))
    Node.show(node, path .. '/Speaker', sound(option) ~= nil)
    Node.clicked(node, path .. '/Speaker', function() QuestionFiles.play(option) end)
    Node.clicked(node, path, function() choose(i) end)
  end
  local i = 1
  while Node.find(node, 'Options/Option' .. i) do
    Node.show(node, 'Options/Option' .. i, i <= #options)
    i = i + 1
  end
end

function bank.open(node)
  local data = (App.json(QuestionBankScene.questionString) or {}).data or {}
  local questions = data.mock_material or data
  local at, right, question, isAnswered = 0, 0, nil, false

  local function choose(option)
    if isAnswered or not question then return end
    isAnswered = true
    local function isRight(i) return QuestionFiles.isRight(i, math.floor(tonumber(question.answer) or 0) + 1, question.options) end
    local isAnswer = isRight(option)
    if isAnswer then right = right + 1 end
    Sound.play(isAnswer and 'right' or 'wrong')
    Node.color(node, 'Options/Option' .. option, isAnswer and '#B8F0D4' or '#FFC9C9')
    for i = 1, isAnswer and 0 or #question.options do
      if isRight(i) then Node.color(node, 'Options/Option' .. i, '#B8F0D4') end
    end
    Node.text(node, 'Detail', (question.answer_detail or {}).text or '')
    Node.text(node, 'Next/Text', at < #questions and '下一题' or '做完了')
    Node.show(node, 'Next', true)
  end

  local function goOn()
    -- Its sound belongs to the question before.
    QuestionFiles.stop()
    at = at + 1
    if at <= #questions then
      question, isAnswered = questions[at].data or {}, false
      Node.text(node, 'Count/Value', at .. '/' .. #questions)
      return showQuestion(node, question, choose)
    end
    local words = #questions == 0 and '这里还没有题目。' or '一共 ' .. #questions .. ' 题，答对了 ' .. right .. ' 题。'
    local face = right > 0 and 'cheer' or 'thinking'
    require('UI.Panels').ShowPanel('DialogPanel', nil, { '做完啦！', words, '好了', nil, function() Screen.back() end, face = face })
  end

  Node.clicked(node, 'Question/Listen', function() QuestionFiles.play(soundOf(question)) end)
  Node.clicked(node, 'Next', goOn)
  Node.clicked(node, 'Back', function()
    QuestionFiles.stop()
    Screen.back()
  end)
  goOn()
end

return bank
