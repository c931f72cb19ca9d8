-- Signs a phone number in, or lets the child play as a guest.
local login = { template = 'Prefabs/Panels/Login' }

function login.open(node, data, name)
  local close = function() require('UI.Panels').close(node) end
  Node.setInput(node, 'View/Phone', User.phone())
  if App.isLocalService() then Node.text(node, 'View/Code/Hint', '验证码（试用：1234）') end

  Node.clicked(node, 'View/Guest', function()
    Sound.play('tap')
    Store.set('guest', '1')
    close()
    -- With an account, results and coins are kept. Only the sample service has one to lend.
    if App.isLocalService() then User.signInForTrial() end
  end)

  Node.clicked(node, 'View/SignIn', function()
    Sound.play('tap')
    local phone, code = Node.input(node, 'View/Phone'), Node.input(node, 'View/Code')
    if #phone < 5 then return Node.text(node, 'View/Message', '请输入手机号') end
    if code == '' then return Node.text(node, 'View/Message', '请输入验证码') end
    Node.text(node, 'View/Message', '')
    App.wait('正在登录')
    User.signIn(phone, code, function(isSignedIn, message)
      App.waitEnd()
      if not isSignedIn then
        if Node.isAlive(node) then Node.text(node, 'View/Message', message) end
        return
      end
      App.toast('你好，' .. User.name() .. '！')
      close()
    end)
  end)
  Node.arrive(node, 'View')
end

return login
