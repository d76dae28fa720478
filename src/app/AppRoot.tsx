import { useEffect } from 'react';
import { navigation } from '../common/navigation.ts';
import { appToast } from '../common/notice.ts';
import { useBusEvent } from '../common/useBusEvent.ts';
import { ActionSheetView } from '../common/widgets/ActionSheetView.tsx';
import { Toast } from '../common/widgets/Toast.tsx';
import { onBackButton } from '../platform/backButton.ts';
import { isInWebView } from '../platform/webView.ts';
import { followBrowserHistory } from './browserHistory.ts';
import { enter } from './enter.ts';
import { followKeyboard } from './keyboard.ts';
import { pressLostTaps } from './lostTaps.ts';
import { SidewaysRows } from './SidewaysRows.tsx';
import { StackView } from './StackView.tsx';
import { dropStrayTaps } from './strayTaps.ts';
import { hearTrackpad } from './trackpadPinch.ts';

export function AppRoot() {
  useEffect(pressLostTaps, []);
  useEffect(dropStrayTaps, []);
  useEffect(followKeyboard, []);
  useEffect(hearTrackpad, []);
  useBusEvent('signedIn', enter);
  useEffect(() => {
    onBackButton(() => navigation.pressBack());
    // Inside the web view the app around it handles back presses.
    if (!isInWebView) return followBrowserHistory(navigation);
  }, []);
  return (
    <>
      <StackView navigation={navigation} />
      <SidewaysRows />
      <ActionSheetView />
      <Toast ref={appToast} />
    </>
  );
}
