import { createRoot } from 'react-dom/client';
import { AppRoot } from './app/AppRoot.tsx';
import './common/theme.css';
import { switchFontScalingOff } from './platform/textZoom.ts';

switchFontScalingOff();
createRoot(document.getElementById('root') as HTMLElement).render(<AppRoot />);
