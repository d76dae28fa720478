import { navigation } from '../../common/navigation.ts';
import { isInWebView } from '../../platform/webView.ts';

/**
 * A workspace that was opened by its address has no screen behind it. Within the web view, the app around that goes
 * back.
 */
export function leave(): void {
  if (navigation.entries.length > 1) navigation.goBack();
  else if (isInWebView) history.back();
  else navigation.replace('Home');
}
