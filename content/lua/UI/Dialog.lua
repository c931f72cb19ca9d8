-- A question with two answers, or a message with one. Data: 1 title, 2 text, 3 right button, 4 left button,
-- 5 what hears the answer: 1 for the right button, 2 for the left one.
local dialog = { template = 'Prefabs/Panels/Dialog' }

function dialog.open(node, data, name)
  local answer = data[5] or data.call
  Node.text(node, 'View/Title', data[1] or data.title or '小提示')
  Node.text(node, 'View/Content', data[2] or data.content or '')

  local hasTwo = data[3] and data[4] and true or false
  Node.show(node, 'View/Left', hasTwo)
  Node.show(node, 'View/Right', hasTwo)
  Node.show(node, 'View/Only', not hasTwo)
  Node.text(node, 'View/Left/Text', data[4] or '')
  Node.text(node, 'View/Right/Text', data[3] or '')
  Node.text(node, 'View/Only/Text', data[3] or data[4] or '知道了')

  local function choose(index)
    Sound.play('tap')
    -- Who asked closes the dialog; nobody else would.
    if answer then answer(index) end
    require('UI.Panels').ClosePanel(name)
  end
  Node.clicked(node, 'View/Right', function() choose(1) end)
  Node.clicked(node, 'View/Only', function() choose(1) end)
  Node.clicked(node, 'View/Left', function() choose(2) end)
  Node.arrive(node, 'View')
end

return dialog
