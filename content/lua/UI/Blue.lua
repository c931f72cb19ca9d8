-- Looks for the ukulele whose frets light up, and connects the one that is tapped.
local blue = { template = 'Prefabs/Panels/Blue' }

local rowHeight = 108
-- The panel whose search runs. One that goes leaves alone what the next has begun.
local searching

function blue.open(node)
  local link = BLEHelper.instance
  local content = Node.find(node, 'View/List/Viewport/Content')
  local rows, count, chosen = {}, 0, nil

  local function tell(state, face, label, action)
    Node.text(node, 'View/State', state)
    Node.picture(node, 'View/Zaze', count == 0 and 'mascot-' .. face or '')
    Node.text(node, 'View/Action/Text', label)
    Node.clicked(node, 'View/Action', function()
      Sound.play('tap')
      action()
    end)
  end

  local function search()
    Node.clear(content)
    rows, count, chosen = {}, 0, nil
    searching = node
    tell('正在寻找……请打开尤克里里的电源。', 'listen', '重新寻找', search)
    link:StopScan()
    link:Initialize()
  end

  local function disconnect()
    chosen = nil
    link:TurnOffAllLight()
    link:DisconnectAll()
    search()
  end

  local function tellConnected(battery)
    tell('连好啦！' .. (battery and '电量 ' .. battery or ''), 'cheer', '断开连接', disconnect)
  end

  local function reset(row)
    row.GuitarData.conectState = GuitarItemData.Apart
    row:Refresh(row.GuitarData)
  end

  local function addRow(device)
    if rows[device.Address] then return end
    local data = GuitarItemData(device.Name)
    data.device = device
    local item = Node.create(data.itemPath, content)
    local row = item:Get(BlueGuitarItem)
    row:Refresh(data)
    Node.placeTop(item, 0, -count * rowHeight - 8)
    rows[device.Address], count = row, count + 1
    Node.size(content, 580, count * rowHeight + 8)
    Node.clicked(item, 'Image', function()
      if row == chosen then return end
      Sound.play('tap')
      if chosen then reset(chosen) end
      chosen = row
      row:Connecting()
      tell('正在连接……', 'listen', '取消', disconnect)
      link:ConnectToDevice(device)
    end)
    if not chosen then tell('找到啦！点一下它的名字就能连上。', 'happy', '重新寻找', search) end
    return row
  end

  local function switchOn()
    NativeBridgeHelper.enableBluetooth()
    search()
  end

  local listeners = {
    onInitialize = function() link:StartScan() end,
    onInitializeErr = function() tell('蓝牙没有打开，或者这台电脑没有蓝牙。\n不连接也可以继续学习。', 'thinking', '打开蓝牙', switchOn) end,
    onDeviceDiscoved = addRow,
    onBatteryLevelUpdate = tellConnected,
    onDeviceConnected = function(device)
      chosen = rows[device.Address] or addRow(device)
      chosen:Succeed(false)
      link:TurnOnAILight(false)
      Sound.play('right')
      tellConnected()
    end,
    onDeviceConnectFailed = function()
      if not chosen then return end
      reset(chosen)
      chosen = nil
      tell('没有连上，请再点一次它的名字。', 'sad', '重新寻找', search)
      -- The system forgets what it no longer hears.
      searching = node
      link:StartScan()
    end,
  }
  for event, listener in pairs(listeners) do link['add_' .. event](link, listener) end

  -- Also when the panel goes with its screen.
  Behaviour.add(node, {
    OnDestroy = function()
      if not Node.isAlive(link.Object) then return end
      for event, listener in pairs(listeners) do link['remove_' .. event](link, listener) end
      if searching == node then link:StopScan() end
    end,
  })

  if link.isConnected then
    chosen = addRow(link.connectedDevice)
    chosen:Succeed(true)
    tellConnected()
    link:SendReadBattery()
  else
    search()
  end
  Node.clicked(node, 'View/Close', function()
    Sound.play('close')
    require('UI.Panels').close(node)
  end)
  Node.arrive(node, 'View')
end

return blue
