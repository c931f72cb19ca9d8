-- A question with two answers, or a message with one. Data: 1 title, 2 text, 3 right button, 4 left button,
-- 5 what hears the answer: 1 for the right button, 2 for the left one.
-- leave and askToLeave are for the back arrow after a result.
-- With 8 = '1' the left button offers a new login and answers 3, and the dialog stays until the program closes it.
local dialog = { template = 'Prefabs/Panels/Dialog' }

local function call(action, ...)
  if action then action(...) end
end

-- Panels whose data has another shape, told as a dialog.
local shapes = {
  -- 1 hears 2 for "go on" and 1 for "leave".
  CourseNotCompleteTipPanel = function(d)
    return { '要离开了吗？', '还没有学完哦。离开以后，下次可以接着学。', '继续学习', '离开', function(i) call(d[1], i == 1 and 2 or 1) end }
  end,
  RecordTipPanel = function(d)
    -- On a stage the left button leaves. Elsewhere the song begins, unfilmed.
    local no = d.show_type == 0 and '再想想' or '先不拍'
    return { '要拍视频吗？', '把你的演奏拍下来，放给家人看！', '开始拍', no, function(i) call(i == 1 and d.onRecordBeginCall or d.onThinkAgainCall) end }
  end,
  VideoCaptureResultPanel = function(d)
    return { '录好啦！', '要保存这一次的演奏吗？', '保存', '重新录', function(i) call(i == 1 and d[4] or d[1]) end }
  end,
  NoRecordedTipPanel = function(d)
    return { '没有录下来', '这一次的视频没有录成功，回去再试一次吧。', '返回', nil, function() call(d.backClick) end, face = 'sad' }
  end,
  LevelExaminationTipPanel = function(d)
    return { '评测要开始啦', '找一个安静的地方，一关一关地做完。', '开始', nil, function() call(d.endAct) end, face = 'happy' }
  end,
  LevelExaminationCompletePanel = function(d)
    return { '评测完成！', (d.sub_name or '') .. '全部做完啦。', '领奖杯', nil, function() call(d.endCallback, d.sub_name or '') end, face = 'cheer' }
  end,
  MedalDialogPanel = function(d)
    return { '得到一枚奖章！', '你真了不起！', '收下', nil, function() call(d[2]) end, face = 'cheer', picture = d[3] }
  end,
  MyCouponPanel = function(d)
    local function copy(i) if i == 1 then App.copy(d.value) end end
    if not d.value then return { '我的优惠券', '还没有优惠券。' } end
    return { '我的优惠券', '优惠券 ' .. d.value, '复制', '知道了', copy, face = 'cheer' }
  end,
  -- The value is the teacher.
  GetHelpPanel = function(d)
    local teacher = d.value
    local name = teacher and teacher.nickname or ''
    local function ask(i) if i == 1 and teacher then NativeBridgeHelper.OpenChatWithUID(teacher.uid) end end
    return { '需要帮忙吗？', '有不明白的地方，可以问问' .. (name ~= '' and name or '老师') .. '。', '问老师', '再试试', ask }
  end,
  IntegralTipPanel = function(d)
    return { '得到Quillo币 ' .. (d[1] or ''), '一共有 ' .. (d[2] or 0) .. ' 个', '收下', nil, face = 'cheer' }
  end,
  ShareWXPanel = function(d)
    return { d.title ~= '' and d.title or '分享给家人', d.content, '复制链接', '以后再说', function(i)
      if i == 1 then
        App.copy(d.link or '')
        App.toast(App.isLocalService() and '链接只有这台电脑能打开，视频请先保存再发' or '链接已复制，粘贴到聊天里就能发出去')
      end
      -- d.call says that it was shared, which nobody knows yet.
      call(d.cancle)
    end, face = 'happy' }
  end,
}

-- The end of a practice counts in place of a title: 1 for done, 2 for not.
local ends = { { '完成啦！', 'cheer' }, { '再试一次吧！', 'thinking' } }

function dialog.open(node, data, name)
  if shapes[name] then data = shapes[name](data) end
  local ending = ends[data[1]]
  Node.text(node, 'View/Title', ending and ending[1] or data[1] or data.title or '小提示')
  Node.text(node, 'View/Content', data[2] or data.content or '')
  Node.picture(node, 'View/Zaze', 'mascot-' .. (ending and ending[2] or data.face or 'thinking'))
  if (data.picture or '') ~= '' then Lesson.exchange(Node.find(node, 'View/Zaze'), data.picture) end

  local offersLogin = data[8] == '1'
  local left = offersLogin and '重新登录' or data[4]
  local hasTwo = data[3] and left and true or false
  Node.show(node, 'View/Left', hasTwo)
  Node.show(node, 'View/Right', hasTwo)
  Node.show(node, 'View/Only', not hasTwo)
  Node.text(node, 'View/Left/Text', left or '')
  Node.text(node, 'View/Right/Text', data[3] or '')
  Node.text(node, 'View/Only/Text', data[3] or data[4] or '知道了')

  local isAnswered = false
  local function choose(index)
    if isAnswered then return end
    isAnswered = not offersLogin
    Sound.play('tap')
    call(data[5], index)
    if offersLogin then return end
    require('UI.Panels').close(node)
  end
  require('UI.Panels').arrow(node, data, function(leave)
    if isAnswered then return end
    isAnswered = true
    Sound.play('tap')
    require('UI.Panels').close(node)
    leave()
  end)
  local clicked = ending and require('UI.Panels').patient(node) or function(button, act) Node.clicked(node, 'View/' .. button, act) end
  clicked('Right', function() choose(1) end)
  clicked('Only', function() choose(1) end)
  clicked('Left', function() choose(offersLogin and 3 or 2) end)
  Node.arrive(node, 'View')
end

return dialog
