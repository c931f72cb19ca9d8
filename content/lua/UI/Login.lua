-- Signs a phone number in, or lets the child play as a guest.
local login = { template = 'Prefabs/Panels/Login' }

-- With an account, a guest's results and coins are kept. Only the sample service has one to lend; when it did not answer, it is asked again.
function login.borrowAccount()
  if Store.get('guest') ~= '' and not User.isLogin() and App.isLocalService() then User.signInForTrial() end
end

function login.open(node, data, name)
  local close = function() require('UI.Panels').close(node) end
  if App.isLocalService() then Node.text(node, 'View/Code/Hint', '验证码（试用：1234）') end

  Node.clicked(node, 'View/Guest', function()
    Sound.play('tap')
    User.cancelSignIn()
    Store.set('guest', '1')
    close()
    login.borrowAccount()
  end)

  local isSending = false
  local function signIn()
    if isSending then return end
    Sound.play('tap')
    local phone, code = Node.input(node, 'View/Phone'), Node.input(node, 'View/Code')
    if #phone < 5 then return Node.text(node, 'View/Message', '请输入手机号') end
    if code == '' then return Node.text(node, 'View/Message', '请输入验证码') end
    Node.text(node, 'View/Message', '')
    -- The other button stays free: a slow service keeps nobody here.
    Node.text(node, 'View/SignIn/Text', '正在登录')
    isSending = true
    User.signIn(phone, code, function(isSignedIn, message)
      isSending = false
      if not isSignedIn then
        if not Node.isAlive(node) then return end
        Node.text(node, 'View/SignIn/Text', '登录')
        return Node.text(node, 'View/Message', message)
      end
      Store.set('guest', '')
      App.toast('你好，' .. User.name() .. '！')
      close()
    end)
  end
  Node.clicked(node, 'View/SignIn', signIn)
  for _, field in ipairs({ 'View/Phone', 'View/Code' }) do
    Node.written(node, field, function() Node.text(node, 'View/Message', '') end)
  end
  Node.submitted(node, 'View/Phone', function() Node.focus(node, 'View/Code') end)
  Node.submitted(node, 'View/Code', signIn)
  Node.arrive(node, 'View')
end

return login
