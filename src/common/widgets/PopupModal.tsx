import {
  type CSSProperties,
  type ReactNode,
  type Ref,
  useId,
  useImperativeHandle,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { createPortal } from 'react-dom';
import { useBackPress, useIsCovered } from '../screen.ts';
import { DialogTitleId } from './DialogFrame.tsx';
import { isEscape } from './isEscape.ts';
import { leavesAsItCame } from './leavesAsItCame.ts';
import styles from './PopupModal.module.css';
import { rest } from './restsAfterChange.ts';

export type PopupModalHandle = {
  /** Opens the dialog, or closes it. */
  isShowModal(visible: boolean): void;
};

type Props = {
  ref?: Ref<PopupModalHandle>;
  width?: number | string;
  /** Called each time before the dialog opens, for example to load what it shows. */
  showModal?: () => void;
  /** A tap beside the dialog leaves it open. */
  locked?: boolean;
  children?: ReactNode;
};

/** The shell of the app's confirmation and input dialogs. A tap beside it closes it, a back press doesn't. */
export function PopupModal(props: Props) {
  const { ref, width = 'min(500px, 90%)', showModal, locked = false, children } = props;
  const [visible, setVisible] = useState(false);
  useImperativeHandle(
    ref,
    () => ({
      isShowModal(show) {
        if (show) showModal?.();
        setVisible(show);
      },
    }),
    [showModal],
  );
  if (!visible) return null;
  return (
    <ModalCard width={width} closeModal={locked ? undefined : () => setVisible(false)}>
      {children}
    </ModalCard>
  );
}

type CardProps = LayerProps & { width: number | string };

/** The card of an open dialog above the dimmed screen. A back press doesn't close it. */
export function ModalCard({ width, children, ...layer }: CardProps) {
  useBackPress(true, () => {});
  return (
    <ModalLayer {...layer}>
      <div className={styles.card} style={{ width }}>
        {children}
      </div>
    </ModalLayer>
  );
}

type LayerProps = {
  closeModal?: () => void;
  /** It comes by itself, perhaps under a finger that is on its way to something else. */
  unasked?: boolean;
  children?: ReactNode;
};

/** Lies over the dimmed screen. A tap beside what it holds calls `closeModal`, where there is one. */
export function ModalLayer({ closeModal, unasked, children }: LayerProps) {
  const layer = useRef<HTMLDivElement>(null);
  const title = useId();
  const isCovered = useIsCovered();
  useLayoutEffect(() => {
    const open = layer.current;
    if (!open || isCovered) return;
    const ends = [takeFocus(open), leavesAsItCame(open)];
    if (unasked) rest(open);
    return () => {
      for (const end of ends) end();
    };
  }, [isCovered, unasked]);
  return createPortal(
    <div
      ref={layer}
      className={styles.layer}
      data-covered={isCovered || undefined}
      role="dialog"
      aria-modal
      aria-labelledby={title}
      tabIndex={-1}
      onKeyDown={event => {
        if (!isEscape(event)) return;
        event.stopPropagation();
        closeModal?.();
      }}
    >
      <ModalOverlay closeModal={closeModal} />
      <DialogTitleId value={title}>{children}</DialogTitleId>
    </div>,
    document.body,
  );
}

/** Keeps the keyboard's focus and screen readers in the dialog until it closes. Messages can still be read. */
function takeFocus(layer: HTMLElement): () => void {
  const before = document.activeElement;
  const others = [...document.body.children].filter(
    (other): other is HTMLElement =>
      other instanceof HTMLElement && other !== layer && !other.inert && !other.matches('[role=status]'),
  );
  for (const other of others) other.inert = true;
  // On a touch screen, a field would open the keyboard.
  const field = matchMedia('(any-pointer: coarse)').matches ? null : layer.querySelector('input');
  if (!layer.contains(document.activeElement)) (field ?? layer).focus();
  return () => {
    for (const other of others) other.inert = false;
    if (before instanceof HTMLElement) before.focus({ preventScroll: true });
  };
}

type OverlayProps = { closeModal?: () => void; style?: CSSProperties };

/** Dims its parent; a tap on it closes what lies above. */
function ModalOverlay({ closeModal, style }: OverlayProps) {
  return (
    <button
      type="button"
      tabIndex={-1}
      aria-label="关闭"
      className={styles.overlay}
      style={style}
      onClick={closeModal}
    />
  );
}
