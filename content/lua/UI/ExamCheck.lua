-- The check before an exam, on a lying screen. Data: onOver and onBack hear how it ended.
local check = { template = 'Prefabs/Panels/ExamCheck' }

function check.open(node, data)
  local wasUpright = Screen.isUpright()
  ExamEnvironmentTestPanel.onEnvironmentTestOverCall = data.onOver
  ExamEnvironmentTestPanel.onEnvironmentTestBackCall = data.onBack
  ScreenResolution.setOrientation(false)
  return function() ScreenResolution.setOrientation(wasUpright) end
end

return check
