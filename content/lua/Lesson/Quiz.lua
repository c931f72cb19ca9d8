-- Draws the questions of a quiz one by one and judges the answers.
-- A quiz: { questions = { { text, sound, picture, options = { { text, picture, sound } ... }, answer = 1 } ... } }
-- Pictures have short names or addresses. Others write "question" and "item" for the lists, and "url" for a picture or a sound.
local quiz = {}

local node, state

local usualOptions = 4
local sounds = { mp3 = true, wav = true, m4a = true, aac = true, ogg = true }

local praise = { '答对啦！', '真棒！', '太好了！', '你真会听！' }

function quiz.isSound(url) return sounds[(url:gsub('%?.*', ''):match('%.(%w+)%s*$') or ''):lower()] end

local function read(entry)
  local url = entry.url ~= '' and entry.url or nil
  local isSound = url and quiz.isSound(url)
  return {
    id = entry.id, text = entry.text and tostring(entry.text), answer = tonumber(entry.answer),
    picture = entry.picture or not isSound and url or nil, sound = entry.sound or isSound and url or nil,
  }
end

local function readAll(data)
  local questions = {}
  for i, entry in ipairs(data.questions or data.question or {}) do
    questions[i] = read(entry)
    questions[i].options = {}
    for j, option in ipairs(entry.options or entry.item or {}) do questions[i].options[j] = read(option) end
  end
  return questions
end

function quiz.isAddress(text) return text ~= nil and tostring(text):find('^%s*http') ~= nil end

local function showPicture(place, path, picture)
  if quiz.isAddress(picture) then Lesson.show(Node.find(place, path), picture)
  else Node.picture(place, path, picture) end
end

-- The first is in the template, all others are its copies.
local function part(path, i)
  local found = Node.find(node, path .. i)
  if not found then
    found = Node.copy(Node.find(node, path .. 1))
    Node.rename(found, path:match('%a+$') .. i)
  end
  return found
end

local function say(sound)
  if not sound then return end
  Lesson.play(sound)
  state.isHeard = true
end

-- A question's sound ends with it.
local function hush()
  if not (state and state.isHeard) then return end
  state.isHeard = false
  Lesson.stop()
end

local function finish()
  hush()
  local tries = state.tries
  local stars = tries == 0 and 3 or tries <= 2 and 2 or 1
  local count = #state.questions
  local score = math.max(0, math.floor(100 * count / (count + tries) + 0.5))
  local answers = {}
  for i, chosen in ipairs(state.chosen) do answers[i] = string.format('{"question":%d,"chosen":[%s]}', i, table.concat(chosen, ',')) end
  local onResult = state.onResult
  state.onAnswers('[' .. table.concat(answers, ',') .. ']')
  onResult { status = 0, score = score, getStar = stars, integral = stars, level = 4 - stars, passCut = count, allCut = count, jsonData = string.format('{"wrong":%d}', tries) }
end

local showQuestion

local function isRight(question, index)
  local texts, pictures, sounds = {}, {}, {}
  for i, option in ipairs(question.options) do
    texts[i], pictures[i], sounds[i] = option.text or '', option.picture or '', option.sound or ''
  end
  return Lesson.isRight(index, question.answer, texts, pictures, sounds)
end

