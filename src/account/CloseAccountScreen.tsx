import { navigation } from '../common/navigation.ts';
import { useIsOnTop } from '../common/screen.ts';
import { device } from '../platform/device.ts';
import { AccountForm, FormButton, Heading, Note } from './AccountForm.tsx';
import { askAuthWays, chooseProof } from './closure.ts';

/** What closing an account means. */
export function CloseAccountScreen() {
  const isOnTop = useIsOnTop();

  async function goOn() {
    const ways = await askAuthWays();
    if (isOnTop()) navigation.navigate('VerifyClose', chooseProof(ways, device));
  }

  return (
    <AccountForm>
      <Heading>注销账号</Heading>
      <Note>
        *注销账号是不可恢复的操作，成功注销后，你将无法再使用本账号，或找回你通过本账号绑定的任何内容和信息（即使你使用相同的手机号再次注册并使用Volmera）。
      </Note>
      <Note>
        *注销账号后，本账号内所创建的模型将无法找回，如有需要，请提前导出进行保存，导出模型操作需前往浏览器端Volmera进行。
      </Note>
      <FormButton name="我了解风险，继续" onPress={goOn} />
    </AccountForm>
  );
}
