import { createRoot } from 'react-dom/client';
import { AppRoot } from './app/AppRoot.tsx';
import { loadAhead } from './app/loadAhead.ts';
import './common/theme.css';
import { LoadFailure } from './common/widgets/LoadFailure.tsx';
import { getDataMode } from './modeldata/reader/dataMode.ts';
import { isStorageAllowed } from './platform/cookies.ts';
import { switchFontScalingOff } from './platform/textZoom.ts';

const root = createRoot(document.getElementById('root') as HTMLElement);
if (isStorageAllowed()) {
  switchFontScalingOff();
  getDataMode();
  loadAhead();
  root.render(<AppRoot />);
} else
  root.render(
    <LoadFailure
      reason="浏览器禁止本网站使用 Cookie 和存储，请在浏览器设置中允许"
      retry={() => location.reload()}
    />,
  );
