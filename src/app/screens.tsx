// What stands behind each route. Screens load when they are first opened.
import type { ComponentType } from 'react';
import { PrivacyAgreementScreen, UserAgreementScreen } from '../account/legal/LegalPage.tsx';
import { navigation } from '../common/navigation.ts';
import type { RouteName } from '../common/routes.ts';
import { webViewTitle } from '../platform/nativeWebView.ts';
import { LaterScreen } from './LaterScreen.ts';
import { StartUpScreen } from './StartUpScreen.tsx';

type ScreenOptions = {
  header?: 'dark' | 'light';
  title?: string;
  /** Off where a swipe from the edge is a gesture of the screen's own. */
  edgeSwipe?: false;
  Screen: ComponentType | LaterScreen;
};

export const screens: Record<RouteName, ScreenOptions> = {
  StartUp: { Screen: StartUpScreen },
  Login: {
    header: 'dark',
    title: '登录',
    Screen: new LaterScreen(async () => (await import('../account/LoginScreen.tsx')).LoginScreen),
  },
  BindAccount: {
    header: 'dark',
    title: '账号绑定',
    Screen: new LaterScreen(async () => (await import('../account/BindAccountScreen.tsx')).BindAccountScreen),
  },
  BindAccountLogin: {
    header: 'dark',
    title: '账号绑定',
    Screen: new LaterScreen(
      async () => (await import('../account/BindAccountLoginScreen.tsx')).BindAccountLoginScreen,
    ),
  },
  Register: {
    header: 'dark',
    title: '注册',
    Screen: new LaterScreen(async () => (await import('../account/RegisterScreen.tsx')).RegisterScreen),
  },
  CloseAccount: {
    header: 'light',
    Screen: new LaterScreen(
      async () => (await import('../account/CloseAccountScreen.tsx')).CloseAccountScreen,
    ),
  },
  VerifyClose: {
    header: 'light',
    Screen: new LaterScreen(async () => (await import('../account/VerifyCloseScreen.tsx')).VerifyCloseScreen),
  },
  ToWeb: {
    header: 'dark',
    title: webViewTitle,
    Screen: new LaterScreen(async () => (await import('../account/ToWebScreen.tsx')).ToWebScreen),
  },
  // These two load with the app, because the start screen must hear when the user leaves one of them, however soon.
  UserAgreement: { header: 'dark', title: '《用户协议》', Screen: UserAgreementScreen },
  PrivacyAgreement: { header: 'dark', title: '《隐私政策》', Screen: PrivacyAgreementScreen },
  ForgetPassword: {
    header: 'dark',
    title: '忘记密码',
    Screen: new LaterScreen(
      async () => (await import('../account/ForgetPasswordScreen.tsx')).ForgetPasswordScreen,
    ),
  },
  About: {
    header: 'dark',
    title: '关于我们',
    Screen: new LaterScreen(async () => (await import('../account/AboutScreen.tsx')).AboutScreen),
  },
  Scan: { Screen: new LaterScreen(async () => (await import('../account/ScanScreen.tsx')).ScanScreen) },
  WebLoginTip: {
    Screen: new LaterScreen(async () => (await import('../account/WebLoginTipScreen.tsx')).WebLoginTipScreen),
  },
  SetUp: {
    Screen: new LaterScreen(async () => {
      const { SetUpScreen } = await import('../account/SetUpScreen.tsx');
      return () => <SetUpScreen title="设置" goBack={() => navigation.goBack()} />;
    }),
  },
  SetName: {
    header: 'dark',
    title: '修改昵称',
    Screen: new LaterScreen(async () => (await import('../account/SetNameScreen.tsx')).SetNameScreen),
  },
  SetPhone: {
    header: 'dark',
    title: '绑定手机',
    Screen: new LaterScreen(async () => (await import('../account/SetPhoneScreen.tsx')).SetPhoneScreen),
  },
  VerificationBindPhone: {
    header: 'dark',
    title: '手机验证',
    Screen: new LaterScreen(
      async () => (await import('../account/VerificationBindPhoneScreen.tsx')).VerificationBindPhoneScreen,
    ),
  },
  Home: {
    Screen: new LaterScreen(async () => {
      const [{ HomeScreen }, { SetUpScreen }] = await Promise.all([
        import('../projects/home/HomeScreen.tsx'),
        import('../account/SetUpScreen.tsx'),
      ]);
      return () => <HomeScreen SetUpScreen={SetUpScreen} />;
    }),
  },
  FolderList: {
    Screen: new LaterScreen(
      async () => (await import('../projects/folder/FolderListScreen.tsx')).FolderListScreen,
    ),
  },
  DocumentList: {
    Screen: new LaterScreen(
      async () => (await import('../projects/documents/DocumentListScreen.tsx')).DocumentListScreen,
    ),
  },
  Workspace: {
    header: 'dark',
    title: '工作空间',
    edgeSwipe: false,
    Screen: new LaterScreen(
      async () => (await import('../workspace/screen/WorkspaceScreen.tsx')).WorkspaceScreen,
    ),
  },
};
