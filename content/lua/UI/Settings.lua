-- Eye protection, the checks of the devices, the place and the terms.
local panels = require 'UI.Panels'
local settings = { template = 'Prefabs/Panels/Settings' }
local page

Event.on('OnLocation', function(city)
  if Node.isAlive(page) then Node.text(page, 'View/Place/Value', city ~= '' and city or '定位失败') end
end)

local function show()
  local delay = ApplicationData.Instance.android_audio_delay
  Node.find(page, 'View/Eyes/Switch'):Get(Toggle).IsOn = SafeEyeUtil.Instance.isOn
  Node.text(page, 'View/Delay/Value', delay < 0 and '还没有校准' or string.format('%.0f 毫秒', delay * 1000))
end

local function onTap(path, action)
  Node.clicked(page, 'View/' .. path, function()
    Sound.play('tap')
    action()
  end)
end

function settings.open(node)
  page = node
  onTap('Eyes', function()
    local eyes = SafeEyeUtil.Instance
    if eyes.isOn then eyes:turnOff() else eyes:turnOn() end
    show()
  end)
  onTap('Delay', function() panels.ShowPanel('TestAudioDelayPanel') end)
  onTap('Check', function() panels.ShowPanel('ExamEnvironmentTestPanel') end)
  onTap('Blue', function() panels.ShowPanel('BluePanel') end)
  onTap('Place', function()
    if Node.find(node, 'View/Place/Value'):Get(Text).Value == '正在定位……' then return end
    Node.text(node, 'View/Place/Value', '正在定位……')
    Event.send('StartGetGPS')
  end)
  for _, link in ipairs { 'userServerText', 'privaceText' } do
    onTap(link, function() MobileAgreementPanel.OnHrefItemClick(link) end)
  end
  onTap('Close', function() panels.close(node) end)

  AudioDelayTestCallback.instance.delayTimeCallback = function()
    if Node.isAlive(page) then show() end
  end
  Node.text(node, 'View/Place/Value', '点一下来定位')
  if User.isLogin() then Event.send('GetLocation') end
  show()
  Node.arrive(node, 'View')
end

return settings
