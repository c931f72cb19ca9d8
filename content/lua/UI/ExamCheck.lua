-- The check before an exam, on a lying screen.
local check = { template = 'Prefabs/Panels/ExamCheck' }

function check.open()
  local wasUpright = Screen.isUpright()
  ScreenResolution.setOrientation(false)
  return function() ScreenResolution.setOrientation(wasUpright) end
end

return check
