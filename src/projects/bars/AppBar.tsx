import { type ReactNode, useSyncExternalStore } from 'react';
import { onResize } from '../../common/onResize.ts';
import { HeaderBar } from '../../common/widgets/HeaderBar.tsx';
import { IOSAdapterInstance } from './IOSAdapterInstance.ts';

type Props = {
  title?: string;
  goBack?: () => void;
  /** In place of the title. */
  input?: ReactNode;
  /** Buttons and menus at the right end. */
  children?: ReactNode;
};

export function AppBar({ title, goBack, input, children }: Props) {
  const distance = useSyncExternalStore(onResize, () => IOSAdapterInstance.Adapter().marginAreaDistance);
  return (
    <HeaderBar
      title={input ?? title}
      centred={!goBack && !children}
      goBack={goBack}
      style={{ paddingTop: distance || undefined, paddingRight: 8 }}
    >
      {children}
    </HeaderBar>
  );
}
