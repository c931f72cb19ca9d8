-- The start of all scripts: gives the program its panels and shows the menu.
Log, LogError = App.log, App.logError

-- Tables that screens of the program look into.
Global = { isSpecialLessonOrUser = false, isLevelExamBack = false, isNeedLevelRefrushData = false, practiceData = { currentIndex = 0, isCanNext = false } }
PlayVideoPanel = { Stop = function() end }
-- The lesson player leaves by itself; the menu is drawn anew with what was learned.
CourseSecondPl = { LessonComplete = function() Event.send('RefreshLoginStatus') end }
AnswerModule = require 'Lesson.Quiz'

local panels = require 'UI.Panels'
App.useUI(panels)
App.useCoupons { SetOnBackSceneCall = function() App.toast('你得到了一张优惠券！') end }

-- Its first use brings the veil back.
local _ = SafeEyeUtil.Instance

require('Menu.Home').open()
if MobileAgreementPanel.CheckPrivacyPolicykUpdate() or MobileAgreementPanel.CheckServiceAgreement() then panels.ShowPanel('MobileAgreementPanel') end
Event.send('OnStartApp')
