/*
 * Joins the lines of two consent texts with newlines, once, when the type is initialized. Both
 * take in the shared Thanks, Policy and Consent constants, so an edit to one of these reaches
 * both. First also lists the permissions that the app may ask for, which Changed leaves out.
 */
namespace CSAppScripts;

/// <summary>What the classroom editions ask consent for, whatever the service says.</summary>
static class ClassroomTerms
{
    const string Thanks = "感谢您信任并使用Pelloran教室的产品和服务。";
    const string Policy = "Pelloran教室会通过《隐私政策》帮助您了解我们收集、使用、存储个人信息的情况，以及您享有的相关权利。";
    const string Consent = "点击【同意】，表示您已阅读并同意相关协议条款，Pelloran教室将尽全力保障您的合法权益并继续为您提供优质的产品和服务。";

    public static readonly string First = string.Join(
        '\n',
        Thanks,
        "我们根据最新的法律法规、监管政策要求，特向您推送本提示消息，请您仔细阅读并充分理解<color=#FF8030>《用户协议》</color>和<color=#FF8030>《隐私政策》</color>。",
        Policy,
        Consent,
        "在使用过程中，Pelloran教室将可能申请并使用到以下权限：",
        "存储/摄像头/相册/录屏权限：课程学习中，缓存课件，完成作品的提交和上传，得到针对性点评，需要获取权限。",
        "麦克风权限：通过麦克风，完成演奏、演唱互动，实时反馈，更好进行学习，需要获取权限。",
        "未经您的授权，我们不会与任何第三方共享或者提供您的信息，为方便您查阅，可在登录APP后，找到“我的-设置”中查看完整版隐私政策内容。");

    public static readonly string Changed = string.Join(
        '\n',
        Thanks,
        "我们根据最新的法律法规、监管政策要求，更新了<color=#FF8030>《用户协议》</color>和<color=#FF8030>《隐私政策》</color>。特向您推送本提示，请您仔细阅读并充分理解。",
        Policy,
        Consent);
}
