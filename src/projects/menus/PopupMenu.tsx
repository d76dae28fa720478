// The drop-down menus of the app bars.
import { createContext, type ReactNode, useContext, useState } from 'react';
import { createPortal } from 'react-dom';
import { picture } from '../../common/picture.ts';
import { useBackPress, useIsCovered } from '../../common/screen.ts';
import { leavesAsItCame } from '../../common/widgets/leavesAsItCame.ts';
import styles from './PopupMenu.module.css';

const CloseMenu = createContext(() => {});

type ShellProps = {
  button: ReactNode;
  /** What the button does, for those who can't see it. */
  name: string;
  options?: { top?: number; right?: number };
  onPress?: () => void;
  children: ReactNode;
};

function Shell({ button, name, options, onPress, children }: ShellProps) {
  const [visible, setVisible] = useState(false);
  const { top = 32, right = 5 } = options ?? {};
  const closeMenu = () => setVisible(false);
  useBackPress(visible, () => {});
  const isCovered = useIsCovered();

  function openMenu() {
    setVisible(true);
    onPress?.();
  }

  return (
    <>
      <button type="button" className={styles.open} aria-label={name} onClick={openMenu}>
        {button}
      </button>
      {visible &&
        createPortal(
          <div ref={leavesAsItCame} className={styles.layer} data-covered={isCovered || undefined}>
            <button type="button" className={styles.backdrop} aria-label="关闭" onClick={closeMenu} />
            <div
              className={styles.menu}
              style={{ top: `calc(${top}px + var(--safe-top))`, right }}
              role="menu"
            >
              <CloseMenu value={closeMenu}>{children}</CloseMenu>
            </div>
          </div>,
          document.body,
        )}
    </>
  );
}

type ItemProps = {
  text: string;
  icon?: ReactNode;
  align?: 'left' | 'right';
  /** Marks the entry of the present order. */
  isCurrent?: boolean;
  /** A picture at the right end of the current entry. */
  sign?: string;
  onPress: () => void;
};

function Item({ text, icon, align, isCurrent = false, sign, onPress }: ItemProps) {
  const closeMenu = useContext(CloseMenu);
  return (
    <button
      type="button"
      className={styles.item}
      data-align={isCurrent ? 'both' : align}
      role="menuitem"
      onClick={() => {
        onPress();
        closeMenu();
      }}
    >
      <span>
        {icon}
        {text}
      </span>
      {sign && <img src={picture(sign)} alt="" />}
    </button>
  );
}

function Divide() {
  return <hr className={styles.divide} />;
}

export const PopupMenu = { Shell, Item, Divide };
