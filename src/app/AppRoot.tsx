import { ConfigProvider } from 'antd-mobile';
import zhCN from 'antd-mobile/es/locales/zh-CN';
import { useEffect } from 'react';
import { Provider } from 'react-redux';
import { globalStore } from '../common/globalStore.ts';
import { navigation } from '../common/navigation.ts';
import { universalLink, weChatAppId } from '../common/settings.ts';
import { onBackButton } from '../platform/backButton.ts';
import { registerApp } from '../platform/weChat.ts';
import { followBrowserHistory } from './browserHistory.ts';
import './drawDialogs.ts';
import { StackView } from './StackView.tsx';
import { webWorkspaceAddress } from './webWorkspace.ts';

export function AppRoot() {
  useEffect(() => {
    onBackButton(() => navigation.pressBack());
    registerApp(weChatAppId, universalLink).catch(error => console.warn('WeChat', error));
    // As a page inside the web view the app has no history of its own: back leaves the page.
    if (!webWorkspaceAddress()) return followBrowserHistory(navigation);
  }, []);
  return (
    <ConfigProvider locale={zhCN}>
      <Provider store={globalStore}>
        <StackView navigation={navigation} />
      </Provider>
    </ConfigProvider>
  );
}
