-- Draws the questions of a quiz one by one and judges the answers.
-- A quiz: { questions = { { text, sound, picture, options = { { text, picture, sound } ... }, answer = 1 } ... } }
local quiz = {}

local node, state

local praise = { '答对啦！', '真棒！', '太好了！', '你真会听！' }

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
  onResult { status = 0, score = score, getStar = stars, level = 4 - stars, passCut = count, allCut = count, jsonData = string.format('{"wrong":%d}', tries) }
end

local showQuestion

local function choose(card, index)
  if state.isWaiting then return end
  local question = state.questions[state.index]
  state.chosen[state.index] = state.chosen[state.index] or {}
  table.insert(state.chosen[state.index], index)
  state.onChoice(tostring(question.id or state.index), { index }, index == question.answer and 1 or 0)
  if index ~= question.answer then
    state.tries = state.tries + 1
    Sound.play('wrong')
    Node.shake(card)
    Node.picture(node, 'Zaze', 'mascot-thinking')
    Node.text(node, 'Say/Text', '再想一想？')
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

function showQuestion()
  local question = state.questions[state.index]
  hush()
  state.isWaiting = false
  Node.text(node, 'Panel/Question', question.text)
  Node.text(node, 'Say/Text', question.sound and '听一听，选一个。' or '你选哪一个？')
  Node.picture(node, 'Zaze', question.sound and 'mascot-listen' or 'mascot-idle')
  Node.show(node, 'Panel/Speaker', question.sound ~= nil)
  Node.clicked(node, 'Panel/Speaker', function() say(question.sound) end)
  for i = 1, 4 do
    local card, option = Node.find(node, 'Panel/Options/Option' .. i), question.options[i]
    Node.show(card, '', option ~= nil)
    if option then
      Node.show(card, 'Right', false)
      Node.picture(card, 'Picture', option.picture)
      Node.text(card, 'Text', option.text)
      Node.clicked(card, '', function() choose(card, i) end)
    end
  end
  Node.arrive(node, 'Panel')
  local mine = state
  App.after(0.4, function() if state == mine then say(question.sound) end end)
end

function quiz.Init(parent, text, onAnswers, onClose, onChoice, onResult)
  quiz.Close()
  local data = App.json(text) or {}
  -- What asks nothing has no result either.
  if #(data.questions or {}) == 0 then return end
  state = { questions = data.questions, index = 1, tries = 0, chosen = {}, onAnswers = onAnswers, onChoice = onChoice, onResult = onResult }
  node = Node.create('Prefabs/Panels/Quiz', parent)
  Node.rename(node, 'Quiz')
  for i = 1, 5 do
    Node.show(node, 'Steps/Step' .. i, i <= #state.questions)
    Node.show(node, 'Steps/Step' .. i .. '/Full', false)
  end
  showQuestion()
end

function quiz.Close()
  hush()
  if node and Node.isAlive(node) then Node.destroy(node) end
  node, state = nil, nil
end

return quiz
