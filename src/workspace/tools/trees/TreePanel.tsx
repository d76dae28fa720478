import { type CSSProperties, type MouseEvent, memo, type ReactNode, useRef } from 'react';
import { useLive } from '../../../common/LiveState.ts';
import { navigation } from '../../../common/navigation.ts';
import { picture } from '../../../common/picture.ts';
import { useBackPress } from '../../../common/screen.ts';
import { useWindow } from '../../../common/useWindow.ts';
import { documentAt, webWorkspaceAddress } from '../../../common/webWorkspace.ts';
import { TwoLineName } from '../../../common/widgets/LongName.tsx';
import { leavesAsItCame } from '../../../common/widgets/leavesAsItCame.ts';
import { runningCommand } from '../../commands/runningCommand.ts';
import { appManager } from '../../session/appManager.ts';
import { DocumentType } from '../../session/documents/Document.ts';
import { opening } from '../../session/opening.ts';
import { modelTree } from './modelTree.ts';
import styles from './TreePanel.module.css';
import type { TreeRow } from './TreeRow.ts';

export const useTreeTitle = () =>
  useLive(opening).type === DocumentType.AssemblyDocument ? '装配面板' : '特征面板';

/** Stands at the left of the model, which keeps the rest of the room. `children` are further buttons at its foot. */
export function TreePanel({ children }: { children?: ReactNode }) {
  const { rows, sought } = useLive(modelTree);
  const isIdle = useLive(runningCommand).cmdMode === '';
  const title = useTreeTitle();
  const scroller = useRef<HTMLDivElement>(null);
  const list = useRef<HTMLUListElement>(null);
  const shown = useWindow(scroller, list, rows.length, sought);
  const close = () => modelTree.close();
  useBackPress(true, close);
  return (
    <section ref={leavesAsItCame} className={styles.panel} aria-label={title}>
      <header className={styles.header}>
        <h2>{title}</h2>
        <button type="button" aria-label="收起" onClick={close}>
          <img src={picture('icons-new/horizontal.png')} alt="" />
        </button>
      </header>
      <div ref={scroller} className={styles.scroller}>
        <div style={{ height: shown.height }}>
          <ul ref={list} className={styles.rows} style={{ transform: `translateY(${shown.top}px)` }}>
            {rows.slice(shown.from, shown.to).map(row => (
              <Row key={row.key} row={row} hasButtons={isIdle && (row.isSelected || !row.icon)} />
            ))}
          </ul>
        </div>
      </div>
      <footer className={styles.footer}>
        {children}
        {!isWebWorkspace() && <FootButton name="编辑" icon="computer.svg" onPress={openInWeb} />}
      </footer>
    </section>
  );
}

export function FootButton({ name, icon, onPress }: ButtonProps) {
  return (
    <button type="button" onClick={onPress}>
      <img src={picture(icon)} alt="" />
      {name}
    </button>
  );
}

/** In the web workspace itself a button that leads there would be useless. */
const isWebWorkspace = () => documentAt(location.pathname) !== undefined;

/** The service's web workspace has the tools that this app lacks. */
function openInWeb(): void {
  const place = { projectId: appManager.projectId, documentId: opening.state.documentId };
  navigation.navigate('ToWeb', { url: webWorkspaceAddress(place) });
}

/** Rows without an arrow keep the space for one, so that names of one level line up. */
const arrowWidth = 24;

type Props = { row: TreeRow; hasButtons: boolean };

/** After each change all rows are new objects. Only those that look different are drawn again. */
const Row = memo(function Row({ row, hasButtons }: Props) {
  const { key, name, detail, icon, depth, isOpen, isSelected, isVisible, isTransparent } = row;
  if (row.switches) return <SwitchRow row={row} />;
  const piece = row.piece();
  const toggle = () => modelTree.toggle(key);
  return (
    <li
      className={styles.row}
      data-selected={isSelected}
      data-hidden={!isVisible}
      data-failed={row.hasFailed}
      style={
        {
          '--depth': Math.min(depth, 4),
          '--arrow': `${isOpen === undefined ? arrowWidth : 0}px`,
        } as CSSProperties
      }
    >
      {icon && isOpen !== undefined && (
        <button
          type="button"
          className={styles.arrow}
          aria-label={`展开 ${name}`}
          aria-expanded={isOpen}
          onClick={toggle}
        />
      )}
      <button
        type="button"
        className={styles.name}
        aria-label={detail ? `${name} ${detail}` : name}
        aria-pressed={icon ? isSelected : undefined}
        aria-expanded={icon ? undefined : isOpen}
        onClick={icon ? event => modelTree.press(key, event) : toggle}
      >
        {icon && <img src={picture(icon)} alt="" />}
        <span>
          <TwoLineName>{name}</TwoLineName>
          {detail && <small>{detail}</small>}
        </span>
      </button>
      {hasButtons && piece.edit && (
        <Action name={`编辑 ${name}`} icon="tree/edit.svg" onPress={() => modelTree.edit(key)} />
      )}
      {hasButtons && piece.setTransparent && (
        <Action
          name={`${isTransparent ? '不透明' : '透明'} ${name}`}
          icon={isTransparent ? 'tree/seeThrough.svg' : 'tree/solid.svg'}
          onPress={() => modelTree.toggleTransparent(key)}
        />
      )}
      {hasButtons && piece.setVisible && (
        <Action
          name={`${isVisible ? '隐藏' : '显示'} ${name}`}
          icon={isVisible ? 'tree/shown.svg' : 'tree/hidden.svg'}
          onPress={() => modelTree.toggleVisible(key)}
        />
      )}
    </li>
  );
}, looksSame);

function SwitchRow({ row: { key, switches = [] } }: { row: TreeRow }) {
  return (
    <li className={styles.row} data-selected>
      {switches.map(({ name, isOn }) => (
        <SwitchButton key={name} name={name} isOn={isOn} onPress={() => modelTree.toggleSwitch(key, name)} />
      ))}
    </li>
  );
}

type SwitchProps = { name: string; isOn: boolean; onPress: () => void };

function SwitchButton({ name, isOn, onPress }: SwitchProps) {
  const press = useSinglePress(onPress);
  return (
    <button type="button" className={styles.switch} aria-pressed={isOn} onClick={press}>
      {name}
    </button>
  );
}

type ButtonProps = { name: string; icon: string; onPress: () => void };

/** In milliseconds: a second tap that comes sooner belongs to the first. */
const doubleTap = 300;

/** A double tap counts once: most buttons switch something, which would then be as before, after two steps in the history. */
function useSinglePress(onPress: () => void) {
  const last = useRef(Number.NEGATIVE_INFINITY);
  return ({ timeStamp }: MouseEvent) => {
    if (timeStamp - last.current > doubleTap) onPress();
    last.current = timeStamp;
  };
}

function Action({ name, icon, onPress }: ButtonProps) {
  const press = useSinglePress(onPress);
  return (
    <button type="button" className={styles.action} aria-label={name} onClick={press}>
      <img src={picture(icon)} alt="" />
    </button>
  );
}

function looksSame(before: Props, after: Props): boolean {
  const shown = ({ row, hasButtons }: Props) =>
    JSON.stringify([row, hasButtons, ...Object.values(row.piece()).map(Boolean)]);
  return shown(before) === shown(after);
}
