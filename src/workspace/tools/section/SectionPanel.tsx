import { useLive } from '../../../common/LiveState.ts';
import { CheckField } from '../../../common/widgets/ChoiceField.tsx';
import { CommandSheet } from '../../commands/panel/CommandSheet.tsx';
import { NumberField } from '../../commands/panel/NumberField.tsx';
import { PlaneButtons } from '../../commands/panel/PlaneButtons.tsx';
import { clippingManager, type SectionPlane } from '../../scene/effects/ClippingManager.ts';
import { nameOf } from '../../scene/effects/CutChoice.ts';
import { release } from './chosenBodies.ts';
import { depthOf } from './depth.ts';
import { middlePlanes } from './middlePlanes.ts';
import styles from './SectionPanel.module.css';
import type { SectionView } from './SectionView.ts';

type Props = { command: SectionView };

export function SectionPanel({ command }: Props) {
  const { picking, canSelectItem } = useLive(command);
  const { planes, keepCoverColor, hasCaps, intersection } = useLive(clippingManager);
  return (
    <CommandSheet title="剖视图" onConfirm={() => command.confirm()}>
      <div className={styles.checks}>
        <CheckField
          rightText="剖切平面"
          isChecked={picking === 'planes'}
          click={() => command.pickFor('planes')}
        />
        <CheckField
          rightText="选取剖切面"
          isChecked={canSelectItem}
          click={() => command.toggleSelecting()}
        />
      </div>
      <ul className={styles.list} data-active={picking === 'planes'}>
        {planes.length === 0 && <li className={styles.hint}>选择剖切平面</li>}
        {planes.map(plane => (
          <PlaneRow key={plane.id} plane={plane} command={command} />
        ))}
      </ul>
      <PlaneButtons
        planes={middlePlanes}
        chosen={middlePlanes.filter(({ id }) => planes.some(plane => plane.id === id))}
        onChoose={plane => command.cutAt(plane)}
      />
      <div className={styles.checks}>
        <CheckField
          rightText="保留顶盖颜色"
          isChecked={keepCoverColor}
          click={() => clippingManager.change({ keepCoverColor: !keepCoverColor })}
        />
        <CheckField
          rightText="显示剖切盖"
          isChecked={hasCaps}
          click={() => clippingManager.change({ hasCaps: !hasCaps })}
        />
        <CheckField
          rightText="交叉区域"
          isChecked={intersection}
          click={() => clippingManager.change({ intersection: !intersection })}
        />
      </div>
      <Limits command={command} />
    </CommandSheet>
  );
}

function PlaneRow({ plane, command }: Props & { plane: SectionPlane }) {
  const { active, unfolded } = useLive(command);
  const { id, name, hasMarker, negated } = plane;
  const isOpen = unfolded.includes(id);
  return (
    <li>
      <div className={styles.row} data-active={id === active}>
        <button type="button" className={styles.name} aria-expanded={isOpen} onClick={() => command.open(id)}>
          {name}
        </button>
        <button type="button" aria-label={`移除 ${name}`} onClick={() => command.remove(id)}>
          ✕
        </button>
      </div>
      {isOpen && (
        <div className={styles.options}>
          <NumberField
            label="深度"
            unit="mm"
            value={depthOf(plane)}
            onChange={depth => depth !== null && command.setDepth(plane, depth)}
          />
          <div className={styles.checks}>
            <CheckField
              rightText="显示剖切面"
              isChecked={hasMarker}
              click={() => command.showMarker(plane)}
            />
            <CheckField rightText="反向剖切" isChecked={negated} click={() => command.reverse(plane)} />
          </div>
        </div>
      )}
    </li>
  );
}

/** The bodies or instances that are left whole, or that alone are cut. */
function Limits({ command }: Props) {
  const { picking } = useLive(command);
  const { kind, ids } = useLive(clippingManager).choice;
  const chosen = ids.flatMap(id => {
    const name = nameOf(id);
    return name === undefined ? [] : { id, name };
  });
  const title = kind === 'exclude' ? '排除项' : '包括项';
  return (
    <>
      <div className={styles.checks}>
        <CheckField
          rightText="排除项"
          isChecked={kind === 'exclude'}
          click={() => command.limit('exclude')}
        />
        <CheckField
          rightText="包括项"
          isChecked={kind === 'include'}
          click={() => command.limit('include')}
        />
      </div>
      {kind && (
        <ul ref={bringIntoSight} className={styles.list} data-active={picking === 'bodies'}>
          {chosen.length === 0 && (
            <li>
              <button
                type="button"
                className={styles.hint}
                aria-label={`选取${title}`}
                onClick={() => command.pickFor('bodies')}
              >
                {title}
              </button>
            </li>
          )}
          {chosen.map(({ id, name }) => (
            <li key={id} ref={bringIntoSight} className={styles.row}>
              <button type="button" className={styles.name} onClick={() => command.pickFor('bodies')}>
                {name}
              </button>
              <button type="button" aria-label={`移除 ${name}`} onClick={() => release(id)}>
                ✕
              </button>
            </li>
          ))}
        </ul>
      )}
    </>
  );
}

/** A phone shows only a part of the panel. */
const bringIntoSight = (list: HTMLElement | null) => list?.scrollIntoView({ block: 'nearest' });
