import { navigation } from '../../common/navigation.ts';
import { isInWebView } from '../../platform/webView.ts';

/** Opened by its address the workspace is the only screen; in the web view the way back is that of the app around it. */
export function leave(): void {
  if (navigation.entries.length > 1) navigation.goBack();
  else if (isInWebView) history.back();
  else navigation.reset('Home');
}
