-- Asks whether to leave a lesson that is not done. Data: 1 what hears the answer: 1 leave, 2 stay and play on.
local dialog = require 'UI.Dialog'
local leave = { template = dialog.template }

function leave.open(node, data, name)
  dialog.open(node, { '要离开了吗？', '还没有学完哦。离开以后，下次可以接着学。', '继续学习', '离开', function(index) data[1](index == 1 and 2 or 1) end }, name)
end

return leave
