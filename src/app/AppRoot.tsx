import { ConfigProvider } from 'antd-mobile';
import zhCN from 'antd-mobile/es/locales/zh-CN';
import { useEffect } from 'react';
import { Provider } from 'react-redux';
import { globalStore } from '../common/globalStore.ts';
import { navigation } from '../common/navigation.ts';
import { onBackButton } from '../platform/backButton.ts';
import { followBrowserHistory } from './browserHistory.ts';
import './drawDialogs.ts';
import { StackView } from './StackView.tsx';

export function AppRoot() {
  useEffect(() => {
    onBackButton(() => navigation.pressBack());
    return followBrowserHistory(navigation);
  }, []);
  return (
    <ConfigProvider locale={zhCN}>
      <Provider store={globalStore}>
        <StackView navigation={navigation} />
      </Provider>
    </ConfigProvider>
  );
}
