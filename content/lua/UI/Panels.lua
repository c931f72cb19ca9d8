-- Opens the panels that the program asks for by name, one above the other.
local panels = {}

-- The script that draws each panel. A name that is missing here is an error.
local kinds = {
  BluePanel = 'UI.Blue',
  SettingsPanel = 'UI.Settings', MobileAgreementPanel = 'UI.Agreement', TestAudioDelayPanel = 'UI.AudioDelay', ExamEnvironmentTestPanel = 'UI.ExamCheck',
  DialogPanel = 'UI.Dialog', PianoClassDialogPanel = 'UI.Dialog', LiteracyClassResultPanel = 'UI.Dialog', MedalDialogPanel = 'UI.Dialog',
  CourseNotCompleteTipPanel = 'UI.Dialog', RecordTipPanel = 'UI.Dialog', VideoCaptureResultPanel = 'UI.Dialog', IntegralTipPanel = 'UI.Dialog',
  NoRecordedTipPanel = 'UI.Dialog', MyCouponPanel = 'UI.Dialog', GetHelpPanel = 'UI.Dialog', PracticeMenuPanel = 'UI.PracticeMenu',
  LoginPanel = 'UI.Login', PlayVideoPanel = 'UI.Video', ShareWXPanel = 'UI.Share', SharePanel = 'UI.SharePlaces',
  LessonCompleteNewPanel = 'UI.Result', LessonCompleteNewPanel2 = 'UI.Result', LiveLessonCompletePanel = 'UI.Result',
  LessonCompleteNewPanel3 = 'UI.ScoreResult',
  NewResultRankPanel = 'UI.Rank', PianoResultRankPanel = 'UI.Review', ResultRankPanel = 'UI.Rank', NewUIResultRankPanel = 'UI.Rank',
  ChallengeResultPanel = 'UI.Challenge', ChallengeResultPanel22 = 'UI.Challenge', QuestionBankNewPanel = 'UI.QuestionBank',
  ORGEvaluatePanel = 'UI.Evaluate', ORGDialogPanel = 'UI.Dialog', DiplomaPanel = 'UI.Diploma',
  LevelExaminationTipPanel = 'UI.Dialog', LevelExaminationCompletePanel = 'UI.Dialog',
}

local stack = {}

local function position(name)
  for i = #stack, 1, -1 do
    if not name or stack[i].name == name then return i end
  end
end

-- What went with its screen is no longer open.
local function forgetGone()
  for i = #stack, 1, -1 do
    if not Node.isAlive(stack[i].node) then table.remove(stack, i) end
  end
end

local function close(i)
  local panel = table.remove(stack, i)
  if panel.closed then panel.closed() end
  Node.destroy(panel.node)
end

function panels.ShowPanel(name, parent, data)
  local kind = require(kinds[name] or error('No script draws the panel ' .. tostring(name) .. '.'))
  forgetGone()
  -- The question about a lost login comes over another one, which may be the only way on.
  local old = not (type(data) == 'table' and data[8] == '1') and position(name)
  if old then close(old) end
  local node = Node.create(kind.template, Screen.canvas())
  Node.rename(node, name)
  Node.toFront(node)
  local panel = { name = name, node = node, gameObject = node }
  table.insert(stack, panel)
  panel.closed = kind.open(node, type(data) == 'table' and data or { value = data }, name)
  return panel
end

-- This very panel: by now another one may be open under its name.
function panels.close(node)
  forgetGone()
  for i = #stack, 1, -1 do
    if stack[i].node == node then return close(i) end
  end
end

function panels.ClosePanel(name)
  forgetGone()
  local i = position(name)
  if i then close(i) end
end

-- Without a name the top one. Answers whether there was one.
function panels.PopStackLayer(name)
  forgetGone()
  local i = position(name)
  if i then close(i) end
  return i ~= nil
end

function panels.ClearAllStackLayer()
  forgetGone()
  while #stack > 0 do close(#stack) end
end

-- Down to the panel of that name.
function panels.JumpStackLayer(name)
  forgetGone()
  while position(name) and stack[#stack].name ~= name do close(#stack) end
end

-- The arrow above a result; the screen's own lies below the shade. data.leave ends the panel. data.askToLeave asks first, and the panel comes
-- back for who stays.
function panels.arrow(node, data, choose)
  Node.show(node, 'Leave', (data.leave or data.askToLeave) ~= nil)
  Node.clicked(node, 'Leave', function()
    if not data.askToLeave then return choose(data.leave) end
    Sound.play('tap')
    Node.show(node, '', false)
    data.askToLeave(function() Node.show(node, '', true) end)
  end)
end

-- Gives the buttons of a result their clicks. Small children tap on when the song is over: a button waits until they have stopped for a
-- moment, or have had time to see how it went.
function panels.patient(node)
  local taps = 0
  local function wait()
    taps = taps + 1
    local tap = taps
    App.after(0.6, function() if tap == taps then taps = 0 end end)
  end
  wait()
  App.after(1.5, function() taps = 0 end)
  return function(button, act)
    Node.clicked(node, 'View/' .. button, function() if taps > 0 then wait() else act() end end)
  end
end

panels.ShowView = panels.ShowPanel
panels.HideView = panels.ClosePanel

local waiting = { [2] = true, [5] = true }

function panels.ShowToast(toast)
  if waiting[toast.type] then App.wait(toast.data) else App.toast(toast.data, toast.time or 0) end
end

function panels.HideToast() App.waitEnd() end

return panels
