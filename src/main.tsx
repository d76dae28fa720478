import { createRoot } from 'react-dom/client';
import { AppRoot } from './app/AppRoot.tsx';
import { loadAhead } from './app/loadAhead.ts';
import './common/theme.css';
import { getDataMode } from './modeldata/reader/dataMode.ts';
import { switchFontScalingOff } from './platform/textZoom.ts';

switchFontScalingOff();
getDataMode();
loadAhead();
createRoot(document.getElementById('root') as HTMLElement).render(<AppRoot />);