local function choose(card, index)
  if state.isWaiting then return end
  local question = state.questions[state.index]
  local isAnswer = isRight(question, index)
  state.chosen[state.index] = state.chosen[state.index] or {}
  table.insert(state.chosen[state.index], index)
  state.onChoice(tostring(question.id or state.index), { index }, isAnswer and 1 or 0)
  if not isAnswer then
    state.tries = state.tries + 1
    Sound.play('wrong')
    Node.shake(card)
    Node.picture(node, 'Zaze', 'mascot-thinking')
    Node.text(node, 'Say/Text', '再想一想！')
    return
  end
  state.isWaiting = true
  Sound.play('right')
  Node.hop(card)
  Node.show(card, 'Right', true)
  Node.picture(node, 'Zaze', 'mascot-cheer')
  Node.text(node, 'Say/Text', praise[(state.index - 1) % #praise + 1])
  Node.show(node, 'Steps/Step' .. state.index .. '/Full', true)
  local mine = state
  App.after(1.2, function()
    if state ~= mine or not Node.isAlive(node) then return end
    state.index = state.index + 1
    if state.index > #state.questions then finish() else showQuestion() end
  end)
end

-- One by address fills the card above its words and its speaker; the program's own are small.
local function placeParts(card, option, words)
  local hasSound, isFetched = option.sound ~= nil, quiz.isAddress(option.picture)
  local picture, text, speaker = Node.find(card, 'Picture'), Node.find(card, 'Text'), Node.find(card, 'Speaker')
  local foot = hasSound and 106 or words ~= '' and 70 or 14
  Node.size(picture, isFetched and 188 or 96, isFetched and 206 - foot or 96)
  Node.place(picture, 0, isFetched and foot / 2 - 5 or 26)
  local isBeside = isFetched and hasSound
  Node.size(text, isBeside and 96 or 190, (option.picture or hasSound) and 60 or 200)
  Node.place(text, isBeside and 46 or 0, isBeside and 18 or 8)
  Node.place(speaker, isBeside and -50 or option.picture and -60 or 0, isBeside and -56 or option.picture and 66 or 26)
end

local function showOption(card, option, number, chosen)
  local hasSound = option.sound ~= nil
  local words = option.text or hasSound and tostring(number) or ''
  Node.show(card, 'Right', false)
  showPicture(card, 'Picture', option.picture)
  Node.text(card, 'Text', words)
  Node.show(card, 'Speaker', hasSound)
  placeParts(card, option, words)
  Node.clicked(card, 'Speaker', function() say(option.sound) end)
  Node.clicked(card, '', chosen)
end

-- Many options, or a picture beside them, take the whole width, and many a second row.
local function makeRoom(question)
  local hasPicture, isMany = question.picture ~= nil, #question.options > usualOptions
  local width, height = (hasPicture or isMany) and 1254 or 980, isMany and 310 or 220
  local panel, options = Node.find(node, 'Panel'), Node.find(node, 'Panel/Options')
  Node.size(panel, width, height + 190)
  Node.place(panel, 0, 170 - height / 2)
  Node.size(options, width - (hasPicture and 380 or 60), height)
  Node.place(options, hasPicture and 160 or 0, 42 + height / 2)
  Node.size(Node.find(panel, 'Picture'), 300, height)
  Node.place(Node.find(node, 'Say'), -60, isMany and 50 or 90)
  Node.size(Node.find(node, 'Zaze'), isMany and 124 or 190, isMany and 130 or 200)
  showPicture(node, 'Panel/Picture', question.picture)
end

function showQuestion()
  local question = state.questions[state.index]
  hush()
  state.isWaiting = false
  Node.text(node, 'Panel/Question', question.text)
  Node.text(node, 'Say/Text', question.sound and '听一听，选一个。' or '你选哪一个？')
  Node.picture(node, 'Zaze', question.sound and 'mascot-listen' or 'mascot-idle')
  Node.show(node, 'Panel/Speaker', question.sound ~= nil)
  Node.clicked(node, 'Panel/Speaker', function() say(question.sound) end)
  makeRoom(question)
  for i = 1, math.max(#question.options, state.mostOptions) do
    local card, option = part('Panel/Options/Option', i), question.options[i]
    Node.show(card, '', option ~= nil)
    if option then showOption(card, option, i, function() choose(card, i) end) end
  end
  state.mostOptions = math.max(#question.options, state.mostOptions)
  Node.arrive(node, 'Panel')
  local mine = state
  App.after(0.4, function() if state == mine then say(question.sound) end end)
end

function quiz.Init(parent, text, onAnswers, onClose, onChoice, onResult)
  quiz.Close()
  local data = App.json(text) or {}
  local questions = readAll(data)
  -- What asks nothing has no result either.
  if #questions == 0 then return end
  questions[1].sound = questions[1].sound or data.tip_audio_url ~= '' and data.tip_audio_url or nil
  state = { questions = questions, index = 1, tries = 0, mostOptions = 1, chosen = {}, onAnswers = onAnswers, onChoice = onChoice, onResult = onResult }
  node = Node.create('Prefabs/Panels/Quiz', parent)
  Node.rename(node, 'Quiz')
  for i = 1, #questions do part('Steps/Step', i) end
  showQuestion()
end

function quiz.Close()
  hush()
  if node and Node.isAlive(node) then Node.destroy(node) end
  node, state = nil, nil
end

return quiz
