// The drop-down menus of the app bars. A sort menu shares its state with the screen that owns it and changes it
// in place: the field of the current order, and for each field whether it ascends.
import { createContext, type ReactNode, useContext, useState } from 'react';
import { createPortal } from 'react-dom';
import { picture } from '../../common/picture.ts';
import { useBackPress } from '../../common/screen.ts';
import styles from './PopupMenu.module.css';

export type Filtrate = { cur: string } & Record<string, boolean | string>;

export const makeFiltrate = (cur: string): Filtrate => ({
  cur,
  projectName: true,
  lastEditTime: true,
  owner: true,
  shareTime: false,
});

type OrderChange = (name: string, ascending: boolean) => void;
type MenuState = { filtrate?: Filtrate; closeMenu: () => void; itemPressCallBack?: OrderChange };

const Menu = createContext<MenuState>({ closeMenu() {} });

type ShellProps = {
  button: ReactNode;
  /** What the button does, for those who can't see it. */
  name: string;
  options?: { top?: number; right?: number };
  filtrate?: Filtrate;
  itemPressCallBack?: OrderChange;
  onPress?: () => void;
  children: ReactNode;
};

function Shell({ button, name, options, filtrate, itemPressCallBack, onPress, children }: ShellProps) {
  const [visible, setVisible] = useState(false);
  const { top = 32, right = 5 } = options ?? {};
  const closeMenu = () => setVisible(false);
  useBackPress(visible, () => {});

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
          <div className={styles.layer}>
            <button type="button" className={styles.backdrop} aria-label="关闭" onClick={closeMenu} />
            <div
              className={styles.menu}
              style={{ top: `calc(${top}px + var(--safe-top))`, right }}
              role="menu"
            >
              <Menu value={{ filtrate, closeMenu, itemPressCallBack }}>{children}</Menu>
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
  /** The field that a sort item stands for. */
  name?: string;
  onPress?: () => void;
};

function Item({ text, icon, align, name = '', onPress }: ItemProps) {
  const { filtrate, closeMenu, itemPressCallBack } = useContext(Menu);
  const isCurrent = filtrate?.cur === name;

  function press() {
    if (filtrate) {
      filtrate[name] = isCurrent && !filtrate[name];
      filtrate.cur = name;
      itemPressCallBack?.(name, filtrate[name]);
    } else onPress?.();
    closeMenu();
  }

  return (
    <button
      type="button"
      className={styles.item}
      data-align={isCurrent ? 'both' : align}
      role="menuitem"
      onClick={press}
    >
      <span>
        {icon}
        {text}
      </span>
      {isCurrent && <img src={picture(filtrate[name] ? 'orderUp.png' : 'orderDown.png')} alt="" />}
    </button>
  );
}

function Divide() {
  return <hr className={styles.divide} />;
}

export const PopupMenu = { Shell, Item, Divide };
